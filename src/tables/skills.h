// Skills and statuses of the battle, the models that present them, and the texts that describe them.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {
using namespace Kelm::fields;

enum class BinaryParamType : u32 { Int = 3, Text = 5, UInt = 7, UShort = 10 }; // others have no meaning here

struct BinaryParamConfigInfo {
    static constexpr std::string_view file = "BinaryParamConfigInfo.dat";
    u32 binaryParamId{};
    BinaryParamType paramType{}; // of the parameter's blobs
};

struct CompetitionBinaryContent {
    u32 contentKind{}; // 0: the value has the type of its parameter, 1: it is a formula text
    Blob value;
};

struct CompetitionBinaryContentLeveled {
    u32 level{}; // the bound of the entry
    std::vector<CompetitionBinaryContent> contents;
};

struct CompetitionLeveledParam {
    u32 paramId{};
    std::vector<CompetitionBinaryContentLeveled> levels;

    // The entry that counts at a level: the first whose bound is at least the level while the next
    // one's is below it, otherwise the last. Null when there is none at all.
    const CompetitionBinaryContentLeveled* entryOfLevel(u32 level) const;
};

struct CompetitionBinaryParam {
    u32 paramId{};
    std::vector<CompetitionBinaryContent> contents;
};

struct SkillInfo {
    static constexpr std::string_view file = "SkillInfo.dat";
    u32 skillId{};
    u32 nameTextId{};
    std::string iconName;
    u8 skillKind{};
    std::vector<u32> skillTags;
    std::vector<u32> competitionTags; // of the battle effects that it causes
    i32 parentSkillId{};              // whose parameters it has too; negative: none
    i32 descId{};                     // SkillDesc; below 1: none
    std::vector<CompetitionLeveledParam> modelParams;
    std::vector<u32> modelImplementIds;
    std::vector<u32> expenseGroupIds; // what casting it costs
    u32 skillParam{};
    std::vector<std::string> listFrameNames; // loaded before the skill is shown
};

struct SkillServerInfo {
    static constexpr std::string_view file = "SkillServerInfo.dat";
    u32 skillId{};
    std::vector<CompetitionLeveledParam> serverParams;
    std::vector<u32> serverIdList;
};

struct CompetitionParamRemap {
    u32 fromParamId{};
    u32 toParamId{};
};

struct CompetitionModelImplementInfo {
    static constexpr std::string_view file = "CompetitionModelImplementInfo.dat";
    u32 modelImplementId{};
    u32 templateModelId{};
    std::vector<CompetitionParamRemap> paramRemaps; // while this entry runs its model
};

struct StatusValue {
    u16 value{};
};

struct StatusInfo {
    static constexpr std::string_view file = "StatusInfo.dat";
    u32 statusId{};
    u32 nameTextId{};
    std::string iconName;
    u8 statusType{};
    std::vector<u32> statusTags; // of the battle effects that it causes
    i32 parentStatusId{};        // whose parameters it has too; negative: none
    std::vector<CompetitionBinaryParam> modelParams;
    std::vector<u32> modelImplementIds;
    u32 statusParam{};
    u8 statusFlag{};
    Choice<u16, On<StatusValue, 0>> statusValueKind;
};

struct SkillDescParamPair {
    u32 paramId{};
    u32 modifyRuleId{}; // makes the shown text of the number; 0: shown as it is
};

struct SkillDesc {
    static constexpr std::string_view file = "SkillDesc.dat";
    u32 descId{};
    u32 textId{}; // 0: no description
    std::vector<SkillDescParamPair> params;
};

}

struct BinaryParamConfigInfoReader : Kelm::DataReaderEx<Config::BinaryParamConfigInfo, BinaryParamConfigInfoReader> {
    // False for types that are no number and for blobs of another size.
    static bool convertBinaryParamValue(const Config::Blob& blob, Config::BinaryParamType type, double& value);
    double convertBinaryParamValue(u32 paramId, const Config::Blob& blob) const;        // or 0
    std::string convertBinaryParamContent(u32 paramId, const Config::Blob& blob) const; // "--" unknown, "??" broken
};

// A value is the first content of the level's entry, unless that is a formula: then later parameters
// of the same id are tried. The pointers are null when there is none, and valid until the next load.

// A skill also has the model parameters of its parents.
struct SkillInfoReader : Kelm::DataReaderEx<Config::SkillInfo, SkillInfoReader> {
    const Config::Blob* getParamValue(int skillId, u32 paramId, u32 level) const;
    bool hasParam(int skillId, u32 paramId) const; // with whatever contents
};

struct SkillServerInfoReader : Kelm::DataReaderEx<Config::SkillServerInfo, SkillServerInfoReader> {
    // A parameter of the skill at a level. False when SkillInfo or this table don't have it.
    bool getParamContent(int skillId, u32 paramId, u32 level, Config::CompetitionBinaryContent& content) const;
    const Config::Blob* getParamValue(int skillId, u32 paramId, u32 level) const;
};

struct CompetitionModelImplementInfoReader
    : Kelm::DataReaderEx<Config::CompetitionModelImplementInfo, CompetitionModelImplementInfoReader> {};
struct StatusInfoReader : Kelm::DataReaderEx<Config::StatusInfo, StatusInfoReader> {};

struct SkillDescReader : Kelm::DataReaderEx<Config::SkillDesc, SkillDescReader> {
    // The text of one place of a description.
    static std::string computeBinaryParamValue(const Config::SkillDescParamPair& pair, u32 level,
                                               const Config::Blob& blob, bool isFormula);
    std::string getSkillDesc(u32 skillId, u32 level) const; // empty when there is none
};

// Story scenes, the chain of tutorial steps, and layouts that scripts read item by item.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {
using namespace Kelm::fields;

// ----- Scenes -----

struct DramaScriptID {
    u32 dramaId{};
    u8 language{};
    auto operator<=>(const DramaScriptID&) const = default;
};

struct DramaAdditionItem { // further named content of an entry
    std::string key;
    std::string value; // perhaps a voice file below "dramaRes/"
};

struct DramaScriptItem {   // one line of the scene
    u32 entryTemplateId{}; // DramaTemplateTypeInfo
    u32 headTemplateId{};  // DramaHeadTemplateInfo; 0: none
    std::string text;
    Unless<"DRAMASCRIPTADDITION", std::vector<DramaAdditionItem>> additions;
};

struct DramaScriptInfo {
    static constexpr std::string_view file = "DramaScriptInfo.dat";
    using Key = DramaScriptID;
    DramaScriptID id;
    std::vector<DramaScriptItem> entries; // scripts count them from 1
};

struct DramaTemplateTypeInfo {
    static constexpr std::string_view file = "DramaTemplateTypeInfo.dat";
    u32 templateId{};
    Text<65> modeCode;
    i32 headPositionX{};
    u32 carried1{};
    std::string dialogueResource;
    std::string fontColor;
    u32 delayMs{};
    std::string backgroundMusic;
    std::string soundEffect;
};

struct DramaHeadTemplateInfo {
    static constexpr std::string_view file = "DramaHeadTemplateInfo.dat";
    u32 headTemplateId{};
    u32 modelId{};
    u32 nameId{};
    u32 expressionId{};
    u32 actionId{};
    std::string picture;
};

// ----- Tutorial -----

struct novice {
    static constexpr std::string_view file = "novice.dat";
    u32 recordId{};
    i32 nextRecordId{};
    std::vector<i32> steps; // in their order
};

// ----- Layouts -----

struct ArrangedNumber {
    u8 code{}; // see the getters of ArrangedStyleReader
    i32 value{};
};

struct ArrangedString {
    u8 code{};
    std::string value;
};

struct ArrangedStyleItem {
    Text<33> modeCode;
    Text<33> filterCode;
    std::vector<u32> demandGroups;
    std::vector<ArrangedNumber> numbers;
    std::vector<ArrangedString> strings;
};

struct ArrangedStyleInfo {
    static constexpr std::string_view file = "ArrangedStyleInfo.dat";
    u32 styleId{};
    std::vector<ArrangedStyleItem> items; // scripts count them from 1
    std::vector<u32> tags;
};

struct dialogueItem {
    std::vector<u32> carried1;
    u32 carried2{};
};

struct dialogueInfo {
    static constexpr std::string_view file = "dialogueInfo.dat";
    u32 id{};
    std::vector<dialogueItem> items;
};

struct DiffusionLineItem { // one band of the effect
    u32 lineCount{};
    std::vector<std::string> frames; // each line takes one of them by chance
};

struct DiffusionLineInfo {
    static constexpr std::string_view file = "DiffusionLineInfo.dat";
    u32 id{};
    std::string sheet; // "ui/" + sheet + ".plist"
    u32 carried1{};
    std::vector<DiffusionLineItem> bands;
};

}

// Keeps the rows of the player's language.
struct DramaScriptReader : Kelm::DataReaderEx<Config::DramaScriptInfo, DramaScriptReader> {
    Record getItemWithId(u32 drama) const { return Kelm::valueOf(byId, drama); }

    void index();
    void indexFailed(DramaScriptReader& old);

private:
    std::map<u32, Record> byId;
};

struct DramaTemplateTypeReader : Kelm::DataReaderEx<Config::DramaTemplateTypeInfo, DramaTemplateTypeReader> {};
struct DramaHeadTemplateReader : Kelm::DataReaderEx<Config::DramaHeadTemplateInfo, DramaHeadTemplateReader> {};

struct NoviceInfoReader : Kelm::DataReaderEx<Config::novice, NoviceInfoReader> {
    int getprevious(int record) const; // the first record that the given one follows, or -1
};

struct ArrangedStyleReader : Kelm::DataReaderEx<Config::ArrangedStyleInfo, ArrangedStyleReader> {
    // Of several entries with one code the first counts. Without any, the ratio is 1, every other
    // number 0 and every text empty. Texts live as long as the item.
    static int getMultiRatioFromData(const Config::ArrangedStyleItem& item);
    static std::pair<int, int> getPostionFromData(const Config::ArrangedStyleItem& item);
    static i64 getTimeLengthMSELFromData(const Config::ArrangedStyleItem& item);
    static int getTextStringIDFromData(const Config::ArrangedStyleItem& item);
    static int getSubStyleIDFromData(const Config::ArrangedStyleItem& item);
    static int getPropertyTagFromData(const Config::ArrangedStyleItem& item);
    static const std::string& getPictureResourceFromData(const Config::ArrangedStyleItem& item);
    static const std::string& getFrameResourceFromData(const Config::ArrangedStyleItem& item);
    static const std::string& getColorResourceFromData(const Config::ArrangedStyleItem& item);
    static const std::string& getBackGroudMusicResourceFromData(const Config::ArrangedStyleItem& item);
    static const std::string& getSoundEffectResourceFromData(const Config::ArrangedStyleItem& item);
};

struct dialogueStyleReader : Kelm::DataReaderEx<Config::dialogueInfo, dialogueStyleReader> {};
struct diffusionLineInfoReader : Kelm::DataReaderEx<Config::DiffusionLineInfo, diffusionLineInfoReader> {};

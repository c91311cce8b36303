// Role models: every character on the screen. Two files of its own say how a model is drawn and
// what it says; the cache reads them at first use. Beside it the grids of the battle views.
#pragma once

#include "tables/reading/data_reader.h"

#include <optional>

namespace Config {
using namespace Kelm::fields;

struct roleModelInfo {
    static constexpr std::string_view file = "roleModelInfo.dat";
    u32 modelId{};
    std::vector<u32> tags;
    std::string headPicture;
    std::vector<u32> arrangedStyleIds;
    std::string dialogueConfigName;
    std::string modelConfigName;
};

struct battleResolution {
    static constexpr std::string_view file = "battleResolution.dat";
    u32 layoutId{};
    u32 carried1{};
    u32 carried2{};
    u32 originX{}; // of the cell in column 0, row 0
    u32 originY{};
    u32 cellWidth{};
    u32 cellHeight{};
    u32 layoutKind{}; // 0: positions, 1: formation positions
};

struct ModelParamInfo {
    u32 paramId{};
    i32 value{};
};

struct RoleModelConfig {      // "modelConfig/NAME.rmc" holds one
    u32 id{};                 // 0: there is no model
    u32 modelType{};          // 0: an armature, 1: Live2D
    std::string fold;         // the folder below "char/"
    std::string armatureName; // .xml
    std::string plistName;    // .plist
    std::string pngName;      // "__N" within it: queries of the size answer N percent of it
    i32 scale{};              // percent
    i32 height{};             // at a scale of 100
    i32 wide{};
    i32 offsetx{};
    i32 offsety{};
    std::vector<ModelParamInfo> customParam;
};

inline constexpr const char* voiceFolder = "music/voice/";

struct DialogueParamItem {
    u32 lineId{}; // 0: there is no line
    std::vector<u32> propertyTags;
    std::vector<std::string> texts; // by language id
    Unless<"DRAMASCRIPTADDITION", std::vector<std::string>> descriptions;
    std::string expression;
    std::string voiceFile; // below voiceFolder, like the next
    i32 carried1{};
    std::string lipSyncFile; // as long as the voice
};

struct DialogueConfig { // "dialogueConfig/NAME.LANGUAGE.dc" holds one
    u32 id{};
    std::string name;
    std::vector<DialogueParamItem> lines;
};

}

struct RoleModelInfoReader : Kelm::DataReaderEx<Config::roleModelInfo, RoleModelInfoReader> {};

struct battleResolutionReader : Kelm::DataReaderEx<Config::battleResolution, battleResolutionReader> {
    struct GridPos {
        int x, y;
    };
    // Odd rows stand half a cell further left. Nothing when no grid is of that kind.
    std::optional<GridPos> getGridPos(int column, int row, u32 layoutKind) const;

    void index();

private:
    std::map<u32, u32> layoutOfKind;
};

std::string getRoleModelPath(const std::string& name, int group);

// What the getters answer stays whole for as long as it is held, also when the cache drops it. They
// never answer null: what can't be read is a record whose id is 0.
class RoleModelCacheManager {
public:
    template<class T> using Cache = std::map<int, std::shared_ptr<const T>>;

    static RoleModelCacheManager& sharedManager();
    RoleModelCacheManager();

    std::shared_ptr<const Config::RoleModelConfig> getRoleModelConfig(int modelId, bool cachedOnly = false);
    std::shared_ptr<const Config::DialogueConfig> getDialogueConfig(int modelId, bool cachedOnly = false);
    // Line i of the dialogue of model m has the key m * 1000 + i. Never loads.
    std::shared_ptr<const Config::DialogueParamItem> getDialogueParamItem(int lineKey) const;

    bool loadRoleModelConfig(int modelId);
    bool loadRoleDialogueConfig(int modelId);
    void removeRoleModelConfig(int modelId) { models.erase(modelId); }
    void removeRoleDialogueConfig(int modelId) { dialogues.erase(modelId); } // its lines stay
    void clearModelCache() { models.clear(); }
    void clearDialogueCache();
    void forgetFiles(); // but not the lines: scripts have their keys
    void clearAll();

    const Cache<Config::RoleModelConfig>& getModelCache() const { return models; }
    const Cache<Config::DialogueConfig>& getDialogueCache() const { return dialogues; }
    const Cache<Config::DialogueParamItem>& getDialogueParamCache() const { return lines; }

    // The group of resources that a model's configuration comes from: its own, else the global one.
    void setRoleModelCustomGrpup(int modelId, int group) { customGroups[modelId] = group; }
    int getRoleModelCustomGroup(int modelId) const; // or -1
    int getGlobalModelResGroupId() const { return globalGroup; }
    void setGlobalModelResGroupId(int group); // stored

    // The voice language of one model; an empty code goes back to the global one. Stored.
    void modifyModelCVLanguage(int modelId, const std::string& code);
    void loadModelCVList();
    void dumpModelCVList() const;

private:
    Cache<Config::RoleModelConfig> models;
    Cache<Config::DialogueConfig> dialogues;
    Cache<Config::DialogueParamItem> lines;
    std::map<int, int> customGroups;
    std::map<int, std::string> voiceLanguages;
    int globalGroup;
};

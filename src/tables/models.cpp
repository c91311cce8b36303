#include "tables/models.h"

#include "engine/app/platform.h"
#include "engine/files/files.h"
#include "engine/files/store.h"
#include "framework/service/service.h"
#include "tables/language.h"
#include "tables/reading/data_reader_codec.h"

#include <cstdlib>

template struct Kelm::TableCodec<Config::roleModelInfo>;
template struct Kelm::TableCodec<Config::battleResolution>;

namespace {

// Like Kelm::splitString, which looks at the first 5,000 characters only. The list may be longer.
std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> pieces;
    std::size_t begin = 0;
    while ((begin = text.find_first_not_of(separator, begin)) != text.npos) {
        const std::size_t end = std::min(text.find(separator, begin), text.size());
        pieces.push_back(text.substr(begin, end - begin));
        begin = end;
    }
    return pieces;
}

// Null when the bytes aren't exactly one record.
template<class T> std::shared_ptr<const T> decodeWhole(const std::string& bytes) try {
    return std::make_shared<const T>(Kelm::decode<T>(bytes));
} catch (const Kelm::OutOfBoundException&) {
    return nullptr;
}

template<class T> std::shared_ptr<const T> cachedOrEmpty(const RoleModelCacheManager::Cache<T>& cache, int key) {
    static const auto empty = std::make_shared<const T>();
    return Kelm::valueOf(cache, key, empty);
}

}

void battleResolutionReader::index() {
    for (const Record& layout : *this)
        layoutOfKind[layout->layoutKind] = layout->layoutId;
}

std::optional<battleResolutionReader::GridPos> battleResolutionReader::getGridPos(int column, int row,
                                                                                  u32 layoutKind) const {
    const auto found = layoutOfKind.find(layoutKind);
    const Record grid = found == layoutOfKind.end() ? Record() : getItem(found->second);
    if (!grid)
        return std::nullopt;
    const u32 shift = row % 2 != 0 ? grid->cellWidth / 2 : 0;
    return GridPos{int(grid->originX + u32(column) * grid->cellWidth - shift),
                   int(grid->originY - u32(row) * grid->cellHeight)};
}

std::string getRoleModelPath(const std::string& name, int group) {
    return "modelConfig/" + name + (group > 0 ? "_" + std::to_string(group) : "") + ".rmc";
}

RoleModelCacheManager& RoleModelCacheManager::sharedManager() {
    return Kelm::Singleton<RoleModelCacheManager>::getInstance();
}

RoleModelCacheManager::RoleModelCacheManager() : globalGroup(engine::Store::get().number("global_model_group", 0)) {
    loadModelCVList();
}

std::shared_ptr<const Config::RoleModelConfig> RoleModelCacheManager::getRoleModelConfig(int modelId, bool cachedOnly) {
    if (!cachedOnly && !models.contains(modelId))
        loadRoleModelConfig(modelId);
    return cachedOrEmpty(models, modelId);
}

std::shared_ptr<const Config::DialogueConfig> RoleModelCacheManager::getDialogueConfig(int modelId, bool cachedOnly) {
    if (!cachedOnly && !dialogues.contains(modelId))
        loadRoleDialogueConfig(modelId);
    return cachedOrEmpty(dialogues, modelId);
}

std::shared_ptr<const Config::DialogueParamItem> RoleModelCacheManager::getDialogueParamItem(int lineKey) const {
    return cachedOrEmpty(lines, lineKey);
}

bool RoleModelCacheManager::loadRoleModelConfig(int modelId) {
    const auto model = RoleModelInfoReader::getInstance().getItem(u32(modelId));
    if (!model)
        return false;
    const int custom = getRoleModelCustomGroup(modelId);
    const int group = custom > 0 ? custom : globalGroup;
    if (group < 0)
        return false;

    const std::string bytes = engine::Files::get().read(getRoleModelPath(model->modelConfigName, group));
    if (bytes.empty()) {
        engine::messageBox("can not file model config file: " + model->modelConfigName, "Error");
        return false;
    }
    const auto config = decodeWhole<Config::RoleModelConfig>(bytes);
    if (config)
        models[modelId] = config;
    else
        engine::Files::get().report(getRoleModelPath(model->modelConfigName, group), "is no role model");
    return config != nullptr;
}

bool RoleModelCacheManager::loadRoleDialogueConfig(int modelId) {
    const auto model = RoleModelInfoReader::getInstance().getItem(u32(modelId));
    if (!model)
        return false;

    const std::string language = Kelm::valueOf(voiceLanguages, modelId, g_globalCVLanguageName);
    const std::string path = "dialogueConfig/" + model->dialogueConfigName + "." + language + ".dc";
    const std::string bytes = engine::Files::get().read(path);
    const auto config = bytes.empty() ? nullptr : decodeWhole<Config::DialogueConfig>(bytes);
    if (!config)
        return false;

    dialogues[modelId] = config;
    for (std::size_t i = 0; i < config->lines.size(); ++i)
        lines[int(u32(modelId) * 1000 + u32(i))] = {config, &config->lines[i]}; // lives in the configuration
    return true;
}

void RoleModelCacheManager::clearDialogueCache() {
    lines.clear();
    dialogues.clear();
}

void RoleModelCacheManager::forgetFiles() {
    models.clear();
    dialogues.clear();
}

void RoleModelCacheManager::clearAll() {
    clearModelCache();
    clearDialogueCache();
}

int RoleModelCacheManager::getRoleModelCustomGroup(int modelId) const {
    return Kelm::valueOf(customGroups, modelId, -1);
}

void RoleModelCacheManager::setGlobalModelResGroupId(int group) {
    globalGroup = group;
    engine::Store::get().set("global_model_group", group);
    engine::Store::get().flush();
}

void RoleModelCacheManager::modifyModelCVLanguage(int modelId, const std::string& code) {
    if (code.find_first_of(":|") != code.npos) // would hide all models behind it in the stored list
        return;
    if (code.empty())
        voiceLanguages.erase(modelId);
    else
        voiceLanguages[modelId] = code;
    dumpModelCVList();
}

void RoleModelCacheManager::loadModelCVList() {
    voiceLanguages.clear();
    for (const std::string& entry : split(engine::Store::get().text("model_cv_language"), '|')) {
        const std::vector<std::string> parts = split(entry, ':');
        if (parts.size() != 2)
            return;
        voiceLanguages[std::atoi(parts[0].c_str())] = parts[1];
    }
}

void RoleModelCacheManager::dumpModelCVList() const {
    std::string text;
    for (const auto& [modelId, code] : voiceLanguages)
        text += (text.empty() ? "" : "|") + std::to_string(modelId) + ":" + code;
    engine::Store::get().set("model_cv_language", text);
    engine::Store::get().flush();
}

#include "sample/tables.h"

#include "framework/bytes/codec.h"
#include "tables/models.h"
#include "tables/reading/reader_manager.h"
#include "tables/system.h"
#include "tables/texts.h"

using namespace Config;

void Tables::takeKey(std::string_view file, u64 key) {
    if (!keys.emplace(file, key).second)
        throw std::runtime_error("two rows of " + std::string(file) + " have one key");
}

// A table is a count and its rows.
void Tables::append(std::string_view file, const std::string& table) {
    const std::string path = "config/" + std::string(file);
    if (!files.contains(path))
        throw std::runtime_error(std::string(file) + " has no reader in src/tables/reading/readers.h");
    std::string& bytes = files[path];
    const u32 count = Kelm::decode<u32>(bytes.substr(0, 4)) + Kelm::decode<u32>(table.substr(0, 4));
    bytes = Kelm::encode(count) + bytes.substr(4) + table.substr(4);
}

u32 Tables::text(const std::string& words) {
    add<StringTableInfo>({{.stringId = ++textCount, .texts = {words}}});
    return textCount;
}

void Tables::addTexts(std::span<const NamedText> texts) {
    for (const auto& [name, words] : texts) {
        const u32 id = text(words);
        add<ClientShowInfo>({{.showId = id, .name = name, .stringId = id}});
    }
}

void Tables::addModel(const RoleModelConfig& model) {
    const std::string name = std::to_string(model.id);
    add<roleModelInfo>({{.modelId = model.id, .modelConfigName = name}});
    files["modelConfig/" + name + ".rmc"] = Kelm::encode(model);
}

std::map<std::string, std::string> Tables::all() {
    Tables tables;
    for (const std::string_view file : ReaderManager::getFiles())
        tables.files["config/" + std::string(file)] = Kelm::encode(u32(0));
    for (const auto theme : {addLook, addLogin, addCity, addGuide, addCards, addOthers, addBattle})
        theme(tables);

    GlobalConfigInfo settings{.configId = 1, .allowedLanguages = {0}};
    for (const auto& [space, names] : tables.scripts)
        settings.custom.scriptLists[space].assign(names.begin(), names.end());
    tables.add<GlobalConfigInfo>({settings});
    tables.add<LanguageConfigInfo>({{.languageId = 0, .code = {"en_US"}, .description = {"English"}}});
    return tables.files;
}

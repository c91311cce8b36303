// The data tables of the sample. Each theme adds its rows, texts and scripts, in its file in tables/.
#pragma once

#include "framework/bytes/each_field.h"
#include "tables/reading/data_reader.h"

#include <set>
#include <span>

namespace Config {
struct RoleModelConfig;
}

class Tables {
public:
    using NamedText = std::pair<const char*, const char*>;
    // The lists of the global settings. Scripts of the interface lie in VeskScripts/ui/, all others above it.
    enum Space { login = 1, battle, effects, ui, hints, cards, city, plunder, social, invoke };

    // Beside the rows that the table has already. Throws when two of them have one key: the game would drop the later.
    template<class T> void add(const std::vector<T>& rows) {
        for (const T& row : rows)
            Kelm::withFields(
                row, [&](const auto& key, const auto&...) { takeKey(T::file, Kelm::TableCodec<T>::keyNumber(key)); });
        append(T::file, Kelm::writeTable(rows));
    }
    u32 text(const std::string& words); // the id by which a row names these words
    // Scripts ask for these by name: GetClientShow("log_in", {}). Each "#$1" stands for an argument.
    void addTexts(std::span<const NamedText> texts);
    void addScript(Space space, const std::string& name) { scripts[space].push_back(name); }
    void addModel(const Config::RoleModelConfig& model); // its row, and the file that says how it is drawn

    static std::map<std::string, std::string> all(); // by their paths below the resources

private:
    void takeKey(std::string_view file, u64 key);
    void append(std::string_view file, const std::string& table);

    std::map<std::string, std::string> files;
    std::set<std::pair<std::string_view, u64>> keys;
    std::map<Space, std::vector<std::string>> scripts;
    u32 textCount = 0;
};

void addLook(Tables& tables); // layers, fonts, colours, pictures
void addLogin(Tables& tables);
void addCity(Tables& tables);
void addGuide(Tables& tables);
void addCards(Tables& tables);
void addOthers(Tables& tables);
void addBattle(Tables& tables);

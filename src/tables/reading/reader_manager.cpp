/*
 * Turns the compile-time list of readers into rows of a file name and a load function, and loads
 * tables through them, all at once or one by name. A load replaces the reader's whole content, so
 * what ProduceRuleInfoReader built in initData() is gone afterwards; both reload paths therefore
 * run it again once the loading is done.
 */
#include "tables/reading/reader_manager.h"

#include "tables/reading/readers.h"

#include <algorithm>
#include <vector>

namespace {

struct Table {
    std::string_view file;
    int (*initial)();
};

// Gives every reader the same plain function type, so that rows of different readers fit in one
// array. The first call also creates the reader.
template<class Reader> int initialOf() { return Reader::getInstance().initial(); }

// The argument is there for deduction alone: its type carries the readers, and the rows keep their
// order.
template<class... Readers> constexpr std::array<Table, sizeof...(Readers)> rowsOf(ReaderList<Readers...>) {
    return {Table{Readers::Item::file, &initialOf<Readers>}...};
}
constexpr auto tables = rowsOf(AllReaders());

}

std::size_t ReaderManager::getSize() { return std::size(tables); }

std::vector<std::string_view> ReaderManager::getFiles() {
    std::vector<std::string_view> files;
    for (const Table& table : tables)
        files.push_back(table.file);
    return files;
}

int ReaderManager::initial() {
    for (const Table& table : tables)
        table.initial();
    return 0;
}

void ReaderManager::reload() {
    // A copy, because the constexpr rows can't be sorted in place.
    std::vector<Table> byName(std::begin(tables), std::end(tables));
    std::ranges::sort(byName, {}, &Table::file);
    const auto choosesLanguages = [](const Table& table) { // other tables keep only rows of the player's
        return table.file == Config::GlobalConfigInfo::file || table.file == Config::LanguageConfigInfo::file;
    };
    std::stable_partition(byName.begin(), byName.end(), choosesLanguages); // clang 14 can't compile that of ranges
    for (const Table& table : byName)
        table.initial();
    // Stands after the loop because it reads the award and demand tables, which must be the new
    // ones by then.
    ProduceRuleInfoReader::getInstance().initData(); // the game may be in full swing
}

int ReaderManager::reloadOneDat(std::string_view name) {
    // The name must match in full, with case and ending.
    const auto found = std::ranges::find(tables, name, &Table::file);
    if (found == std::end(tables))
        return 1;
    // DataReaderEx::initial() answers 0 for a broken table too, so 0 means that the table is
    // known, not that it loaded whole.
    const int result = found->initial();
    if (name == Config::ProduceRuleInfo::file)
        ProduceRuleInfoReader::getInstance().initData();
    return result;
}

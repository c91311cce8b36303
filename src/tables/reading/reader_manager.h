// Loads all data tables: in the order of the list at the start of the game, in the order of their
// file names later. The languages are chosen before any table that needs them.
#pragma once

#include "framework/service/service.h"

#include <cstddef>
#include <string_view>
#include <vector>

class ReaderManager : public Kelm::Module<ReaderManager> {
public:
    int initial(); // the start; answers 0

    static std::size_t getSize();                    // the number of tables
    static std::vector<std::string_view> getFiles(); // their names
    static void reload();                            // all of them
    static int reloadOneDat(std::string_view name);  // "CraftInfo.dat"; 1 when no table has the name
};

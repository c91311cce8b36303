#include "scriptapi/functions.h"

#include "script/functions.h"

#include <gtest/gtest.h>
#include <map>

namespace {

struct Expected {
    const char* name;
    const char* signature;
    SpaceTypes spaceTypes;
};
const Expected allFunctions[] = {
#include "scriptapi/functions.inc"
};

TEST(ScriptFunctions, AreThoseThatTheScriptsCall) {
    struct Registered {
        std::string signature;
        SpaceTypes spaceTypes;
    };
    std::map<std::string, Registered> registered;
    std::vector<const ScriptTable*> tables = gameScriptFunctions();
    tables.insert(tables.end(), {&parameterFunctions, &hintFunctions});
    for (const ScriptTable* table : tables)
        for (const ScriptFunction& function : table->functions)
            EXPECT_TRUE(
                registered.try_emplace(function.name, Registered{function.signature(), table->spaceTypes}).second)
                << function.name << " stands twice in the tables";

    for (const Expected& function : allFunctions) {
        const auto found = registered.find(function.name);
        if (found == registered.end()) {
            ADD_FAILURE() << function.name << " stands in functions.inc, but in no table of src/scriptapi/";
            continue;
        }
        EXPECT_EQ(found->second.signature, function.signature) << function.name;
        EXPECT_EQ(found->second.spaceTypes, function.spaceTypes) << function.name;
        registered.erase(found);
    }
    for (const auto& [name, function] : registered)
        ADD_FAILURE() << name << ", \"" << function.signature << "\", has no row in tests/scriptapi/functions.inc";
}

}

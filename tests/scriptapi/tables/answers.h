// Asks script functions about tables whose records have the id 1, or 2, but never 99.
#pragma once

#include "game_test.h"
#include "tables/texts.h"

struct TableAnswers : GameTest {
    struct Case {
        std::string call, answer;
        std::optional<std::string> missing = {}; // a "#" in the call stands for 1, and for 99 with this answer
    };

    TableAnswers() { // text 5 is "t5", followed by its first argument
        std::vector<Config::StringTableInfo> texts;
        for (u32 id = 1; id < 30; ++id)
            texts.push_back({id, {"t" + std::to_string(id) + "#$1"}});
        load<StringTableInfoReader>(texts);
    }

    void expect(const std::vector<Case>& cases) {
        for (const Case& c : cases) {
            const auto with = [&](const char* id) { return std::string(c.call).replace(c.call.find('#'), 1, id); };
            EXPECT_EQ(value(uiSpace, c.missing ? with("1") : c.call), c.answer) << c.call;
            if (c.missing) {
                EXPECT_EQ(value(uiSpace, with("99")), *c.missing) << c.call << " without its record";
            }
        }
    }
};

/*
 * Checks how the next period of a campaign is found from its schedules. A small Lua formula stands
 * in for the game's rules, and each case loads its schedules, then asks for begin and end at one
 * point in time.
 */
#include "scriptapi/tables/answers.h"
#include "tables/system.h"

using CampaignSchedules = TableAnswers;

TEST_F(CampaignSchedules, findTheNextPeriod) {
    // Periods begin every 100 from first on. At 1110 this still returns the running one of 1100,
    // so the search has to go on to reach 1200. "endless" always returns first and no length,
    // which must not keep the search going forever once first has passed.
    run(formulas, R"(
        function __period_timing_execute(rule, length, first, time)
            if rule == "endless" then return first end
            if time < first then return first, length end
            local start = time - (time - first) % 100
            if time >= start + length then start = start + 100 end
            return start, length
        end)");
    // The fourth value of a schedule caps the length unless it is negative: 20 turns 1200 to 1230
    // into 1200 to 1220. Without cap and length the end is -1. 2147483640 + 30 exceeds 32 bits and
    // stops at 2147483647.
    const struct {
        const char* reason;
        std::vector<Config::CampaignScheduleInfo> schedules;
        int now;
        const char* period;
    } cases[] = {
        {"before the first", {{1, 1, 1000, 50, "every", 30}}, 500, "{1000,1030}"},
        {"at its very begin", {{1, 1, 1000, 50, "every", 30}}, 1100, "{1100,1130}"},
        {"while one runs", {{1, 1, 1000, 50, "every", 30}}, 1110, "{1200,1230}"},
        {"the fixed length caps it", {{1, 1, 1000, 20, "every", 30}}, 1125, "{1200,1220}"},
        {"a negative one doesn't", {{1, 1, 1000, -1, "every", 30}}, 500, "{1000,1030}"},
        {"the earliest, and the first of equals",
         {{1, 1, 1050, 50, "every", 30}, {2, 1, 1020, 50, "every", 10}, {3, 1, 1020, 50, "every", 40}},
         500,
         "{1020,1030}"},
        {"without a rule", {{1, 1, 1000, 50, ""}}, 500, "{0,0}"},
        {"of another type", {{1, 2, 1000, 50, "every", 30}}, 500, "{0,0}"},
        {"beginning at 0", {{1, 1, 0, 50, "every", 30}}, -5, "{0,0}"},
        {"endless, but capped", {{1, 1, 1000, 50, "endless"}}, 500, "{1000,1050}"},
        {"endless", {{1, 1, 1000, -1, "endless"}}, 500, "{1000,-1}"},
        {"endless and begun", {{1, 1, 1000, 50, "endless"}}, 1010, "{0,0}"},
        {"at the end of time", {{1, 1, 2'147'483'640, 50, "every", 30}}, 500, "{2147483640,2147483647}"},
    };
    for (const auto& c : cases) {
        load<CampaignScheduleInfoReader>(c.schedules);
        const std::string when = "Time(1, " + std::to_string(c.now) + ")";
        EXPECT_EQ(value(uiSpace, "{GetCampaignScheduleNextBegin" + when + ", GetCampaignScheduleNextEnd" + when + "}"),
                  c.period)
            << c.reason;
    }
}

#include "model/economy/formulas.h"

#include "game_test.h"
#include "script/spaces/lua_controller.h"
#include "tables/combat.h"

namespace {

using Formulas = GameTest;

std::string shown(const auto& result) {
    if (!result)
        return "none";
    const auto [first, second] = *result;
    return std::to_string(first) + " " + std::to_string(second);
}

TEST_F(Formulas, TakeUpToTwoResultsAndCountAFractionAsOneMore) {
    const std::pair<const char*, const char*> cases[] = {
        {"a * 1000 + b * 100 + c * 10 + d, e + 1", "1234 51"},
        {"2.5, -2.5", "3 -1"},
        {"7", "7 50"},
        {"7, {}", "7 50"},
        {"nil, 9", "0 50"},
        {"", "0 50"},
        {"1e30, -1e30", "2147483647 -2147483648"},
        {"2147483647.5, 0/0", "2147483647 0"},
        {"{}, 9", "none"},
        {"error('no')", "none"},
    };
    for (const auto& [results, expected] : cases) {
        run(formulas, std::string("function __fund_exchange_execute(a, b, c, d, e) return ") + results + " end");
        EXPECT_EQ(shown(computeFundExchange(1, 2, 3, 4, 50)), expected) << results;
    }
    CLuaController::getGlobalControler().closeAllSpaces();
    EXPECT_EQ(shown(computeFundExchange(1, 2, 3, 4, 50)), "none");
}

TEST_F(Formulas, APeriodMustNeitherBeginTooEarlyNorBeOver) {
    const std::pair<const char*, const char*> cases[] = {
        {"100 + #name, parameter", "105 60"},
        {"100", "100 -1"},
        {"99", "none"},
        {"nil", "none"},
        {"100, 50", "none"},
        {"100, 51", "100 51"},
        {"2^31, 2^31", "2147483647 2147483647"},
    };
    for (const auto& [results, expected] : cases) {
        run(formulas, std::string("function __period_timing_execute(name, parameter) return ") + results + " end");
        EXPECT_EQ(shown(computePeriodTiming("daily", 60, 100, 150)), expected) << results;
    }
}

TEST_F(Formulas, AScoreNeedsBothResults) {
    run(formulas, "function __ranking_scramble_execute(m, b, own, target, c, d, attacker, e, f) "
                  "if attacker == true then return m + b + own + target + c + d, e * f end return 1 end");
    EXPECT_EQ(shown(computeScoreContend(1, 2, 4, 8, 16, 32, true, 5, 7)), "63 35");
    EXPECT_EQ(shown(computeScoreContend(1, 2, 4, 8, 16, 32, false, 5, 7)), "none");
    EXPECT_NE(logged().find("Config::FundValue&):Result Count Is Not 2: 1"), std::string::npos);
}

TEST_F(Formulas, GetListsAndParametersAsTables) {
    run(formulas, R"lua(
        function __weight_lock_ratio_execute(id, value, kept, free)
            seen = id .. " " .. value .. " " .. table.concat(kept, ",") .. " " .. #free
            return 2.9
        end
        function __attribute_functions_execute(id, value, params)
            seen = id .. " " .. value .. " " .. params[3] .. " " .. params[9]
            return id == 4 and -7.9 or {}
        end)lua");
    EXPECT_EQ(computeWeightLockRatio(4'000'000'000, -2, std::array{5, 6}, {}), 2);
    EXPECT_EQ(value(formulas, "seen"), "4000000000 -2 5,6 0");

    Config::AttributeFunction function{4, {{3, {1, 2, 1}, 100}, {9, {}, -1}}};
    const Config::AttributeGrowthInputPair inputs[] = {{1, 10}, {2, 5}, {7, 1000}};
    EXPECT_EQ(computeAtrributeFromRule(function, 8, inputs), -7);
    EXPECT_EQ(value(formulas, "seen"), "4 8 125 -1");

    function.functionId = -1;
    EXPECT_EQ(computeAtrributeFromRule(function, 9, inputs), 0);
    EXPECT_EQ(value(formulas, "seen"), "4 8 125 -1") << "no call";
    function.functionId = 5;
    EXPECT_EQ(computeAtrributeFromRule(function, 9, inputs), 0);
    EXPECT_NE(logged().find(": runFunction() failed, FunctionID[5]"), std::string::npos);
}

TEST_F(Formulas, OfOneNumberCallTheirOwnFunctions) {
    run(formulas, R"lua(
        function get_tunshi_qiangdu(a) return a + 0.9 end
        function get_yangchengtexing(a, b) return a - b end
        function get_shuxingbianhuan(a, b) return a / b end)lua");
    EXPECT_EQ(computeTunshi_qiangdu(3), 3);
    EXPECT_EQ(computeGet_yangchengtexing(3, 5), -2);
    EXPECT_EQ(computeGet_shuxingbianhuan(1, 0), 2147483647);
    EXPECT_EQ(computeGet_Skillbound(1), std::nullopt);
    run(formulas, "function get_Skillbound(a) return a * 2 end");
    EXPECT_EQ(computeGet_Skillbound(4), 8);
}

}

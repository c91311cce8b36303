#include "model/economy/formulas.h"

#include "bindings/values.h"
#include "framework/log/log.h"
#include "framework/numbers.h"
#include "script/spaces/lua_controller.h"
#include "tables/combat.h"

#include <cmath>

namespace {

using Arguments = VeskSpace::Arguments;

VeskSpace* formulaSpace() {
    return CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::formulas);
}

bool run(const char* function, const Arguments& arguments, auto& result) {
    VeskSpace* space = formulaSpace();
    return space && space->runFunction(function, arguments, result) == 0;
}

std::optional<int> runForNumber(const char* function, const Arguments& arguments) {
    double result = 0;
    return run(function, arguments, result) ? std::optional(truncateTo<int>(result)) : std::nullopt;
}

// Up to two whole numbers. Those that don't come keep their values.
struct DoubleKeyResult : VeskSpace::VeskValues {
    DoubleKeyResult(int first, int second) : values{first, second} {}

    int get_datas(lua_State* state) override {
        if (!lua_isnoneornil(state, 1) && !lua_isnumber(state, 1))
            return -1;
        for (; count < 2 && lua_isnumber(state, count + 1); ++count) {
            const double number = lua_tonumber(state, count + 1), whole = std::trunc(number);
            values[count] = truncateTo<int>(whole + (whole != number));
        }
        return count;
    }

    int values[2];
    int count = 0;
};

// Arguments that are tables, or integers to Lua.
template<class Push> struct Pushed : VeskSpace::VeskValues {
    explicit Pushed(Push push) : push(push) {}
    int push_datas(lua_State* state) const override {
        const int before = lua_gettop(state);
        push(state);
        return lua_gettop(state) - before;
    }
    Push push;
};

void pushList(lua_State* state, std::span<const int> list) {
    lua_createtable(state, int(list.size()), 0);
    lua_Integer place = 0;
    for (const int value : list) {
        lua_pushinteger(state, value);
        lua_rawseti(state, -2, ++place);
    }
}

std::optional<Exchange> runExchange(const char* function, const Arguments& arguments, int priceLimit) {
    DoubleKeyResult result(0, priceLimit);
    if (!run(function, arguments, result))
        return std::nullopt;
    return Exchange{result.values[0], result.values[1]};
}

}

std::optional<Exchange> computeFundExchange(i64 function, i64 property, i64 amount, i64 held, int priceLimit) {
    return runExchange("__fund_exchange_execute",
                       {double(function), double(property), double(amount), double(held), double(priceLimit)},
                       priceLimit);
}

std::optional<Exchange> computeTimeAccelerate(i64 function, i64 seconds, int priceLimit) {
    return runExchange("__time_accelerate_execute", {double(function), double(seconds), double(priceLimit)},
                       priceLimit);
}

std::optional<Period> computePeriodTiming(std::string_view rule, i64 parameter, i64 earliest, i64 time) {
    constexpr std::size_t longestName = 24;
    DoubleKeyResult result(0, -1);
    if (!run("__period_timing_execute",
             {std::string(rule.substr(0, longestName)), double(parameter), double(earliest), double(time)}, result))
        return std::nullopt;
    const Period period{result.values[0], result.values[1]};
    const bool isOver = period.length >= 0 && time >= i64(period.start) + period.length;
    if (result.count == 0 || isOver || period.start < earliest)
        return std::nullopt;
    return period;
}

std::optional<ScoreContend> computeScoreContend(i64 method, i64 parameter, i64 ownFund, i64 targetFund, i64 c, i64 d,
                                                bool attacker, i64 assess, i64 f) {
    DoubleKeyResult result(0, 0);
    if (!run("__ranking_scramble_execute",
             {double(method), double(parameter), double(ownFund), double(targetFund), double(c), double(d), attacker,
              double(assess), double(f)},
             result))
        return std::nullopt;
    if (result.count != 2) {
        Kelm::Log::logerror_f("%s:Result Count Is Not 2: %d",
                              "bool computeScoreContend(Config::RankingPointMethodType, long int, Config::FundValue, "
                              "Config::FundValue, SIZE32, SIZE32, bool, Config::QuestAssessValue, SIZE32, "
                              "Config::FundValue&, Config::FundValue&)",
                              result.count);
        return std::nullopt;
    }
    return ScoreContend{result.values[0], result.values[1]};
}

std::optional<int> computeWeightLockRatio(u32 rule, i64 parameter, std::span<const int> keptWeights,
                                          std::span<const int> freeWeights) {
    return runForNumber("__weight_lock_ratio_execute", Pushed([&](lua_State* state) {
                            lua_pushinteger(state, rule);
                            lua_pushinteger(state, parameter);
                            pushList(state, keptWeights);
                            pushList(state, freeWeights);
                        }));
}

int computeAtrributeFromRule(const Config::AttributeFunction& function, int value,
                             std::span<const Config::AttributeGrowthInputPair> inputs) {
    if (function.functionId == -1 || !formulaSpace())
        return 0;
    const Pushed arguments([&](lua_State* state) {
        lua_pushinteger(state, function.functionId);
        lua_pushinteger(state, value);
        lua_createtable(state, 0, int(function.params.size()));
        for (const Config::AttributeFunctionParamRule& rule : function.params) {
            i64 sum = rule.baseValue;
            for (const Config::AttributeGrowthInputPair& input : inputs)
                sum += std::ranges::count(rule.inputIds, input.key) * i64(input.value);
            lua_pushinteger(state, saturate(sum));
            lua_rawseti(state, -2, rule.paramIndex);
        }
    });
    const std::optional<int> result = runForNumber("__attribute_functions_execute", arguments);
    if (!result)
        Kelm::Log::logerror_f("%s: runFunction() failed, FunctionID[%d]",
                              "Config::AttributeValue computeAtrributeFromRule(const Config::AttributeFunction&, int, "
                              "const std::vector<Config::AttributeGrowthInputPair>&)",
                              function.functionId);
    return result.value_or(0);
}

std::optional<int> computeTunshi_qiangdu(int a) { return runForNumber("get_tunshi_qiangdu", {double(a)}); }
std::optional<int> computeGet_yangchengtexing(int a, int b) {
    return runForNumber("get_yangchengtexing", {double(a), double(b)});
}
std::optional<int> computeGet_shuxingbianhuan(int a, int b) {
    return runForNumber("get_shuxingbianhuan", {double(a), double(b)});
}
std::optional<int> computeGet_Skillbound(int a) { return runForNumber("get_Skillbound", {double(a)}); }

// How tables have a value computed by the formula scripts.
#pragma once

#include <functional>
#include <string>
#include <variant>

namespace Config {

struct NoFormulaSpace {}; // the scripts aren't there yet
struct NoFormulaValue {}; // the chunk failed, or its result is neither number nor text

using FormulaValue = std::variant<NoFormulaSpace, NoFormulaValue, double, std::string>;

// Runs a Lua chunk through `evaluate__value` of the formula space. The script system sets it at the start.
extern std::function<FormulaValue(const std::string& chunk)> evaluateFormula;

}

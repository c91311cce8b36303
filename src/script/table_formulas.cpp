#include "script/table_formulas.h"

#include "script/spaces/lua_controller.h"
#include "tables/formula.h"

void connectTableFormulas() {
    Config::evaluateFormula = [](const std::string& chunk) -> Config::FormulaValue {
        VeskSpace* space = CLuaController::getGlobalControler().GetPrimSpace_BySpaceType(VESK_SPACETYPE::formulas);
        if (!space)
            return Config::NoFormulaSpace();
        VeskVariant result;
        if (space->runFunction("evaluate__value", {chunk}, result) != 0)
            return Config::NoFormulaValue();
        if (const auto* text = std::get_if<std::string>(&result))
            return *text;
        if (const auto* number = std::get_if<double>(&result))
            return *number;
        return Config::NoFormulaValue();
    };
}

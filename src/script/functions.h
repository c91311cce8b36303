// The Lua functions that spaces get when they open, by space type.
#pragma once

#include "bindings/functions.h"

// Those of the script system itself.
extern const ScriptTable baseFunctions;           // timers, switches and context values
extern const ScriptTable parameterFunctions;      // parameters of custom events
extern const ScriptTable hintFunctions;           // custom events for the hints
const std::vector<ScriptTable>& eventFunctions(); // one table for each event

// Adds the tables of the game to them. For spaces that open from now on.
void setScriptFunctions(std::vector<const ScriptTable*> tables);
std::vector<const ScriptTable*> getScriptFunctions();

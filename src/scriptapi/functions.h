// The functions of the game for its scripts, one table for each area and set of spaces. Beside them
// stand those of the script system itself (script/functions.h).
//
//     setScriptFunctions(gameScriptFunctions());
#pragma once

#include "bindings/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions();

extern const ScriptTable encryptDataFunctions;  // values in blobs
extern const ScriptTable systemFunctions;       // storage, log, running triggers, versions
extern const ScriptTable gameFunctions;         // timers, tutorial, sounds, parameters
extern const ScriptTable loginFunctions;        // server, account, player
extern const ScriptTable sharedScriptFunctions; // files and texts
extern const ScriptTable uiCreators, uiCommands, uiQueries, uiEventSenders;

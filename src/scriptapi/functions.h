// The functions of the game for its scripts, one table for each area and set of spaces. Beside them
// stand those of the script system itself (script/functions.h).
//
//     setScriptFunctions(gameScriptFunctions());
#pragma once

#include "bindings/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions();

extern const ScriptTable encryptDataFunctions;                // values in blobs
extern const ScriptTable storageFunctions;                    // values beyond one call
extern const ScriptTable sharedScriptFunctions;               // files and texts
extern const ScriptTable taskFunctions;                       // deferred commands, timers, log
extern const ScriptTable deviceFunctions;                     // host, files, tools for texts
extern const ScriptTable languageFunctions;                   // and models, and their lines
extern const ScriptTable soundFunctions;                      //
extern const ScriptTable versionFunctions, progressFunctions; // of the launch
extern const ScriptTable loginFunctions, playerFunctions;     // the way into the game, and who plays
extern const ScriptTable screenFunctions;                     //
extern const ScriptTable uiCreators, uiCommands, uiQueries;   // widgets
extern const ScriptTable uiEventSenders;                      //

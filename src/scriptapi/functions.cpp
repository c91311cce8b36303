/*
 * Gathers the function tables of the game into one list for the script system. The list holds
 * pointers to tables with static storage, so they outlive the vector and must not be freed. A new
 * table needs its declaration in the header and an entry here to be part of the list.
 */
#include "scriptapi/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions() {
    return {
        // system/
        &encryptDataFunctions,
        &storageFunctions,
        &taskFunctions,
        &sharedScriptFunctions,
        &deviceFunctions,
        &languageFunctions,
        &soundFunctions,
        &voiceFunctions,
        &versionFunctions,
        &progressFunctions,
        // ui/
        &screenFunctions,
        &uiCreators,
        &uiCommands,
        &uiQueries,
        &uiViews,
        &uiBars,
        &actionFunctions,
        &armatureFunctions,
        &uiEventSenders,
        &characterFunctions,
        // game/
        &loginFunctions,
        &playerFunctions,
        &resourceFunctions,
        &cityResourceFunctions,
        &economyFunctions,
        &cityEconomyFunctions,
        &productionFunctions,
        &cityProductionFunctions,
        &battleFunctions,
        &battleStageFunctions,
        &battleProgressFunctions,
        &battleControlFunctions,
        &battleStartFunctions,
    };
}

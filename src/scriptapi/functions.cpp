#include "scriptapi/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions() {
    return {&encryptDataFunctions, &storageFunctions,
            &taskFunctions,        &loginFunctions,
            &playerFunctions,      &sharedScriptFunctions,
            &deviceFunctions,      &languageFunctions,
            &soundFunctions,       &voiceFunctions,
            &versionFunctions,     &progressFunctions,
            &screenFunctions,      &uiCreators,
            &uiCommands,           &uiQueries,
            &uiEventSenders};
}

#include "scriptapi/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions() {
    return {&encryptDataFunctions, &sharedScriptFunctions, &uiCreators, &uiCommands, &uiQueries, &uiEventSenders};
}

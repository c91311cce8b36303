#include "scriptapi/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions() {
    return {&sharedScriptFunctions, &uiCreators, &uiCommands, &uiQueries, &uiEventSenders};
}

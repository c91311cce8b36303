#include "scriptapi/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions() {
    return {&uiCreators, &uiCommands, &uiQueries, &uiEventSenders};
}

// The functions of the game for its scripts, one table for each area and set of spaces. Beside them
// stand those of the script system itself (script/functions.h).
//
//     setScriptFunctions(gameScriptFunctions());
#pragma once

#include "bindings/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions();

// system/, a line for each file
extern const ScriptTable deviceFunctions;
extern const ScriptTable encryptDataFunctions;
extern const ScriptTable languageFunctions;
extern const ScriptTable progressFunctions, versionFunctions;
extern const ScriptTable sharedScriptFunctions;
extern const ScriptTable soundFunctions, voiceFunctions;
extern const ScriptTable storageFunctions;
extern const ScriptTable taskFunctions;

// ui/, a line for each file
extern const ScriptTable actionFunctions;
extern const ScriptTable armatureFunctions;
extern const ScriptTable uiBars;
extern const ScriptTable characterFunctions;
extern const ScriptTable uiCommands;
extern const ScriptTable uiCreators;
extern const ScriptTable uiQueries, uiEventSenders;
extern const ScriptTable screenFunctions;
extern const ScriptTable uiViews;

// tables/, a line for each file
extern const ScriptTable campaignScheduleFunctions;
extern const ScriptTable craftTableFunctions;
extern const ScriptTable dramaFunctions;
extern const ScriptTable skillTableFunctions, unitTemplateFunctions;
extern const ScriptTable tagFunctions;
extern const ScriptTable facultyTableFunctions, trainingTableFunctions;
extern const ScriptTable tableValues, cityTableValues, modelStyleValues, loudTableValues, scrambleTableValues;

// game/, a line for each file
extern const ScriptTable battleFunctions, battleStageFunctions, battleControlFunctions, battleStartFunctions;
extern const ScriptTable battleProgressFunctions;
extern const ScriptTable cardDetailFunctions, cardQueries, cardAchievementFunctions, cardEventSenders;
extern const ScriptTable cardGrowthFunctions, cardGrowthQueries, cardTrainingCommands, cardAbsorbCosts;
extern const ScriptTable chapterQueries, chapterCommands, questFunctions, achievementListFunctions;
extern const ScriptTable cityFunctions, buildingFunctions;
extern const ScriptTable economyFunctions, cityEconomyFunctions;
extern const ScriptTable productionFunctions, cityProductionFunctions;
extern const ScriptTable resourceFunctions, cityResourceFunctions;
extern const ScriptTable formationCommands, formationQueries, formationFunctions;
extern const ScriptTable guideFunctions, laterHintFunctions, shownHintFunctions, invokeFunctions;
extern const ScriptTable plunderFunctions, battleFieldFunctions;
extern const ScriptTable rankingFunctions, guildRankingFunctions;
extern const ScriptTable loginFunctions, playerFunctions;
extern const ScriptTable otherPlayerFunctions, otherCardFunctions, socialFunctions;

// The functions of the game for its scripts, one table for each area and set of spaces. Beside them
// stand those of the script system itself (script/functions.h).
//
//     setScriptFunctions(gameScriptFunctions());
#pragma once

#include "bindings/functions.h"

std::vector<const ScriptTable*> gameScriptFunctions();

extern const ScriptTable encryptDataFunctions;  // values in blobs
extern const ScriptTable storageFunctions;      // values beyond one call
extern const ScriptTable sharedScriptFunctions; // files and texts
extern const ScriptTable taskFunctions;         // deferred commands, timers, log
extern const ScriptTable deviceFunctions;       // the application around the game, files
extern const ScriptTable languageFunctions;     // what the player reads and hears
extern const ScriptTable soundFunctions, voiceFunctions;
extern const ScriptTable progressFunctions;               // patches, data packages, downloads
extern const ScriptTable versionFunctions;                // and what the patch server said
extern const ScriptTable loginFunctions, playerFunctions; // the way into the game, and who plays
extern const ScriptTable guideFunctions, laterHintFunctions, shownHintFunctions, invokeFunctions;
extern const ScriptTable otherPlayerFunctions, otherCardFunctions, socialFunctions;
extern const ScriptTable rankingFunctions, guildRankingFunctions;
extern const ScriptTable cardDetailFunctions, cardQueries, cardAchievementFunctions, cardEventSenders;
extern const ScriptTable cardGrowthFunctions, cardGrowthQueries, cardTrainingCommands, cardAbsorbCosts;
extern const ScriptTable formationCommands, formationQueries, formationFunctions;
extern const ScriptTable chapterQueries, chapterCommands, questFunctions, achievementListFunctions;
extern const ScriptTable screenFunctions;
extern const ScriptTable actionFunctions, armatureFunctions;
extern const ScriptTable resourceFunctions, cityResourceFunctions; // costs, awards and demands as lists
extern const ScriptTable economyFunctions, cityEconomyFunctions;   // funds, crafts, commodities
extern const ScriptTable productionFunctions, cityProductionFunctions;
extern const ScriptTable uiCreators, uiCommands, uiQueries; // widgets
extern const ScriptTable uiViews, uiBars;
extern const ScriptTable uiEventSenders; // what other scripts tell those of the interface
extern const ScriptTable battleFunctions, battleStageFunctions, battleProgressFunctions; // staging a battle
extern const ScriptTable battleControlFunctions, battleStartFunctions;
extern const ScriptTable uiEventSenders; // what other scripts tell those of the interface
extern const ScriptTable characterFunctions;
extern const ScriptTable cityFunctions, buildingFunctions;

// What the data tables say.
extern const ScriptTable tableValues, cityTableValues, modelStyleValues, loudTableValues, scrambleTableValues;
extern const ScriptTable craftTableFunctions, dramaFunctions, tagFunctions, campaignScheduleFunctions;
extern const ScriptTable skillTableFunctions, unitTemplateFunctions, facultyTableFunctions, trainingTableFunctions;
extern const ScriptTable plunderFunctions, battleFieldFunctions;

// The campaign: chapters and their levels, how far the player has come, the attack and what it brought, and the
// lists of achievements.
#include "model/cards/expenses.h"
#include "model/cards/quest_set.h"
#include "model/plunder/engage_set.h"
#include "scriptapi/functions.h"
#include "scriptapi/game/cards.h"
#include "scriptapi/tables/resource_rows.h"
#include "tables/groups.h"
#include "tables/production.h"

#include <algorithm>

using Achievement = Config::AchievementListInfo;
using Chapter = Config::ChapterInfo;
using Level = Config::ChapterLevelInfo;

namespace {

// Quest progress lives in this one shared set; the functions here ask it anew on each call and
// keep no copy. What a level or chapter is comes from the config readers instead.
Quest_Set& quests() { return Quest_Set::getInstance(); }

// Chapters and levels

int levelCountOf(const Chapter& chapter) { return int(chapter.levels.size()); }
// Drops the index of the achievement and keeps the quest, because r_GetChapterLevelFromQuestId has
// only a quest number to compare with.
u32 questOf(const Level& level) { return level.questAchievement.quest; }

// In playing order, of all chapters or those of one mode.
std::vector<u32> campaign(const std::optional<std::string>& modeCode = {}) {
    std::vector<u32> levels;
    // Nothing is sorted here: the order is that in which the reader yields the chapters, then that
    // of the ids inside each. r_GetNextLevel and levelToPlay rest on it. A mode code that no
    // chapter has gives an empty list.
    for (const auto& chapter : ChapterInfoReader::getInstance())
        if (!modeCode || chapter->modeCode == *modeCode)
            std::ranges::copy(chapter->levels, std::back_inserter(levels));
    return levels;
}

// Steps over chapter borders, since the list covers the whole campaign. With levels 11, 12 and 21,
// level 12 stands at index 1, so index 2 is read and gives 21.
int r_GetNextLevel(int level) {
    const std::vector<u32> levels = campaign();
    const u32* next = itemAt(levels, std::ranges::find(levels, u32(level)) - levels.begin() + 1);
    // After the last level there is no next one, and the level itself comes back. A script
    // therefore sees the end of the campaign by getting the number it passed in.
    return next ? int(*next) : level;
}

// Searches the level lists of the chapters, as this lookup does not start from the level's own
// record. A level that no chapter lists gives -1.
int r_GetLevelToChapter(int level) {
    const auto found = ChapterInfoReader::getInstance().findFirst(
        [&](const Chapter& chapter) { return std::ranges::count(chapter.levels, u32(level)) != 0; });
    return found ? int(found->chapterId) : -1;
}

// By the quest that finishes the level, and not by the one that counts how often it was cleared.
int r_GetChapterLevelFromQuestId(int quest) {
    const auto found = ChapterLevelInfoReader::getInstance().findFirst(
        [&](const Level& level) { return questOf(level) == u32(quest); });
    return found ? int(found->levelId) : -1;
}

// Goes from the level to its deploy template and from there to the units. If either record is
// missing the list is empty, so the callers can loop over it without a check of their own.
std::vector<Config::DeployUnitConfig> enemiesOf(int level) {
    const auto info = recordOf<Level>(level);
    const auto deploy = info ? DeployTemplateInfoReader::getInstance().getItem(info->deployTemplate) : nullptr;
    return deploy ? deploy->units : std::vector<Config::DeployUnitConfig>();
}

// The first title unit with both a template and an appearance decides. A title unit that lacks one
// of them is passed over and the search goes on; -1 means that none was found.
int r_GetChapterLevelTitlePet(int level) {
    for (const Config::DeployUnitConfig& enemy : enemiesOf(level))
        if (const auto unit = UnitTemplateInfoReader::getInstance().getItem(enemy.unitTemplateId);
            unit && enemy.isTitleUnit)
            if (const auto appearance = UnitAppearanceInfoReader::getInstance().getItem(unit->appearanceId))
                return int(appearance->detail.modelId);
    return -1;
}

// An empty list of positions means no filter, not no result. The templates keep the order of the
// deployment, and one that stands at two positions is listed twice.
std::vector<int> r_GetChapterLevelUnitTemplateList(int level, std::vector<int> positions) {
    std::vector<int> templates;
    for (const Config::DeployUnitConfig& enemy : enemiesOf(level))
        if (positions.empty() || std::ranges::count(positions, int(enemy.formationPos)) != 0)
            templates.push_back(int(enemy.unitTemplateId));
    return templates;
}

// Looks for demands on the clear achievement, the same counter that timesCleared reads, and not on
// the achievement of the quest that finishes the level.
std::vector<u32> producesUnlockedBy(const Level& level) {
    return listProducesDemandByAchivement(level.clearAchievement, 1, 1);
}

// Progress

int r_GetQuestAchievementAssess(int quest, int subKey) {
    return quests().getQuestAchievementValue(u32(quest), u32(subKey));
}
int r_GetChapterLevelAchievement(int level) { return quests().getChapterLevelAchievementAssessment(u32(level)); }
int r_GetChapterAchievement(int chapter) { return quests().getChapterAchievementAssessment(u32(chapter)); }
int r_GetLevelAttackStateType(int level) { return int(Quest_Set::getLevelAttackStateType(u32(level))); }

// An achievement value is addressed by quest and index together, so one quest can hold several
// values. The level's clear and attempt counters are both read through here.
int valueOf(Config::QuestAchievementKey key) { return quests().getQuestAchievementValue(key.quest, key.index); }
int timesCleared(const Level& level) { return valueOf(level.clearAchievement); }
// Attempts have a key of their own, so the answer does not depend on timesCleared.
bool wasTried(const Level& level) { return valueOf(level.attemptAchievement) > 0; }

int r_GetChapterLevelAchievementAssess(int level, int subKey) {
    const auto info = recordOf<Level>(level);
    // Takes the quest from the clear achievement but the index from the script, which can so read
    // the other values of that quest. An unknown level gives 0, the same as no progress.
    return info ? valueOf({info->clearAchievement.quest, u32(subKey)}) : 0;
}

// Counts from the start and stops at the first unfinished level. If the first, second and fourth
// of five are finished, the result is 2, because the fourth lies behind a gap. The count is also
// the index of the first unfinished level, which levelToPlay uses.
int finishedInARow(const std::vector<u32>& levels) {
    const auto isFinished = [](u32 level) { return quests().getLevelAchievementIsFinished(level); };
    return int(std::ranges::find_if_not(levels, isFinished) - levels.begin());
}
int finishedLevelsOf(const Chapter& chapter) { return finishedInARow(chapter.levels); }

// The first unfinished level, or the last one when the whole list is finished. With five levels
// and two finished, index 2 is the third level; with five finished, min(5, 4) picks index 4. The
// test for an empty list has to come first, since size() - 1 would wrap around to a huge unsigned
// number.
int levelToPlay(const std::vector<u32>& levels) {
    return levels.empty() ? -1 : int(levels[std::min(std::size_t(finishedInARow(levels)), levels.size() - 1)]);
}
int r_GetLastChapterLevel() { return levelToPlay(campaign()); }
// A mode without levels gives -1, which a script must not pass on as a level.
int r_GetLastChapterLevelByCode(std::string modeCode) { return levelToPlay(campaign(modeCode)); }

// What a level asks and gives

Resources r_GetChapterLevelAward(int level, int filter) {
    const auto info = recordOf<Level>(level);
    if (!info)
        return {};
    // Adds the award tables of every assessment to the basic ones, so the result is the sum over
    // all assessments and not what a single fight brought. The filter is applied last, to the
    // merged awards.
    Awards all = awardsOfTables(info->awardTables);
    for (const Config::QuestAssessAward& more : info->assessAwards)
        all += awardsOfTables(more.awardTables);
    return all.list(filter);
}

// A level is fought with the first formation of its type.

Resources r_GetChapterFormationExpense(int level, int mode, int filter, bool onlyMissing) {
    const auto info = recordOf<Level>(level);
    // An unknown level and a formation without a computed expense both end as nullopt and give the
    // script an empty list. The mode is cut to eight bits, so 257 would be read as 1.
    const auto all = info ? formationExpenses(info->engageRule, 0, info->formationExpenses, u8(mode)) : std::nullopt;
    return all ? all->list(filter, onlyMissing) : Resources();
}

// Uses the same rule, formation and expense settings as r_GetChapterFormationExpense, but asks for
// the expense of one card. Changes to how a level is priced belong in both.
Resources r_GetChapterExpenseForCapsule(int level, int card, int mode, int filter, bool onlyMissing) {
    const auto info = recordOf<Level>(level);
    const auto all =
        info ? cardExpenses(info->engageRule, 0, info->formationExpenses, u8(mode), u32(card)) : std::nullopt;
    return all ? all->list(filter, onlyMissing) : Resources();
}

std::vector<int> r_GetChapterLevelValidOperateOnFormationPos(int level, int position) {
    const auto info = recordOf<Level>(level);
    // The 0 is the first formation, as in the two expense functions, so the decisions offered and
    // the expenses shown concern the same formation.
    return info ? intList(validDecisions(info->engageRule, 0, u8(position))) : std::vector<int>();
}

// The attack

void r_SetCurChapterLevel(int level) { units().enterChapterLevel(u32(level)); }
int r_GetCurLevel() { return int(units().getCurrentChapterLevel()); }
void r_AttackChapterLevelWithDecsion(int level, std::vector<int> decisions) {
    units().attackChapterLevelWithMethod(u32(level), idsOf(decisions));
}
// The level is read at the moment of the call and the list of decisions is empty. A script that
// wants decisions has to call r_AttackChapterLevelWithDecsion with a level of its own.
void r_AttackCurChapterLevel() { r_AttackChapterLevelWithDecsion(r_GetCurLevel(), {}); }
// Goes directly to the request of Quest_Set with an empty second argument, while the attack
// functions above go through units().
void r_fighttest(int level) { quests().CZ_ChallengeChapter_Req(u32(level), {}); }

// This and the replay code below are read from the same last result. They describe the same fight
// only if no newer result arrives between the two calls.
int r_GetCurLevelQuestAssess() { return Engage_Set::getInstance().getLastEngageResultResult().assessment; }
std::string r_GetLastEngageChallengeReplayCode() {
    return Engage_Set::getInstance().getLastEngageResultResult().replayCode;
}
Resources r_GetCompetitionAward(int filter) {
    return filterResourceWithType(quests().getCollectedGains(), filter, true);
}
int r_GetCompetitionExp() { return quests().getCompetitionExp(); }

// Lists of achievements

bool isReached(const Achievement& achievement) { return demands(achievement.reachDemandGroups).areMet(); }

// Only the first achievement among the demands counts, and its key1 is returned as the quest.
// Demands of other kinds are filtered out by the list, and 0 means that no achievement is
// demanded.
int questToReach(const Achievement& achievement) {
    const Resources wanted = demands(achievement.reachDemandGroups).list(ResourceDataType::achievement, false);
    return wanted.empty() ? 0 : wanted.front().key1;
}

// With onlyAvailable, an entry is listed if it is reached or if its open demands are met. One that
// is already reached thus stays in the list even when its open demands are not met.
std::vector<int> r_ListAchievemtProduceRules(std::string code, bool onlyAvailable) {
    std::vector<AchievementListInfoReader::Record> listed;
    for (const auto& entry : AchievementListInfoReader::getInstance())
        if (entry->categoryCode == code &&
            (!onlyAvailable || isReached(*entry) || demands(entry->openDemandGroups).areMet()))
            listed.push_back(entry);
    // The sort is stable, so entries of one group keep the order of the reader. Entries 5, 6 and 7
    // in groups 2, 1 and 2 come out as 6, 5, 7.
    std::ranges::stable_sort(listed, {}, &Achievement::sortGroup);
    return intList(listed, &Achievement::achievementId);
}

}

// The names in quotes, and those in SCRIPT_FN, are what scripts call, so their spelling is part of
// the interface. SCRIPT_FN binds the r_ function of that name; script<> binds a record field or a
// helper directly.
const ScriptTable chapterQueries{
    cardReaders,
    {
        script<"GetChapterNum", &ids<Chapter>>(),
        script<"GetChapterLevel", &field<&Chapter::levels>>(),
        script<"GetChapterLevelNum", &field<&levelCountOf>>(),
        script<"GetChapterName", &text<&Chapter::nameId>>(),
        script<"GetChapterTitle", &text<&Chapter::titleId>>(),
        script<"GetChapterBackground", &field<&Chapter::background>>(),
        script<"GetChapterModeCode", &field<&Chapter::modeCode>>(),
        SCRIPT_FN(GetLevelToChapter),
        SCRIPT_FN(GetNextLevel),
        SCRIPT_FN(GetChapterLevelFromQuestId),
        script<"GetChapterLevelSubName", &text<&Level::subNameId>>(),
        script<"GetChapterLevelQuestId", &field<&questOf, -1>>(),
        script<"GetChapterLevelFieldType", &field<&Level::fieldType, -1>>(),
        script<"GetChapterLevelResource", &paired<&Level::resources>>(),
        SCRIPT_FN(GetChapterLevelTitlePet),
        SCRIPT_FN(GetChapterLevelUnitTemplateList),
        script<"GetChapterLevelClearUnlockProduceLineInfo", &field<&producesUnlockedBy>>(),

        SCRIPT_FN(GetChapterLevelAchievement),
        SCRIPT_FN(GetChapterAchievement),
        script<"GetChapterLevelCompleteCount", &field<&timesCleared>>(),
        SCRIPT_FN(GetChapterLevelAchievementAssess),
        script<"IsChapterLevelTested", &field<&wasTried>>(),
        script<"GetChapterLevelOverNum", &field<&finishedLevelsOf>>(),
        SCRIPT_FN(GetLastChapterLevel),
        SCRIPT_FN(GetLastChapterLevelByCode),
        SCRIPT_FN(GetLevelAttackStateType),

        SCRIPT_FN(GetChapterLevelAward),
        script<"GetChapterLevelAwardRatioByProperty", &awardsByProperty<&Level::awardTables>>(),
        script<"GetChapterLevelDemand", &demandsOf<&Level::demandGroups>>(),
        script<"GetChapterLevelCost", &costsOf<&Level::consumeGroups>>(),
        SCRIPT_FN(GetChapterFormationExpense),
        SCRIPT_FN(GetChapterExpenseForCapsule),
        SCRIPT_FN(GetChapterLevelValidOperateOnFormationPos),

        SCRIPT_FN(GetCurLevel),
        SCRIPT_FN(GetCurLevelQuestAssess),
        SCRIPT_FN(GetLastEngageChallengeReplayCode),
    },
};

// Setting the level and attacking are kept apart from the queries because they are registered for
// cardEditors and not for cardReaders. A new function that starts or changes something belongs
// here.
const ScriptTable chapterCommands{
    cardEditors,
    {
        SCRIPT_FN(SetCurChapterLevel),
        SCRIPT_FN(AttackCurChapterLevel),
        SCRIPT_FN(AttackChapterLevelWithDecsion),
    },
};

const ScriptTable questFunctions{
    everySpace,
    {
        SCRIPT_FN(GetQuestAchievementAssess),
        SCRIPT_FN(fighttest),
        SCRIPT_FN(GetCompetitionAward),
        SCRIPT_FN(GetCompetitionExp),
    },
};

// CheckAchievemtProduceFetched is bound to isReached: it tells whether the reach demands are met
// at the moment of the call.
const ScriptTable achievementListFunctions{
    spaces(0, 6, 10),
    {
        SCRIPT_FN(ListAchievemtProduceRules),
        script<"GetAchievemtProduceName", &text<&Achievement::nameId>>(),
        script<"GetAchievemtProduceDesc", &text<&Achievement::descriptionId>>(),
        script<"GetAchievemtProduceIcon", &field<&Achievement::icon>>(),
        script<"GetAchievemtProgressScaleType", &field<&Achievement::progressScaleType>>(),
        script<"CheckAchievemtProduceFetched", &field<&isReached>>(),
        script<"GetQuestIdFromAchievement", &field<&questToReach>>(),
    },
};

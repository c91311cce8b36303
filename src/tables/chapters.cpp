/*
 * Instantiates the codecs of the chapter and achievement tables and builds two reverse maps, from
 * quest to level and from achievement to capsule. The index() methods must run before the lookups
 * find anything.
 */
#include "tables/chapters.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::ChapterInfo>;
template struct Kelm::TableCodec<Config::ChapterLevelInfo>;
template struct Kelm::TableCodec<Config::AchievementListInfo>;
template struct Kelm::TableCodec<Config::QuestAchievementInfo>;
template struct Kelm::TableCodec<Config::CardAchievementInfo>;
template struct Kelm::TableCodec<Config::FundAchievementInfo>;

void ChapterLevelInfoReader::index() {
    // If two levels are cleared by the same quest, the later record overwrites the earlier.
    for (const Record& level : *this)
        levelOfQuest[level->clearAchievement.quest] = level->levelId;
}

std::optional<u32> ChapterLevelInfoReader::getLevelFromQuest(u32 quest) const {
    const auto found = levelOfQuest.find(quest);
    return found == levelOfQuest.end() ? std::nullopt : std::optional(found->second);
}

void CardAchievementInfoReader::index() {
    for (const Record& card : *this)
        capsuleOf[card->achievement] = card->capsuleId;
}

u32 CardAchievementInfoReader::getFromAchievement(const Config::QuestAchievementKey& key) const {
    return Kelm::valueOf(capsuleOf, key);
}

u32 CardAchievementInfoReader::getFromAchievement(u32 quest) const {
    // Finds the quest's first achievement: with keys (7, 2) and (7, 5), quest 7 lands on (7, 2).
    // For quest 6 it lands there too, so the quest is compared before the capsule is returned.
    const auto first = capsuleOf.lower_bound({quest, 0});
    return first != capsuleOf.end() && first->first.quest == quest ? first->second : 0;
}

#include "tables/chapters.h"

#include "tables/data_reader_codec.h"

template class Kelm::DataReader<Config::ChapterInfo>;
template class Kelm::DataReader<Config::ChapterLevelInfo>;
template class Kelm::DataReader<Config::AchievementListInfo>;
template class Kelm::DataReader<Config::QuestAchievementInfo>;
template class Kelm::DataReader<Config::CardAchievementInfo>;
template class Kelm::DataReader<Config::FundAchievementInfo>;

void ChapterLevelInfoReader::index() {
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
    const auto first = capsuleOf.lower_bound({quest, 0});
    return first != capsuleOf.end() && first->first.quest == quest ? first->second : 0;
}

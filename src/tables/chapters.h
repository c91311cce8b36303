// The campaign: chapters and their levels, and the achievements that count progress.
#pragma once

#include "tables/economy.h"
#include "tables/reading/data_reader.h"

#include <optional>

namespace Config {

// A counter that the server keeps for the player.
struct QuestAchievementKey {
    u32 quest{};
    u32 index{};
    auto operator<=>(const QuestAchievementKey&) const = default;
};

struct ChapterInfo {
    static constexpr std::string_view file = "ChapterInfo.dat";
    u32 chapterId{};
    u32 nameId{};
    u32 titleId{};
    Text<65> modeCode; // shared by the chapters of one campaign mode
    std::string background;
    std::vector<u32> levels; // in playing order
};

struct QuestAssessAward {
    u32 carried1{};
    u32 carried2{};
    std::vector<u32> awardTables;
};

struct DramaScriptPair {
    u32 dramaId{};
    Text<25> playCode; // when the scene plays
};

struct ChapterLevelInfo {
    static constexpr std::string_view file = "ChapterLevelInfo.dat";
    u32 levelId{};
    u32 subNameId{};
    u16 fieldType{};
    u32 engageRule{};
    u32 deployTemplate{};
    std::vector<u32> demandGroups;  // to enter
    std::vector<u32> consumeGroups; // to enter
    std::vector<u32> awardTables;   // for clearing
    std::vector<u32> formationExpenses;
    std::vector<QuestAssessAward> assessAwards;
    u32 carried1{};
    QuestAchievementKey clearAchievement; // how often the level was cleared
    QuestAchievementKey questAchievement; // (quest, 1) above 0: the level is finished
    QuestAchievementKey carried2;
    QuestAchievementKey attemptAchievement; // whether the level was tried
    std::vector<FundResourcesInfo> resources;
    std::vector<DramaScriptPair> dramas;
    u32 carried3{};
};

struct AchievementListInfo {
    static constexpr std::string_view file = "AchievementListInfo.dat";
    u32 achievementId{};
    u32 nameId{};
    u32 descriptionId{};
    Text<65> categoryCode; // the list that it belongs to
    i32 sortGroup{};
    std::vector<u32> openDemandGroups;  // make the entry visible before it is reached
    std::vector<u32> reachDemandGroups; // once met, the entry is reached
    std::string icon;
    u32 progressScaleType{};
};

struct QuestAchievementInfo {
    static constexpr std::string_view file = "QuestAchievementInfo.dat";
    u32 questId{};
    std::vector<u32> tags;
};

struct CardAchievementInfo {
    static constexpr std::string_view file = "CardAchievementInfo.dat";
    u32 capsuleId{};
    QuestAchievementKey achievement; // how often the card was obtained
    u32 descriptionId{};
    std::vector<u32> arrangedStyles;
};

struct FundAchievementInfo {
    static constexpr std::string_view file = "FundAchievementInfo.dat";
    u16 fundId{};
    u32 descriptionId{};
    std::vector<u32> arrangedStyles;
};

}

struct ChapterInfoReader : Kelm::DataReaderEx<Config::ChapterInfo, ChapterInfoReader> {};

struct ChapterLevelInfoReader : Kelm::DataReaderEx<Config::ChapterLevelInfo, ChapterLevelInfoReader> {
    std::optional<u32> getLevelFromQuest(u32 quest) const; // the level whose clearing the quest counts

    void index();

private:
    std::map<u32, u32> levelOfQuest;
};

struct AchievementListInfoReader : Kelm::DataReaderEx<Config::AchievementListInfo, AchievementListInfoReader> {};
struct QuestAchievementInfoReader : Kelm::DataReaderEx<Config::QuestAchievementInfo, QuestAchievementInfoReader> {};

struct CardAchievementInfoReader : Kelm::DataReaderEx<Config::CardAchievementInfo, CardAchievementInfoReader> {
    // The capsule, or 0.
    u32 getFromAchievement(const Config::QuestAchievementKey& key) const;
    u32 getFromAchievement(u32 quest) const; // of the quest's lowest index

    void index();

private:
    std::map<Config::QuestAchievementKey, u32> capsuleOf;
};

struct FundAchievementInfoReader : Kelm::DataReaderEx<Config::FundAchievementInfo, FundAchievementInfoReader> {};

/*
 * Checks how chapter levels are found by quest and cards by achievement when several records
 * match.
 */
#include "tables/chapters.h"

#include "tables/fixture.h"

TEST(ChapterLevelInfo, isFoundByTheQuestThatCountsItsClearing) {
    auto& levels = load<ChapterLevelInfoReader>({{.levelId = 2, .clearAchievement = {7, 1}},
                                                 {.levelId = 1, .clearAchievement = {7, 1}},
                                                 {.levelId = 3, .questAchievement = {8, 1}}});
    // Only clearAchievement counts; quest 8 stands in a questAchievement and finds nothing.
    EXPECT_EQ(levels.getLevelFromQuest(7), 2u); // the larger one
    EXPECT_EQ(levels.getLevelFromQuest(8), std::nullopt);
}

TEST(CardAchievementInfo, isFoundByAchievement) {
    auto& cards = load<CardAchievementInfoReader>({{.capsuleId = 4, .achievement = {7, 5}},
                                                   {.capsuleId = 6, .achievement = {7, 5}},
                                                   {.capsuleId = 9, .achievement = {7, 8}},
                                                   {.capsuleId = 1, .achievement = {8, 0}}});
    EXPECT_EQ(cards.getFromAchievement({7, 5}), 6u); // the larger one
    EXPECT_EQ(cards.getFromAchievement({7, 0}), 0u);
    // Index 5 goes before 8, so the answer is 6 and not 9.
    EXPECT_EQ(cards.getFromAchievement(7), 6u); // of the lowest index
    EXPECT_EQ(cards.getFromAchievement(6), 0u);
    // 9 is a capsule here, not an achievement, and 0 means none.
    EXPECT_EQ(cards.getFromAchievement(9), 0u);
}

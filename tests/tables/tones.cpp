#include "tables/tones.h"

#include "tables/fixture.h"

TEST(Tones, areBoughtWithFunds) {
    auto& rules = load<CapsuleToneConvertInfoReader>({{.convertRuleId = 9, .sourceFunds = {5}, .toneType = 1},
                                                      {.convertRuleId = 8, .sourceFunds = {5, 6}, .toneType = 1},
                                                      {.convertRuleId = 7, .sourceFunds = {5}, .toneType = 2},
                                                      {.convertRuleId = 6, .toneType = 1}});
    EXPECT_EQ(rules.getToneConvertItemFromFund(5, 1)->convertRuleId, 8u);
    EXPECT_FALSE(rules.getToneConvertItemFromFund(6, 1)); // only the first fund counts
    EXPECT_FALSE(rules.getToneConvertItemFromFund(0, 1));
}

TEST(Tones, absorbGroupsAreForCategories) {
    const Config::CapsuleAbsorbRuleItem item{
        .groups = {{.categories = {1, 2}, .expUnit = 10}, {.categories = {3}}, {.categories = {2}, .expUnit = 30}}};
    const auto groups = CapsuleAbsorbRuleReader::matchRuleGroups(item, 2);
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0]->expUnit, 10);
    EXPECT_EQ(groups[1]->expUnit, 30);
    EXPECT_TRUE(CapsuleAbsorbRuleReader::matchRuleGroups(item, 4).empty());
}

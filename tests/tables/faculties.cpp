/*
 * Loads a few faculty records through the shared readers and compares what their lookups return.
 * numbersOf reduces effect pointers to their intensityParam, so one comparison covers content,
 * order and repeats.
 */
#include "tables/faculties.h"

#include "tables/fixture.h"

namespace {

Config::FacultyExtendEffect effect(i32 number) { return {.intensityParam = number}; }

std::vector<i32> numbersOf(const FacultyExtendLinkInfoReader::Effects& effects) {
    std::vector<i32> numbers;
    for (const auto* effect : effects)
        numbers.push_back(effect->intensityParam);
    return numbers;
}

}

TEST(Faculties, joinTheEffectsOfLinks) {
    auto& links = load<FacultyExtendLinkInfoReader>({{1, {effect(10), effect(11)}}, {2, {effect(20)}}});
    // The given effects 1 and 2 come first, then the links in call order: 2 adds 20, the unknown 9
    // adds nothing, 1 adds 10 and 11, and the repeated 2 adds 20 again.
    EXPECT_EQ(numbersOf(links.storeExtendList({effect(1), effect(2)}, {2, 9, 1, 2})),
              (std::vector<i32>{1, 2, 20, 10, 11, 20}));
    EXPECT_EQ(numbersOf(links.storeExtendList({1, 9})), (std::vector<i32>{10, 11}));
}

TEST(Faculties, findTrendsOfAGroup) {
    // Both entries have trend 5; the first one, with link 7, is the one found.
    auto& groups = load<FacultyTrendGroupReader>({{1, {{.trend = 5, .extendLinkIds = {7}}, {.trend = 5}}, 5}});
    ASSERT_TRUE(groups.findTrendItem(1, 5));
    EXPECT_EQ(groups.findTrendItem(1, 5)->extendLinkIds, std::vector<u32>{7});
    EXPECT_FALSE(groups.findTrendItem(1, 0));
    EXPECT_FALSE(groups.findTrendItem(2, 5));
}

TEST(Faculties, listParameterRules) {
    auto& rules = load<FacultyAttributeParamRuleInfoReader>({{1, {.ruleValue = 10}}, {2, {.ruleValue = 20}}});
    const auto contents = rules.storeContentList({2, 3, 1});
    ASSERT_EQ(contents.size(), 2u);
    EXPECT_EQ(contents[0]->ruleValue, 20u);
    EXPECT_EQ(contents[1]->ruleValue, 10u);
}

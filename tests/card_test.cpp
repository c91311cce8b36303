/*
 * Builds a small world of cards from tables written in code, enters the game with it, and lets
 * tests play the server and question the scripts. The records refer to one another by number: a
 * card type to growth rules, a phase to attribute rules, traits and links, a rule to its
 * functions. The constructor fills the tables before it enters the game; after that give and
 * giveFund send encoded lists as notifications, and expect compares the answers of script
 * expressions as text.
 */
#include "card_test.h"

#include "framework/bytes/codec.h"
#include "model/guide/hint_set.h"
#include "tables/texts.h"

using namespace Config;

namespace {

FacultyAttributeConfig attributeRules(std::vector<u32> templates, std::vector<u32> paramRules = {},
                                      std::vector<u8> presets = {}) {
    FacultyAttributeConfig config;
    config.attributeRuleIds = templates;
    config.presetCategories = presets;
    config.paramRuleIds = paramRules;
    return config;
}

// Its level gives attribute 2 and the traits 30 and 31. Its skill gives the skills 501 and 502, and attribute 2 by
// a linked effect. Its faculty 6 does something only with the trend 3.
CapsulePhaseInfo knight(u8 phase) {
    // Phase 1 gets appearance 101, which the constructor describes; phase 2 gets 102, for which it
    // loads no record.
    CapsulePhaseInfo info{.id = {10, phase}, .appearanceId = u16(100 + phase), .absorbRank = 2};
    info.presetCategories = std::vector<CapsulePresetCategory>{{3, {2}}, {3, {1}}};
    CapsuleFacultyCategory level{1, {{{}, 30}, {{}, 20}}, {.maxLevel = 1, .extraMaxLevelTraitIds = {31}}};
    level.limit.extendEffects =
        std::vector<FacultyExtendEffect>{{.adjustEffect = {{attributeRules({1}, {1, 2})}}, .basicEffect = {{1}}}};
    CapsuleFacultyCategory skill{5, {}, {.maxLevel = 9}};
    skill.limit.extendEffects = std::vector<FacultyExtendEffect>{{.adjustEffect = {{}, {501}}}};
    // Leads to link 1 of the constructor, which holds the presets 3 and 4 and the skill 502. The
    // skill 501 comes directly, from the effect above.
    skill.limit.extendLinkIds = std::vector<u32>{1};
    info.facultyCategories = {level, skill, {6, {}, {.trendGroupId = 1, .effectingPropertyIds = {20}, .maxLevel = 9}}};
    return info;
}

CapsulePhaseInfo plain(u32 type) {
    return {
        .id = {type, 1}, .appearanceId = u16(type * 10 + 1), .absorbRank = 1, .facultyCategories = {{1, {{{}, 250}}}}};
}

}

CardTest::CardTest() {
    const std::vector<CapsuleFacultyGrowth> growths{{1, 1}, {5, 2}, {6, 2, {20}}};
    load<CapsuleTypeInfoReader>({{10, 7, 1, {1}, 0, {}, {}, growths},
                                 {11, 8, 1, {1}, 0, {}, {}, growths},
                                 {12, 8, 2, {}, 0, {}, {}, growths},
                                 {13, 8, 1, {}, 0, {}, {}, growths}});
    load<FacultyGrowthRuleInfoReader>({{1, {{0}, {0}, {100}, {200}, {400}}}, {2, {{0}, {0}, {10}, {20}}}});
    load<CapsulePhaseInfoReader>({knight(1), knight(2), plain(11), plain(12), plain(13)});
    load<FacultyExtendLinkInfoReader>({{1, {{.adjustEffect = {{attributeRules({}, {}, {3, 4})}, {502}}}}}});
    // The knight's faculty 6 comes here by its trendGroupId 1.
    load<FacultyTrendGroupReader>({{1, {{3, {{{20}, {31}, 0, {{attributeRules({2})}, {503}}, {{1}}}}}}, 3}});
    load<RolePropertyInfoReader>({{20, 1}, {21, 4}, {22, 3}, {29, 1'000'000}});
    load<FundTypeInfoReader>({{1, 0, 29}, {2, 0, 29}, {.fundId = 3, .boundProperty = 29, .evolutionCapsule = 11}});

    // Template 1 gives 4.5 a level and 2 more, template 2 gives 3 a level. Rule 1 adds 1 and its input, rule 2 doubles.
    run(formulas, "function __attribute_functions_execute(id, value, parameters) "
                  "return ({value * parameters[1], value + parameters[1]})[id] end");
    // In the formulas function 1 multiplies and function 2 adds. With a value of 20 and an input
    // of 5, rule 1 gives 20 + 5 + 1 = 26 and rule 2 gives 40. Lua computes both results before it
    // picks one, so parameters[1] must be there for either function.
    load<AttributeGrowthRuleInfoReader>(
        {{{0, 1}, {{8, times(1000)}, {9, times(3)}}}, {{1, 1}, {{2, {2, {{1, {40}, 1}}}}}}, {{1, 2}, {{2, times(2)}}}});
    // Factors are in ten-thousandths. Template 1 takes 3 a level from attribute 9, times 1.5, plus
    // 2: at level 4 that is 20.
    load<AttributeGrowthTemplateInfoReader>(
        {{1, {{2, {{{{0, 1}, 9}}, 15000, 2}}}}, {2, {{2, {{{{0, 1}, 9}}, 10000, 0}}}}});
    load<FacultyAttributeParamRuleInfoReader>({{1, {1, 1, {{40, {21}, {31}}}}}, {2, {1, 2}}});

    // Trait 30 is 8 and the level; trait 31 is half the level and 1.
    load<FeatureCalculateInfoReader>({{{0, 1}, times(1)}});
    load<UnitTraitTypeInfoReader>({{30, {}, {22}, 5}});
    // Ten-thousandths again: at level 4 trait 31 is 4 * 0.5 + 1 = 3.
    load<UnitTraitGrowthRuleInfoReader>({{1, {{31, {{{0, 1}}, 5000, 1}}, {30, {{{0, 1}}, 10000, 0}}}}});

    load<StringTableInfoReader>({{1, {"Knight"}},
                                 {2, {"Paladin"}},
                                 {3, {"Slash"}},
                                 {4, {"Rare"}},
                                 {5, {"hits #$1"}},
                                 {6, {"at most #$1"}},
                                 {7, {"at most #$1 such"}},
                                 {8, {"too heavy"}},
                                 {9, {"too poor"}}});
    // The last number is that of a text above, so Error_008 reads "at most #$1 such".
    load<ClientHintInfoReader>({{1, "Error_001", 6}, {2, "Error_008", 7}, {3, "Error_005", 8}, {4, "Error_006", 9}});
    load<UnitAppearanceInfoReader>({{101, 4, 5, {}, 6, {1001, 1}, {{{{501, 1, 9}}, {1002, 2}}}}});
    // Comes last, so that whatever the game reads on entering is in the tables.
    enterGame();
}

void CardTest::give(const Card& card) {
    // The id follows from the type alone: a second card of type 10 has the id 266 again and speaks
    // of the same card.
    say(ZC_CAPSULEUPDATED_NTF, Kelm::encode(std::vector{Proto::CapsuleCarryStatus{card.type + 0x100, card}}));
}

void CardTest::giveFund(u16 fund, int amount) {
    say(ZC_PLAYERFUND_NTF, Kelm::encode(std::vector{Proto::FundPair{fund, amount}}));
}

void CardTest::expect(const std::vector<Answer>& answers) {
    // A wrong answer doesn't end the loop, and the expression in the message tells which one it
    // was.
    for (const Answer& answer : answers)
        EXPECT_EQ(value(invoke, answer.expression), answer.value) << answer.expression;
}

std::string CardTest::hint() { return Hint_Set::getInstance().getHintText(); }

// The names stand in alphabetical order, unlike the arguments, because the result is compared as
// text. entry(5, 3, 100) ends in "key1=3,key2=0,toplimit=0,type=5,value=100}".
std::string entry(int type, int key1, int value, int key2, int toplimit, int serverId) {
    using std::to_string;
    return "{contextid={high=0,low=" + to_string(serverId) + "},key1=" + to_string(key1) + ",key2=" + to_string(key2) +
           ",toplimit=" + to_string(toplimit) + ",type=" + to_string(type) + ",value=" + to_string(value) + "}";
}

#include "model/cards/effects.h"

#include "card_test.h"
#include "framework/bytes/protocol_version.h"
#include "model/economy/items.h"
#include "tables/skills.h"

namespace {

class CardEffects : public CardTest {
protected:
    CardEffects() { give(knight); }
    const Card knight{10, 1, {{1, 0, 3}}};
};

// At level 3 the knight has 2 of trait 31. Its level gives (15 + 1 + 4 + 2) * 2, its skill 3, and the default trend of
// faculty 6 works at level 1 + 1 + 1 + 2 and gives 15.
TEST_F(CardEffects, AddUpToAttributesOfOwnedForeignAndImaginedCards) {
    expect({
        {"GetCardAttribute(10, 2)", "62"},
        {"GetCardAttribute(10, 3)", "0"},
        {"GetCardAttribute(10, -254)", "0"},
        {"GetCardAttribute(11, 2)", "-1"},
        {"GetCardExpectAttribute(10, 2, 1, 4)", "77"},
        {"GetCardExpectAttribute(10, 2, 6, 1)", "62"}, // as it is
        {"GetCardExpectAttribute(10, 2, 6, 2)", "75"}, // now the faculty has traits too
        {"GetCardExpectAttribute(11, 2, 1, 4)", "-1"},
        {"GetCardGenerateAttribute(10, 2, 3, 2)", "47"}, // no trend
        {"GetCardGenerateAttribute(10, 3, 3, 2)", "0"},
        {"GetCardFacultyAttribute(10, 1, 1, 3, 0, 258, false)", "32"},
        {"GetCardFacultyAttribute(10, 1, 1, 3, 0, 2, true)", "40"},
        {"GetCardFacultyAttribute(10, 1, 6, 0, 3, 2, false)", "0"},
        {"GetCardFacultyAttribute(10, 1, 6, 0, 3, 2, true)", "6"}, // a property lifts it from level 0
        {"GetCardGenerateFacultyAttribute(10, 1, {1, 6, 5}, {3}, {0, 3}, 2, true, {31, 30}, {10})", "117"},
        {"GetCardGenerateFacultyAttribute(10, 1, {1, 6, 5}, {3}, {0, 3}, 2, false, {31}, {10})", "38"},
    });
    const Card foreign = Proto::CapsuleQueryDesc{10, 1, {{1, 0, 3}}}.card();
    EXPECT_EQ(getCardQueryStatusLvAttribute(foreign, 2, Traits::with), 47);
    EXPECT_EQ(getCardQueryStatusLvAttribute(foreign, 2, Traits::without), 35);
}

TEST_F(CardEffects, StayWithinAnIntWhateverTheFormulasAnswer) {
    for (const auto& [formula, attribute] :
         std::initializer_list<std::pair<const char*, const char*>>{{"return 1e300", "2147483647"},
                                                                    {"return -1e300", "-2147483648"},
                                                                    {"return 0/0", "0"},
                                                                    {"error('no')", "0"}}) {
        run(formulas, std::string("function __attribute_functions_execute() ") + formula + " end");
        EXPECT_EQ(value(cards, "GetCardAttribute(10, 2)"), attribute) << formula;
    }
}

TEST_F(CardEffects, ChangeWithTheLevelOfACraft) {
    load<CraftInfoReader>({{.craftId = 1, .levels = {{}, {0, {{21, 10}, {21, 5}}}}}});
    expect({
        {"GetCraftEffectAttributeOnFaculty(1, 1, 10, 1, 1, 3, 0, 2)", "30"},
        {"GetCraftEffectAttributeOnFaculty(1, 99, 10, 1, 1, 3, 0, 2)", "30"},
        {"GetCraftEffectAttributeOnFaculty(1, -1, 10, 1, 1, 3, 0, 2)", "0"},
        {"GetCraftEffectAttributeOnFaculty(1, 1, 10, 1, 5, 3, 0, 2)", "0"},
        {"GetCraftEffectAttribute(1, 1, 10, 1, 2)", "30"},
        {"GetCraftEffectAttribute(2, 1, 10, 1, 2)", "0"},
    });

    Config::CapsulePhaseInfo twice = *CapsulePhaseInfoReader::getInstance().findItem(10, 1);
    twice.facultyCategories.push_back(twice.facultyCategories[0]);
    putRecord<CapsulePhaseInfoReader>(twice);
    expect({{"GetCraftEffectAttributeOnFaculty(1, 1, 10, 1, 1, 3, 0, 2)", "60"},
            {"GetCraftEffectAttribute(1, 1, 10, 1, 2)", "120"}}); // that, for each of the two
}

TEST_F(CardEffects, HaveTraitsThatRaiseLimits) {
    expect({
        {"GetCardFacultyEffectTraits(10, 1, 1, 3, 0)", "{30,31}"},
        {"GetCardFacultyEffectTraits(10, 1, 6, 3, 0)", "{}"},
        {"GetCardFacultyTraitValue(10, 1, 6, 4, 3, 30)", "12"},
        {"GetCardFacultyTraitValue(10, 1, 6, 4, 0, 30)", "8"},
        {"GetCardMaxLevel(10)", "3"},
        {"CardFacultySkillMaxLv(10, 1)", "3"},
        {"GetCardGenerateFacultyMaxLevel(10, 1, 1)", "1"},
        {"GetCardGenerateSkillMaxLevel(10, 1)", "3"},           // the end of the curve
        {"CardCardGenerationFacultySkillMaxLv(10, 1, 6)", "1"}, // a role property
        {"GetCardFacultyMaxLevel(11, 1)", "0"},
        {"GetCardFacultyMaxLevel(11, 5)", "-1"},
        {"CardFacultySkillMaxLv(11, 1)", "-1"},
    });
    EXPECT_EQ(getTraitValueFromFacultyList(storeTraitPairWithoutDefault(knight), 30), 8 + 3);
    EXPECT_EQ(getTraitValueFromFacultyList(storeTraitPairCareDefault(knight), 30), 8 + 3 + 1);
}

TEST_F(CardEffects, HaveTraitsThatCanBeMeasured) {
    load<MeasureGroupInfoReader>({{1, "", {{15, Config::item::MeasureContextTrait{30}}}}});
    const Measured trait = caculateMeasureVec({1}, Unit_Set::getInstance().getCapsuleCarryStatusByType(10));
    EXPECT_EQ(trait.code, 0);
    EXPECT_EQ(trait.value, 8 + 3 + 1) << "the default trend counts";
}

TEST_F(CardEffects, GiveSkillsInTheirOrderAndOnlyThoseOfTrendsAtARaisedLevel) {
    const auto skillsOf = [](Traits traits) {
        std::string text;
        for (const auto& skill : storeFacultyPairWithoutDefault({10, 1, {{6, 3, 2}, {5, 0, 3}}}, traits))
            text += std::to_string(skill.skillTemplateId) + "@" + std::to_string(skill.level) + " ";
        return text;
    };
    EXPECT_EQ(skillsOf(Traits::without), "503@2 501@3 502@3 ");
    EXPECT_EQ(skillsOf(Traits::with), "503@5 501@3 502@3 ");

    load<SkillGrowthTemplateInfoReader>({{501, 0, {{{{70}, {99}}}}}, {502, 0, {{}, {{{71}}}}}});
    load<SkillInfoReader>({{.skillId = 70, .skillTags = {3, 1}}, {.skillId = 71, .skillTags = {2, 3}}});
    EXPECT_EQ(getCardFacultySkillTags({10, 1}, {5, 0, 1}), (std::set<u32>{1, 2, 3}));
}

TEST_F(CardEffects, ComeFromTheLimitItselfInTheOlderLayout) {
    Kelm::ProtocolVersion::create().addAssembleCode("OLDFACULTYEFFECT");
    Config::FacultyAttributeConfig rules;
    rules.attributeRuleId.push_back(1);
    Config::CapsuleFacultyCategory level{1};
    level.limit.adjustEffect = Config::FacultyAdjustEffectConfig{{rules}, {501}};
    level.limit.basicEffect = Config::FacultyBasicEffectConfig{{1}};
    load<CapsulePhaseInfoReader>({{.id = {10, 1}, .facultyCategories = {level}}});
    expect({{"GetCardAttribute(10, 2)", "15"},
            {"GetCardGenerateTalentIDList(10, 1, 1, 0)", "{501}"},
            {"GetCardFacultyTraitValue(10, 1, 1, 3, 0, 30)", "11"}});
}

}

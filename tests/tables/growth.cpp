/*
 * Checks how skills choose a unit's appearance, which traits a property affects, and which skills
 * a growth template carries. The appearance test passes its record straight to a static method,
 * while the others load a table first.
 */
#include "tables/growth.h"

#include "tables/fixture.h"

TEST(Growth, appearancesFollowTheSkills) {
    // Each rule reads as skill, lowest level, highest level. The entries of details are tried in
    // order and all rules of one must hold; with none fitting, the plain detail with model 1 is
    // used. Skill 5 at level 2 fits both entries and gets model 2, the first.
    const Config::UnitAppearanceInfo appearance{
        .detail = {1, 10},
        .details = {{.rules = {{5, 2, 4}, {6, 0, 1}}, .detail = {2, 20}}, {.rules = {{5, 2, 9}}, .detail = {3, 30}}}};
    const struct {
        const char* reason;
        std::vector<Proto::SkillFacultyPair> skills;
        u32 model;
    } cases[] = {
        {"no rule holds", {}, 1},
        {"a missing skill has level 0", {{5, 2}}, 2},
        {"both bounds are included", {{5, 4}, {6, 1}}, 2},
        {"one of two rules fails", {{5, 4}, {6, 2}}, 3},
        {"the last level of a skill counts", {{5, 3}, {5, 1}}, 1},
    };
    for (const auto& c : cases) {
        const auto detail = UnitAppearanceInfoReader::matchUnitAppearanceDetail(appearance, c.skills);
        EXPECT_EQ(detail.modelId, c.model) << c.reason;
        // The text ids are ten times the model ids, so this proves that both values come from the
        // same detail.
        EXPECT_EQ(detail.nameTextId, 10 * c.model) << c.reason;
    }
}

TEST(Growth, propertiesAffectTraits) {
    auto& traits = load<UnitTraitTypeInfoReader>(
        {{.traitId = 2, .effectingPropertyIds = {7, 7}}, {.traitId = 1, .effectingPropertyIds = {8, 7}}});
    // Ascending by trait id, not in load order; trait 2 names property 7 twice and is listed
    // twice.
    EXPECT_EQ(traits.getTraitsEffectedByProperty(7), (std::vector<u32>{1, 2, 2}));
    EXPECT_TRUE(traits.getTraitsEffectedByProperty(9).empty());
}

TEST(Growth, templatesCarrySkills) {
    auto& templates =
        load<SkillGrowthTemplateInfoReader>({{.skillTemplateId = 20, .levels = {{{{100, 1}}}, {{{101, 2}, {102, 3}}}}},
                                             {.skillTemplateId = 10, .levels = {{{{100, 4}}}}},
                                             {.skillTemplateId = 30}});
    EXPECT_EQ(templates.getSkillGrowthTemplateFromSkillId(100), 20u); // the highest of both
    EXPECT_EQ(templates.getSkillGrowthTemplateFromSkillId(103), 0u);

    // Levels count from 0 and are held within the template's range: -3 gives the first level, 99
    // the last.
    EXPECT_EQ(templates.getSkillList(20, -3).at(0).skillId, 100u);
    EXPECT_EQ(templates.getSkillList(20, 99).at(0).skillId, 101u);
    EXPECT_TRUE(templates.getSkillList(30, 0).empty());
    EXPECT_TRUE(templates.getSkillList(40, 0).empty());

    std::vector<Config::CarryingSkillDesc> skills{{1, 1}};
    // Appends to the list instead of replacing it: after the existing 1 come 2 and 3 from level 1
    // of template 20, nothing from the missing 40, and 4 from template 10.
    templates.getSkillList({{20, 1}, {40, 0}, {10, 0}}, skills);
    std::vector<i32> intensities;
    for (const auto& skill : skills)
        intensities.push_back(skill.intensity);
    EXPECT_EQ(intensities, (std::vector<i32>{1, 2, 3, 4}));
}

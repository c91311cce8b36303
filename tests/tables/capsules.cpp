/*
 * Checks the lookups of capsule types and phases, and reads one phase from bytes in both layouts
 * that the reader knows. Records come in through load() or, as raw bytes, through initialFrom(),
 * and the lookups then ask the shared reader of the table. The assemble codes in ProtocolVersion
 * decide which layout is read; they are shared too and must be cleared after use.
 */
#include "tables/capsules.h"

#include "framework/bytes/protocol_version.h"
#include "tables/fixture.h"

using namespace std::string_literals;

TEST(Capsules, areFoundByGrowthTag) {
    auto& types =
        load<CapsuleTypeInfoReader>({{.typeId = 9, .growthTag = 5, .facultyGrowths = {{1, 10}, {2, 20}, {2, 30}}},
                                     {.typeId = 4, .growthTag = 5},
                                     {.typeId = 6, .growthTag = 0xFFFFFFFF}});
    // Types come in the order of typeId, 4 before 9, though loaded the other way round. 6 is a
    // typeId here but no growth tag, so it finds nothing.
    const auto& ofTag = types.findFromGrowthTag(5);
    ASSERT_EQ(ofTag.size(), 2u);
    EXPECT_EQ(ofTag[0]->typeId, 4u);
    EXPECT_EQ(ofTag[1]->typeId, 9u);
    EXPECT_TRUE(types.findFromGrowthTag(6).empty());

    // Two entries have faculty 2; the first one, with rule 20, counts.
    EXPECT_EQ(CapsuleTypeInfoReader::findFacultyGrowthConfig(ofTag[1]->facultyGrowths, 2)->growthRuleId, 20u);
    EXPECT_FALSE(CapsuleTypeInfoReader::findFacultyGrowthConfig(ofTag[1]->facultyGrowths, 3));
}

// The key is capsule and phase, ordered as numbers, so phase 2 comes before 10. Where there is no
// record, findItem() gives null but getAppearance() gives 65535.
TEST(Capsules, havePhases) {
    auto& phases =
        load<CapsulePhaseInfoReader>({{.id = {5, 10}, .appearanceId = 3}, {.id = {5, 2}, .appearanceId = 4}});
    EXPECT_EQ(phases.findItem(5, 2)->appearanceId, 4);
    EXPECT_EQ(phases.findItem(5, 10)->appearanceId, 3);
    EXPECT_FALSE(phases.findItem(5, 3));
    EXPECT_EQ(phases.getAppearance(5, 10), 3);
    EXPECT_EQ(phases.getAppearance(5, 3), 65535);
    EXPECT_EQ((*phases.begin())->id.phase, 2);
}

// The same phase in both layouts: faculty 6 with trend group 7, whose effect has attribute rule 8 and
// parameter rule 9.
TEST(Capsules, readBothLayoutsOfEffects) {
    // Numbers have their low byte first, and lists have a count byte in front. The s suffix keeps
    // the zero bytes, at which a plain C string would end.
    const std::string head = "\1\0\0\0"s + "\5\0\0\0\1"s + "\2\0"s + "\0"s + "\3\0\0\0"s + "\0"s;
    const std::string tail = "\7\0\0\0"s + "\0\0"s + "\4\0\0\0"s + "\0"s + "\0"s;
    const std::string skills = "\1\x0A\0\0\0"s, traits = "\1\x0B\0\0\0"s;
    const std::string newBytes = head + "\1\x0C\1\x0D\0\0\0"s + "\1\6\0"s +                                  // faculty
                                 "\1\0\0\0\0\0\0"s + "\1\1\x08\0\0\0\1\x0C\1\x09\0\0\0"s + skills + traits + // effects
                                 "\1\x0E\0\0\0"s + tail;
    // Here rule 8 stands bare, without a count or preset categories after it. The effect belongs
    // to the limit of the faculty itself, not to a list of effects, and the link ids are left out.
    const std::string oldBytes = head + "\1\6\0"s + "\1\x08\0\0\0\1\x09\0\0\0"s + skills + traits + tail;

    auto& phases = CapsulePhaseInfoReader::getInstance();
    ASSERT_TRUE(phases.initialFrom(newBytes));
    const auto present = phases.findItem(5, 1);
    EXPECT_EQ(present->presetCategories.at(0).ruleIds, std::vector<u32>{13});
    const auto* faculty = CapsulePhaseInfoReader::findFacultyConfig(present->facultyCategories, 6);
    ASSERT_TRUE(faculty);
    EXPECT_EQ(faculty->limit.trendGroupId, 7u);
    EXPECT_EQ(faculty->limit.maxLevel, 4);
    EXPECT_EQ(faculty->limit.extendLinkIds, std::vector<u32>{14});
    EXPECT_TRUE(faculty->limit.adjustEffect.attributes.empty());
    const auto& effect = faculty->limit.extendEffects.at(0);
    EXPECT_EQ(effect.adjustEffect.attributes.at(0).attributeRuleIds, std::vector<u32>{8});
    EXPECT_EQ(effect.adjustEffect.attributes.at(0).presetCategories, std::vector<u8>{12});
    EXPECT_EQ(effect.adjustEffect.attributes.at(0).paramRuleIds, std::vector<u32>{9});
    EXPECT_EQ(effect.adjustEffect.skillTemplateIds, std::vector<u32>{10});
    EXPECT_EQ(effect.basicEffect.traitRuleIds, std::vector<u32>{11});
    EXPECT_FALSE(CapsulePhaseInfoReader::findFacultyConfig(present->facultyCategories, 7));

    // This code switches the reader to the old layout. The load is checked with EXPECT, as a
    // failed ASSERT would leave before clearAssemblies() and later loads would still expect old
    // bytes.
    Kelm::ProtocolVersion::create().addAssembleCode("OLDFACULTYEFFECT");
    EXPECT_TRUE(phases.initialFrom(oldBytes));
    Kelm::ProtocolVersion::getInstance().clearAssemblies();
    const auto older = phases.findItem(5, 1);
    // Guards the index 0 below.
    ASSERT_TRUE(older && older->facultyCategories.size() == 1);
    const auto& limit = older->facultyCategories[0].limit;
    EXPECT_TRUE(older->presetCategories.empty());
    EXPECT_TRUE(limit.extendEffects.empty());
    EXPECT_EQ(limit.adjustEffect.attributes.at(0).attributeRuleId, std::vector<u32>{8});
    EXPECT_EQ(limit.adjustEffect.attributes.at(0).paramRuleIds, std::vector<u32>{9});
    EXPECT_EQ(limit.adjustEffect.skillTemplateIds, std::vector<u32>{10});
    EXPECT_EQ(limit.basicEffect.traitRuleIds, std::vector<u32>{11});
    EXPECT_EQ(limit.maxLevel, 4);
}

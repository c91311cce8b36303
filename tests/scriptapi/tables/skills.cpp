/*
 * Checks what scripts learn about unit appearances, skills, faculties and tactics. The fixture
 * loads one skill whose description contains a parameter that depends on the level, and a faculty
 * that gives this skill. The tests add their own tables on top, so an answer often passes through
 * several of them: from a tactic to its faculty, on to the skill and into its text.
 */
#include "tables/skills.h"

#include "scriptapi/tables/answers.h"
#include "tables/capsules.h"
#include "tables/formations.h"
#include "tables/groups.h"
#include "tables/growth.h"

using namespace Config;

namespace {

struct SkillAnswers : TableAnswers {
    SkillAnswers() {
        load<BinaryParamConfigInfoReader>({{4, BinaryParamType::Text}});
        load<SkillInfoReader>({{.skillId = 1, .nameTextId = 2, .iconName = "fire", .descId = 1}});
        load<SkillDescReader>({{1, 3, {{4}}}});
        // An entry holds up to its level, and the lowest one that still reaches the level asked
        // for counts: 2 finds "warm" at 5, while 7 finds "hot" at 9. They are stored with the
        // higher level first, so taking the first match in order would be wrong.
        const auto entry = [](u32 level, const std::string& value) {
            return CompetitionBinaryContentLeveled{level, {{0, Blob(value)}}};
        };
        load<SkillServerInfoReader>({{1, {{4, {entry(9, "hot"), entry(5, "warm")}}}}});
        // The first level of the faculty is empty. At level 1 it gives skill 1 the intensity 3,
        // hence "warm"; at level 2 the intensity 8, hence "hot". Levels below or above give an
        // empty text.
        load<SkillGrowthTemplateInfoReader>({{1, 5, {{}, {{{1, 3}}}, {{{1, 8}, {2, 6}}}}}});
    }
};

}

TEST_F(SkillAnswers, ofAppearances) {
    // The detailed look 15 needs 8 among the given ids and 9 not among them. A repeated 8 counts
    // once, so {8, 8} matches, while {8, 9} and {} fall back to model 5 and text 6.
    load<UnitAppearanceInfoReader>({{1, 2, 3, {}, 4, {5, 6}, {{{{8, 1, 1}, {9, 0, 0}}, {15, 16}}}}});
    load<UnitTemplateInfoReader>({{1, 7, 8}});
    expect({{"GetAttackTypeFromUnitAppearance(#)", "2", "0"},
            {"GetRaceFromUnitAppearance(#)", "3", "0"},
            {"GetRareFromUnitAppearance(#)", "4", "0"},
            {"GetModelIdFromUnitAppearance(#)", "5", "0"},
            {"GetNameFromUnitAppearance(#)", "t6", ""},
            {"GetModelIDFromDetailedAppearance(#, {8, 8})", "15", "0"},
            {"GetModelIDFromDetailedAppearance(1, {8, 9})", "5"},
            {"GetNameFromDetailedAppearance(#, {8})", "t16", ""},
            {"GetNameFromDetailedAppearance(1, {})", "t6"},
            {"GetAppearanceIDForUnitTemplate(#)", "7", "-1"},
            {"GetVisibleLevelForUnitTemplate(#)", "8", "-1"}});
}

TEST_F(SkillAnswers, ofSkillsAndTheirTemplates) {
    load<StatusInfoReader>(
        {{.statusId = 1, .nameTextId = 4, .iconName = "ice", .statusType = 200, .statusValueKind = {1}}});
    load<CapsulePhaseInfoReader>({{.id = {1, 2}}});
    expect({{"GetSkillNickname(#)", "t2", ""},
            {"GetSkillIcon(#)", "fire", ""},
            {"GetSkillDescription(#, 7)", "t3hot", ""},
            {"GetSkillServerParam(#, 2, 4)", "warm", ""},
            {"GetStatusName(#)", "t4", ""},
            {"GetStatusNickname(#)", "t4", ""},
            {"GetStatusIcon(#)", "ice", ""},
            {"GetStatusType(#)", "200", "-1"},
            {"GetSkillFacultyName(#)", "t5", ""},
            {"GetFacultyIDName(#, 258, 1)", "t5", ""},
            {"GetFacultyDescription(#, 2, 1, 2)", "t3hot", ""},
            {"GetFacultyDescription(1, 2, 1, 0)", ""},
            {"GetFacultyDescription(1, 2, 1, 3)", ""},
            {"GetFacultySkillServerParam(#, 2, 1, 1, 4)", "warm", ""},
            {"GetFacultySkillServerParam(1, 2, 1, -1, 4)", ""},
            {"GetFacultySkillIntensity(#, 2, 2)", "6", "-1"},
            {"GetFacultySkillIntensity(1, 1, 2)", "-1"},
            {"GetFacultySkillIntensity(1, -1, 1)", "-1"},
            {"GetFacultySkillList(#, 50)", "{1,2}", "{}"}});
}

TEST_F(SkillAnswers, ofTactics) {
    load<RolePropertyInfoReader>({{1, 2}, {2, 3}});
    load<DemandGroupInfoReader>({{1, "", {{1, item::DemandCraft{1, 2, 9}}, {0, item::DemandProperty{1, 1, 9}}}}});
    // Tactic 1 takes its name from faculty 1 and its icon and text from the skill of that faculty.
    // Tactic 2 has no faculties and therefore no name, though it has a level.
    load<FieldTacticsInfoReader>({{1, 0, {1}, {1, 7}, {1, 2}, 9}, {2, 0, {}, {}, {1, 2}, 4}, {3, 0, {}, {}, {1}, -1}});
    // rawlen is used for the length because expect replaces the first # of a call by the id.
    expect({{"GetAllTacticsList()", "{1,2,3}"},
            {"GetTacticsMaxLevel(#)", "9", "-1"},
            {"GetTacticsFaculties(#)", "{1,7}", "{}"},
            {"GetTacticsName(#, 50)", "t5", ""},
            {"GetTacticsName(2, 1)", ""},
            {"GetTacticsIcon(#, 1)", "fire", ""},
            {"GetTacticsIcon(1, -1)", ""},
            {"GetTacticsDesc(#, 1)", "t3warm", ""},
            {"GetTacticsFacultyLevel(#)", "5", "-1"},
            {"GetTacticsFacultyLevel(2)", "4"},
            {"GetTacticsFacultyLevel(3)", "0"},
            {"rawlen(GetTacticsDemand(#, 5, false))", "2", "0"},
            {"rawlen(GetTacticsDemand(1, 5, true))", "1"},
            {"GetTacticsDemand(1, 3, false)[1].type", "3"},
            {"GetTacticsDemandedByCraft(#)", "{1}", "{}"}});
}

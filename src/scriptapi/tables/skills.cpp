// The looks of units, their skills and statuses, and tactics. A skill template lists skills for each of
// its levels; the first one of a level stands for it.
#include "tables/skills.h"
#include "scriptapi/functions.h"

#include "model/battle/parameters.h"
#include "model/economy/property_set.h"
#include "scriptapi/tables/appearances.h"
#include "scriptapi/tables/resource_rows.h"
#include "tables/capsules.h"
#include "tables/formations.h"
#include "tables/growth.h"

using namespace Config;
using Ints = std::vector<int>;

namespace {

// Appearances

int r_GetModelIDFromDetailedAppearance(int id, Ints skillTemplates) {
    return modelWith(id, atLevelOne(skillTemplates));
}

std::string r_GetNameFromDetailedAppearance(int id, Ints skillTemplates) {
    return nameWith(id, atLevelOne(skillTemplates));
}

// Skills

std::string r_GetSkillDescription(int skill, int level) {
    return SkillDescReader::getInstance().getSkillDesc(u32(skill), u32(level));
}

// Scripts pass the level before the parameter, while getCompetitionSkillServerParam takes the
// parameter first. All are plain ints, so the compiler would not notice if the two were swapped.
Blob r_GetSkillServerParam(int skill, int level, int parameter) {
    return getCompetitionSkillServerParam(skill, parameter, level);
}

// Skill templates

std::vector<CarryingSkillDesc> skillsAt(int skillTemplate, int level) { // none outside its levels
    const auto growth = recordOf<SkillGrowthTemplateInfo>(skillTemplate);
    // Levels index the list from 0: with three levels, 0 to 2 find a row, while -1 and 3 give null
    // and so an empty answer. An unknown template ends the same way.
    const auto* row = growth ? itemAt(growth->levels, level) : nullptr;
    // The skills are copied out because row points into the record that growth holds, and growth
    // ends with this call.
    return row ? row->skills : std::vector<CarryingSkillDesc>();
}

// Only the first skill is described, and its intensity serves as the level of the description. The
// level that a script asked for has already done its work in skillsAt.
std::string describe(const std::vector<CarryingSkillDesc>& skills) {
    return skills.empty() ? "" : r_GetSkillDescription(int(skills[0].skillId), skills[0].intensity);
}

bool hasPhase(int type, int phase) {
    return CapsulePhaseInfoReader::getInstance().findItem(u32(type), u8(phase)) != nullptr;
}

constexpr auto templateName = &text<&SkillGrowthTemplateInfo::nameTextId>;

// The phase decides only whether there is an answer. The text itself is the template's name, the
// same for each phase that exists.
std::string r_GetFacultyIDName(int type, int phase, int skillTemplate) {
    return hasPhase(type, phase) ? templateName(skillTemplate) : "";
}

std::string r_GetFacultyDescription(int type, int phase, int skillTemplate, int level) {
    return hasPhase(type, phase) ? describe(skillsAt(skillTemplate, level)) : "";
}

Blob r_GetFacultySkillServerParam(int type, int phase, int skillTemplate, int level, int parameter) {
    const auto skills = skillsAt(skillTemplate, level);
    // An empty list has to be ruled out before skills[0] is read below. Without the phase, or
    // outside the template's levels, the answer is an empty Blob.
    if (skills.empty() || !hasPhase(type, phase))
        return {};
    return r_GetSkillServerParam(int(skills[0].skillId), skills[0].intensity, parameter);
}

// The first entry of that skill counts if the level lists it twice. -1 means that the skill is not
// carried there, which includes an unknown template and a level outside the list.
int r_GetFacultySkillIntensity(int skillTemplate, int level, int skill) {
    for (const CarryingSkillDesc& carried : skillsAt(skillTemplate, level))
        if (carried.skillId == u32(skill))
            return carried.intensity;
    return -1;
}

// This goes by the reader and not by skillsAt, so the two can differ: past the last level it may
// still list skills for which r_GetFacultySkillIntensity answers -1.
Ints r_GetFacultySkillList(int skillTemplate, int level) { // at the nearest level that there is
    return intList(SkillGrowthTemplateInfoReader::getInstance().getSkillList(u32(skillTemplate), level),
                   &CarryingSkillDesc::skillId);
}

// Tactics are shown as their first skill template.

constexpr auto templatesOfTactics = &field<&FieldTacticsInfo::facultyIds>;

// The level goes to the first template only; the others in facultyIds have no say here. Tactics
// that are unknown or have no templates give an empty list, which the icon and the description
// turn into empty text.
std::vector<CarryingSkillDesc> skillsOfTactics(int tactics, int level) {
    const Ints templates = templatesOfTactics(tactics);
    return templates.empty() ? std::vector<CarryingSkillDesc>() : skillsAt(templates[0], level);
}

// The second argument is the level that scripts pass along as they do for the icon and the
// description. The name does not depend on it.
std::string r_GetTacticsName(int tactics, int) {
    const Ints templates = templatesOfTactics(tactics);
    return templates.empty() ? "" : templateName(templates[0]);
}

// Two steps can leave the text empty: no skill at that level, or a skill without a record in the
// SkillInfo table.
std::string r_GetTacticsIcon(int tactics, int level) {
    const auto skills = skillsOfTactics(tactics, level);
    return skills.empty() ? "" : field<&SkillInfo::iconName>(int(skills[0].skillId));
}

std::string r_GetTacticsDesc(int tactics, int level) { return describe(skillsOfTactics(tactics, level)); }

// Scripts reach this through `field` with -1 as the missing value. Since the result is never below
// 0, -1 can only mean that the tactics have no record.
int playersLevel(const FieldTacticsInfo& tactics) {
    const int level = Property_Set::getInstance().getRoleProperty(tactics.levelPropertyIds);
    // The upper limit comes first and the floor last, so that the result stays at 0 or above even
    // if maxLevel were negative. With a maxLevel of 10, a property of 12 gives 10 and one of -3
    // gives 0.
    return std::max(std::min(level, tactics.maxLevel), 0);
}

Ints r_GetTacticsDemandedByCraft(int craft) {
    return intList(FieldTacticsInfoReader::getInstance().findDemandedByCraft(u16(craft)));
}

}

// GetStatusName and GetStatusNickname read the same member, so a change to one should be weighed
// for the other. The status type is -1 for an unknown status, which keeps it apart from type 0.
const ScriptTable skillTableFunctions{
    everySpace,
    {
        script<"GetModelIdFromUnitAppearance", &field<&ownModel>>(),
        script<"GetNameFromUnitAppearance", &text<&ownName>>(),
        script<"GetAttackTypeFromUnitAppearance", &field<&UnitAppearanceInfo::attackType>>(),
        script<"GetRaceFromUnitAppearance", &field<&UnitAppearanceInfo::race>>(),
        script<"GetRareFromUnitAppearance", &field<&UnitAppearanceInfo::rareType>>(),
        SCRIPT_FN(GetModelIDFromDetailedAppearance),
        SCRIPT_FN(GetNameFromDetailedAppearance),

        script<"GetSkillNickname", &text<&SkillInfo::nameTextId>>(),
        script<"GetSkillIcon", &field<&SkillInfo::iconName>>(),
        SCRIPT_FN(GetSkillDescription),
        SCRIPT_FN(GetSkillServerParam),
        script<"GetStatusName", &text<&StatusInfo::nameTextId>>(),
        script<"GetStatusNickname", &text<&StatusInfo::nameTextId>>(),
        script<"GetStatusIcon", &field<&StatusInfo::iconName>>(),
        script<"GetStatusType", &field<&StatusInfo::statusType, -1>>(),

        script<"GetSkillFacultyName", templateName>(),
        SCRIPT_FN(GetFacultyIDName),
        SCRIPT_FN(GetFacultyDescription),
        SCRIPT_FN(GetFacultySkillServerParam),
        SCRIPT_FN(GetFacultySkillIntensity),
        SCRIPT_FN(GetFacultySkillList),

        script<"GetAllTacticsList", &ids<FieldTacticsInfo>>(),
        script<"GetTacticsMaxLevel", &field<&FieldTacticsInfo::maxLevel, -1>>(),
        script<"GetTacticsFaculties", templatesOfTactics>(),
        SCRIPT_FN(GetTacticsName),
        SCRIPT_FN(GetTacticsIcon),
        SCRIPT_FN(GetTacticsDesc),
        script<"GetTacticsFacultyLevel", &field<&playersLevel, -1>>(),
        script<"GetTacticsDemand", &demandsOf<&FieldTacticsInfo::demandGroupIds>>(),
        SCRIPT_FN(GetTacticsDemandedByCraft),
    }};

// Both answer -1 for an unknown template, so a 0 was read from a record.
const ScriptTable unitTemplateFunctions{
    spaces(0, 3, 5, 6, 8, 10),
    {
        script<"GetAppearanceIDForUnitTemplate", &field<&UnitTemplateInfo::appearanceId, -1>>(),
        script<"GetVisibleLevelForUnitTemplate", &field<&UnitTemplateInfo::visibleLevel, -1>>(),
    }};

// Staging a battle: its units, the event at hand, the parameters of models, and the control of the playback.
#include "model/battle/competition_set.h"
#include "model/battle/parameters.h"
#include "scriptapi/custom_events.h"
#include "scriptapi/functions.h"
#include "scriptapi/tables/model_size.h"
#include "scriptapi/tables/rows.h"
#include "tables/models.h"
#include "tables/skills.h"
#include "ui/figures/armature_commands.h"
#include "ui/figures/kx_armature.h"

namespace {

using Unit = ObjectInCompetitionExtended;
using Event = CompetitionEvent;
using Set = Competition_Set;

Set& battle() { return Set::getInstance(); }
const CompetitionFieldSituation& battleField() { return battle().getPlayback().getField(); }
// Asked anew on each call, so the getters below answer for whatever event the playback holds at
// that moment.
const Event& event() { return battle().getPlayback().getEvent(); }

// Units

// One that isn't there has no side, and all else is 0 or empty.
const Unit& unitOf(int handle) {
    // Static, so the reference handed out stays valid after the call; all failed lookups share
    // this one object, which is const for that reason.
    static const Unit nobody{{.side = 2}};
    // The cast keeps the low eight bits of the handle, so scripts have to pass 0 to 255 to reach
    // the unit they mean.
    const Unit* unit = battleField().findUnit(u8(handle));
    return unit ? *unit : nobody;
}

// Empty in two cases that callers can't tell apart: the unit isn't on the field, or it is there
// but has no appearance detail.
std::optional<Config::UnitAppearanceDetail> lookOf(int handle) {
    const Unit* unit = battleField().findUnit(u8(handle));
    return unit ? unit->appearanceDetail() : std::nullopt;
}

// The units are stored as pairs keyed by handle, so the first half of each entry is the number
// that the other functions take.
std::vector<int> r_CompetitionAllHandle() {
    return intList(battleField().getUnits(), [](const auto& entry) { return entry.first; });
}

// Equal numbers aren't enough: the same handle given twice is still false when no such unit is on
// the field.
bool r_CompetitionIsSameHandle(int handle, int other) { return handle == other && battleField().findUnit(u8(handle)); }
int r_getCompetitionMasterUnit(int side) { return battleField().getMaster(side); }
int r_GetCompetitionUnuitGroup(int handle) { return unitOf(handle).object.side; }
// A missing unit is compared as side 2, so the answer is false as long as our own group has
// another number.
bool r_GetCompetitionUnitIsSelf(int handle) { return unitOf(handle).object.side == battle().getSelfGroup(); }
int r_GetCompetitionUnitAppearanceId(int handle) { return int(unitOf(handle).object.appearanceId); }

// 0 stands for a missing unit or look. The size functions below pass it on as a model id without a
// test of their own.
int r_GetCompetitionUnitTemplate(int handle) {
    const auto look = lookOf(handle);
    return look ? int(look->modelId) : 0;
}

std::string r_GetCompetitionRoleNickName(int handle) {
    const auto look = lookOf(handle);
    return look ? textOf(int(look->nameTextId)) : "";
}

std::vector<int> r_GetCompetitionUnitVisibleSkillFaculties(int handle) {
    return intList(unitOf(handle).object.faculties, &Proto::SkillFacultyPair::skillTemplateId);
}

// The first matching pair gives the level. -1 means that the unit doesn't have the faculty, which
// keeps it apart from a level of 0; a missing unit has an empty list and so ends there too.
int r_GetCompetitionUnitVisibleSkillFacultyLevel(int handle, int faculty) {
    for (const Proto::SkillFacultyPair& pair : unitOf(handle).object.faculties)
        if (pair.skillTemplateId == u32(faculty))
            return pair.level;
    return -1;
}

// The record may be null, as for a code that isn't in the table. That reads as 0, the same as an
// attribute whose value is 0.
int valueOf(const Unit& unit, const UnitAttributeInfoReader::Record& attribute) {
    return attribute ? unit.getAttribute(attribute->attributeId) : 0;
}

// Only an attribute whose valueKind holds a CompositeAttribute has components. For another kind
// get_if gives null and the result is 0, not the plain value of the attribute.
int sumOfComponents(const Unit& unit, const UnitAttributeInfoReader::Record& attribute) {
    const auto* composite = attribute ? attribute->valueKind.get_if<Config::CompositeAttribute>() : nullptr;
    return composite ? unit.getAttribute(composite->componentIds) : 0;
}

// POS_X and POS_Y are read from the unit's position and not from its attributes, so they are
// handled before the code is looked up in the table.
int r_GetCompetitionRoleAttribute(int handle, std::string code) {
    const Unit& unit = unitOf(handle);
    if (code == "POS_X")
        return unit.object.position.x;
    if (code == "POS_Y")
        return unit.object.position.y;
    return valueOf(unit, UnitAttributeInfoReader::getInstance().findByCode(code));
}

// 0 and 1 give the values of hp and mp themselves, 2 and 3 the figures of their components, 5 and
// 6 the position. 4 has no case and gives 0, like any other unknown number.
int r_GetCompetitionRoleParam(int handle, int selector) {
    const Unit& unit = unitOf(handle);
    const auto& attributes = UnitAttributeInfoReader::getInstance();
    switch (selector) {
    case 0:
        return valueOf(unit, attributes.hp);
    case 1:
        return valueOf(unit, attributes.mp);
    case 2:
        return sumOfComponents(unit, attributes.hp);
    case 3:
        return sumOfComponents(unit, attributes.mp);
    case 5:
        return unit.object.position.x;
    case 6:
        return unit.object.position.y;
    default:
        return 0;
    }
}

// Figures

auto modelOf(int modelId) { return RoleModelCacheManager::sharedManager().getRoleModelConfig(modelId); }

// Goes from the handle to the model id to the size, so a handle without a unit asks for the height
// of model 0.
int r_GetHandleHeight(int handle) {
    return modelSize<&Config::RoleModelConfig::height, &Config::RoleModelConfig::pngName>(
        r_GetCompetitionUnitTemplate(handle));
}
int r_GetHandleWide(int handle) {
    return modelSize<&Config::RoleModelConfig::wide, &Config::RoleModelConfig::pngName>(
        r_GetCompetitionUnitTemplate(handle));
}

int r_GetRoleModelParam(int modelId, int key) {
    // A model that doesn't exist is recognised by its id of 0. The result is dereferenced before
    // that test, so it has to point to a record even then.
    const auto model = modelOf(modelId);
    const auto found = std::ranges::find(model->customParam, u32(key), &Config::ModelParamInfo::paramId);
    // The conditional binds more loosely than the ||, so either test alone gives 0, and found is
    // dereferenced only when it points to a parameter.
    return model->id == 0 || found == model->customParam.end() ? 0 : found->value;
}

// Creates nothing when the model has id 0. The scale is in hundredths, so 85 becomes 0.85; the
// cast comes before the division so that a whole number keeps its fraction.
void r_CreateCompetitionUnit(std::string name, std::string parent, int modelId) {
    const auto model = modelOf(modelId);
    if (model->id != 0)
        createOffColorArmature(name, parent, model->armatureName, armatureFileOf(model->fold, model->armatureName),
                               model->fold, model->plistName, model->pngName, float(model->scale) / 100);
}

// The event at hand

int r_GetCompetitionTurn() { return battle().getPlayback().getTurn(); }
int r_GetCurEventPromoter() { return event().promoter; }
int r_GetCompetitionCurSkillID() { return event().context.skill; }
int r_GetCurCompetitionEventSkillPromoter() { return event().context.callingObject; }
int r_GetCompetitonSkillTarget() { return event().context.targetUnit; }
int r_GetCompetitionSkillPhase() { return event().skillPhase; }
int r_GetCompetitionSkillHitPhase() { return event().hitPhase; }
int r_GetCurStatus() { return event().context.status; }
int r_GetOperatingStatus() { return event().effectStatus; }
Set::Values r_GetCompetitionEventdata() { return event().arguments; }

int r_GetHitEventType() { return event().hit.eventType; }
int r_GetHitResult() { return event().hit.result; }
int r_GetHitQuality() { return event().hit.quality; }
int r_GetHitExpectValue() { return event().hit.expectedValue; }
bool r_GetHasHitQuality(int bit) { return event().hit.hasQuality(u8(bit)); }

// Both arguments are switches, where anything but 0 counts as yes: (1, 0) gives the x of the place
// moved to, (0, 1) the y of the place moved from.
int r_GetCompetitionMovePos(int to, int y) {
    const Proto::T_POS2D& position = to ? event().movedTo : event().movedFrom;
    return y ? position.y : position.x;
}

// The event carries the attribute as an id; scripts get its code, which the next function compares
// by text.
std::string r_GetCompetitionAttrChangeType() {
    return field<&Config::UnitAttributeInfo::attributeCode>(event().change.type);
}

// The answer is the place in the list, so "HP" gives 0, "PHYDEF" gives 3 and a code that isn't
// listed gives -1. Reordering the codes would change the numbers that scripts receive.
int r_GetCompetitionAttrAddType() {
    static constexpr std::string_view codes[] = {"HP", "MP", "PHYATK", "PHYDEF"};
    const auto found = std::ranges::find(codes, r_GetCompetitionAttrChangeType());
    return found == std::end(codes) ? -1 : int(found - codes);
}

int r_GetCompetitionAttrAddDValue() { return event().change.difference; }
int r_GetCompetitionAttrOperateValue() { return event().change.operateValue; }

// Skills and models

int growthTemplateOf(int skill) {
    return int(SkillGrowthTemplateInfoReader::getInstance().getSkillGrowthTemplateFromSkillId(skill));
}

// The name belongs to the growth template and not to the skill, so the skill of the event is first
// turned into its template id.
std::string r_GetCompetitionCurSkillName() {
    return text<&Config::SkillGrowthTemplateInfo::nameTextId>(growthTemplateOf(event().context.skill));
}

// A list of one id at most: the template id is returned only if it has a record, otherwise the
// list is empty.
std::vector<int> r_GetCompetitionSkillMatchFacultyID(int skill) {
    const int id = growthTemplateOf(skill);
    return recordOf<Config::SkillGrowthTemplateInfo>(id) ? std::vector{id} : std::vector<int>();
}

// An unknown skill has no tags and gives false; otherwise a count above 0 becomes true.
bool r_GetSkillHasCompetitionTag(int skillId, int tag) {
    const auto skill = recordOf<Config::SkillInfo>(skillId);
    return skill && std::ranges::count(skill->competitionTags, u32(tag));
}

bool r_GetCompetitionModelIsHasParam(int paramId) { return getCompetitionModelIsHasParam(event(), paramId); }
Kelm::TinyBinary r_GetCompetitionModelParam(int paramId) { return getCompetitionModelParam(event(), paramId); }

// Notes of the scripts

void r_SetCompetitionCustomRecordPrimary(std::string name, Kelm::TinyBinary value) {
    battle().setActionRecord(name, {std::move(value)});
}

// Gives the first value of the record, however it was stored: after a list of 7, 8 and 9 under
// this name it returns 7. A record that is missing or has no values gives an empty blob.
Kelm::TinyBinary r_GetCompetitionCustomRecordPrimary(std::string name) {
    const Set::Values values = battle().findActionRecord(name);
    return values.empty() ? Kelm::TinyBinary() : values.front();
}

// Test battles

void r_competitionTestAddUnit(int x, int y, int unitTemplate, int side) {
    battle().getTestBattle().addTestUnit(x, y, unitTemplate, side);
}

void r_competitionTestAddMasterSkill(int master, int skill, int level) {
    battle().getTestBattle().addMasterSkill(master, skill, level);
}

// Takes nothing from the script, so the units and master skills have to be added through the two
// functions above beforehand.
void r_CompetitionBeginTest() { battle().getTestBattle().test(); }

}

// For the competition, effects and invoke spaces. Most entries answer from the current state of
// the playback, so a script that needs a value of this event later has to keep it, for instance in
// a custom record.
const ScriptTable battleFunctions{
    spaces(2, 3, 10),
    {
        script<"CompetitionFieldType", on<&Set::getFieldType>>(),
        script<"GetSelfIsWin", on<&Set::getSelfIsWin>>(),

        SCRIPT_FN(CompetitionAllHandle),
        SCRIPT_FN(CompetitionIsSameHandle),
        SCRIPT_FN(getCompetitionMasterUnit),
        SCRIPT_FN(GetCompetitionUnuitGroup),
        SCRIPT_FN(GetCompetitionUnitIsSelf),
        SCRIPT_FN(GetCompetitionUnitAppearanceId),
        SCRIPT_FN(GetCompetitionUnitTemplate),
        SCRIPT_FN(GetCompetitionRoleNickName),
        SCRIPT_FN(GetCompetitionUnitVisibleSkillFaculties),
        SCRIPT_FN(GetCompetitionUnitVisibleSkillFacultyLevel),
        SCRIPT_FN(GetCompetitionRoleAttribute),
        SCRIPT_FN(GetCompetitionRoleParam),
        SCRIPT_FN(GetHandleHeight),
        SCRIPT_FN(GetHandleWide),
        SCRIPT_FN(GetRoleModelParam),

        SCRIPT_FN(GetCompetitionTurn),
        SCRIPT_FN(GetCurEventPromoter),
        SCRIPT_FN(GetCompetitionCurSkillID),
        SCRIPT_FN(GetCurCompetitionEventSkillPromoter),
        SCRIPT_FN(GetCompetitonSkillTarget),
        SCRIPT_FN(GetCompetitionSkillPhase),
        SCRIPT_FN(GetCompetitionSkillHitPhase),
        SCRIPT_FN(GetCurStatus),
        SCRIPT_FN(GetOperatingStatus),
        SCRIPT_FN(GetHitEventType),
        SCRIPT_FN(GetHitResult),
        SCRIPT_FN(GetHitQuality),
        SCRIPT_FN(GetHitExpectValue),
        SCRIPT_FN(GetHasHitQuality),
        SCRIPT_FN(GetCompetitionAttrChangeType),
        SCRIPT_FN(GetCompetitionAttrAddType),
        SCRIPT_FN(GetCompetitionAttrAddDValue),
        SCRIPT_FN(GetCompetitionAttrOperateValue),
        SCRIPT_FN(GetCompetitionMovePos),
        SCRIPT_FN(GetCompetitionEventdata),

        SCRIPT_FN(GetCompetitionCurSkillName),
        SCRIPT_FN(GetCompetitionSkillMatchFacultyID),
        SCRIPT_FN(GetSkillHasCompetitionTag),
        SCRIPT_FN(GetCompetitionModelIsHasParam),
        SCRIPT_FN(GetCompetitionModelParam),
        script<"GetStatusModelIsHasParam", &getStatusModelIsHasParam>(),
        script<"GetStatusModelParam", &getStatusModelParam>(),

        script<"SetCompetitionCustomTime", on<&Set::setCompetitionCustomTime>>(),
        script<"GetCompetitionCustomTime", on<&Set::getCompetitionCustomTime>>(),
        SCRIPT_FN(SetCompetitionCustomRecordPrimary),
        SCRIPT_FN(GetCompetitionCustomRecordPrimary),
        script<"SetCompetitionCustomRecordVec", on<&Set::setActionRecord>>(),
        script<"GetCompetitionCustomRecordVec", on<&Set::findActionRecord>>(),

        script<"delayProcessNextCompetitionProto", on<&Set::delayProcessNextCompetitionProto>>(),
        script<"bespokeProcessCompetitionModel", on<&Set::bespokeProcessCompetitionModel>>(),
        script<"playCompetitionEffect", on<&Set::playCompetitionEffect>>(),
        script<"GetCompetitionEffectPlayData", on<&Set::getEffectPlayData>>(),
        script<"GetCompetitionEffectCustomEventData", on<&Set::getEffectCustomEventData>>(),
    },
};

// Open to the ui space as well. CreateCompetitionUnit is deferred, so scripts pass a delay in
// milliseconds before its own arguments. Of the two senders, the first has run its receivers when
// it returns; the second copies the list and the parameters and delivers them later.
const ScriptTable battleStageFunctions{
    spaces(0, 2, 3, 10),
    {
        DEFERRED(CreateCompetitionUnit),
        script<"SendMessageToCompetitionEffect", &sendEvent<&Set::processCompetitionEffectCustomEvent>>(),
        script<"SendMessageForCompetitionEffectDelay",
               &sendEventLater<"SendMessageForCompetitionEffectDelay", &Set::processCompetitionEffectCustomEvent>>(),
    },
};

// These go to the scripts of all spaces, and the three test functions work together on the one
// test battle that the set holds.
const ScriptTable battleControlFunctions{
    everySpace,
    {
        script<"RePlay", on<&Set::play>>(),
        script<"SkipCombatPlayToResult", on<&Set::skipToResult>>(),
        SCRIPT_FN(competitionTestAddUnit),
        SCRIPT_FN(competitionTestAddMasterSkill),
        SCRIPT_FN(CompetitionBeginTest),
    },
};

// Calls the same Set::play as RePlay under a second name, for the ui, scramble and invoke spaces.
const ScriptTable battleStartFunctions{spaces(0, 8, 10), {script<"StartBattleReplay", on<&Set::play>>()}};

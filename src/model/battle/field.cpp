#include "model/battle/field.h"

#include "framework/numbers.h"

using Proto::EffectKind;

static void setAttribute(Proto::ObjectInCompetition& unit, u8 type, i32 value) {
    const auto found = std::ranges::find(unit.attributes, type, &Proto::UnitAttributePair::type);
    if (found == unit.attributes.end())
        unit.attributes.push_back({type, value});
    else
        found->value = value;
}

i32 ObjectInCompetitionExtended::getAttribute(u8 type) const {
    const auto found = std::ranges::find(object.attributes, type, &Proto::UnitAttributePair::type);
    return found == object.attributes.end() ? 0 : found->value;
}

i32 ObjectInCompetitionExtended::getAttribute(const std::vector<u8>& types) const {
    i64 sum = 0;
    for (const u8 type : types)
        sum += getAttribute(type);
    return saturate(sum);
}

std::optional<Config::UnitAppearanceDetail> ObjectInCompetitionExtended::appearanceDetail() const {
    const auto appearance = UnitAppearanceInfoReader::getInstance().getItem(object.appearanceId);
    if (!appearance)
        return std::nullopt;
    return UnitAppearanceInfoReader::matchUnitAppearanceDetail(*appearance, object.faculties);
}

void CompetitionFieldSituation::enter(const CompetitionRecords::Situation& situation, Progress now,
                                      const CompetitionRecords& battle) {
    for (const Proto::ObjectInCompetition& object : situation.units) {
        Unit& unit = units[object.handle] = {object};
        for (const Proto::UnitAttributePair& start : std::exchange(unit.object.startAttributes, {}))
            setAttribute(unit.object, start.type, start.value);
        for (const Proto::UnitAttributePair& attribute : unit.object.attributes)
            recordValue(unit, attribute.type, now, attribute.value);
    }
    for (const Proto::MasterInCompetition& master : situation.masters)
        if (master.side < masters.size())
            masters[master.side] = master.handle;

    for (const u32 index : battle.indexesOf<CompetitionRecords::Effects>()) {
        u8 place = 0;
        for (const Proto::CompetitionEffect& effect : battle.find<CompetitionRecords::Effects>(index)->effects)
            foresee(effect, {index, place++});
    }
}

void CompetitionFieldSituation::foresee(const Proto::CompetitionEffect& effect, Progress when) {
    Unit* unit = unitOf(effect);
    if (!unit)
        return;
    if (const auto* change = effect.what.get_if<Proto::AttributeEffect>())
        recordValue(*unit, change->type, when, change->newValue);
    for (const std::span causes : {std::span(&effect.cause, 1), std::span(effect.subEffects)})
        for (const Proto::EffectedData& cause : causes)
            if (cause.kind == Proto::EffectedData::skill)
                unit->skills.insert(cause.id);
}

void CompetitionFieldSituation::recordValue(Unit& unit, u8 type, Progress when, i32 value) {
    Axis& axis = axes[{unit.object.handle, type}];
    axis.insert_or_assign(axis.end(), when, value);
    Unit::ValueRange& range = unit.ranges.try_emplace(type, Unit::ValueRange{value, value}).first->second;
    range = {std::min(range.lowest, value), std::max(range.highest, value)};
}

void CompetitionFieldSituation::apply(const Proto::CompetitionEffect& effect) {
    Unit* unit = unitOf(effect);
    if (!unit)
        return;
    if (const auto* change = effect.what.get_if<Proto::AttributeEffect>())
        setAttribute(unit->object, change->type, change->newValue);
    else if (const auto* move = effect.what.get_if<Proto::MoveEffect>())
        unit->object.position = move->position;
    else if (effect.kind() == EffectKind::death || effect.kind() == EffectKind::revival)
        unit->onField = effect.kind() == EffectKind::revival;
}

const ObjectInCompetitionExtended* CompetitionFieldSituation::findUnit(u8 handle) const {
    const auto found = units.find(handle);
    return found == units.end() ? nullptr : &found->second;
}

ObjectInCompetitionExtended* CompetitionFieldSituation::unitOf(const Proto::CompetitionEffect& effect) {
    return const_cast<Unit*>(findUnit(effect.handle));
}

std::set<u32> CompetitionFieldSituation::occurringSkills() const {
    std::set<u32> skills;
    for (const auto& [handle, unit] : units)
        skills.insert(unit.skills.begin(), unit.skills.end());
    return skills;
}

const CompetitionFieldSituation::Axis& CompetitionFieldSituation::getAxisForObjectAttribute(u8 handle, u8 type) const {
    static const Axis none;
    const auto found = axes.find({handle, type});
    return found == axes.end() ? none : found->second;
}

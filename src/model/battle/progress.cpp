/*
 * Answers questions, put by number, about a moment of a stored battle: whether something holds
 * there, which unit or value belongs to it, and which moments of a type lie in a range. check()
 * picks a function from a table by the number, while unit() and value() compare it with their
 * enums. Questions about one effect start from locateCompetitionEffects(), and the paired lookups
 * on top of it let a hit and its change answer for each other. The battle alone is enough except
 * for earlier and later attribute values, which come from the time axes of the field. Nothing is
 * kept between calls.
 */
#include "model/battle/progress.h"

#include "framework/bytes/codec.h"
#include "framework/text/text.h"
#include "tables/skills.h"

namespace ProgressSpecify {
namespace {

using Battle = CompetitionRecords;
using Effect = Proto::CompetitionEffect;
using Wanted = std::vector<Kelm::TinyBinary>;
using Proto::AttributeEffect;
using Proto::EffectKind;
using Proto::HitEffect;

// ----- What stands at a moment -----

const Effect* locateCompetitionEffects(const Battle& battle, Progress at, int offset = 0) {
    // Null both for an index out of range and for a record of another kind, so callers need not
    // check the kind first.
    const auto* record = battle.find<Battle::Effects>(at.protoIndex);
    // Signed, so that the place before the first one becomes -1 and is refused below instead of
    // wrapping.
    const int place = at.innerIndex + offset;
    return record && place >= 0 && place < std::ssize(record->effects) ? &record->effects[place] : nullptr;
}

// Passes null on, which lets the lookups be nested without a test at each level.
template<class Fields> const Fields* fieldsOf(const Effect* effect) {
    return effect ? effect->what.get_if<Fields>() : nullptr;
}

// Either may be null, as happens at the edges of a record; a pair therefore never reaches across
// two records.
bool isPair(const Effect* first, const Effect* second) {
    const auto* hit = fieldsOf<HitEffect>(first);
    return hit && hit->result == 0 && fieldsOf<AttributeEffect>(second);
}

// A hit answers for itself whatever its result. With a hit of result 0 at place 0 and a decrease
// at place 1, place 1 also gives the hit; with result 1 it gives null.
const Effect* findCompetitionEffectAsHitResult(const Battle& battle, Progress at) {
    const Effect *here = locateCompetitionEffects(battle, at), *before = locateCompetitionEffects(battle, at, -1);
    return fieldsOf<HitEffect>(here) ? here : isPair(before, here) ? before : nullptr;
}

// The mirror of the lookup above: a change answers for itself, and a hit only for the change that
// it is paired with.
const Effect* findCompetitionEffectAsAttributeChange(const Battle& battle, Progress at) {
    const Effect *here = locateCompetitionEffects(battle, at), *next = locateCompetitionEffects(battle, at, 1);
    return fieldsOf<AttributeEffect>(here) ? here : isPair(here, next) ? next : nullptr;
}

const HitEffect* pairedHit(const Battle& battle, Progress at) {
    return fieldsOf<HitEffect>(findCompetitionEffectAsHitResult(battle, at));
}

const AttributeEffect* pairedChange(const Battle& battle, Progress at) {
    return fieldsOf<AttributeEffect>(findCompetitionEffectAsAttributeChange(battle, at));
}

// The indexes of a kind from `first` to `last`, both included.
template<class Kind> std::span<const u32> between(const Battle& battle, u32 first, u32 last) {
    // With indexes 3, 8 and 12, the range 4 to 12 gives 8 and 12. The span points into the
    // battle's own list, so it must not be kept across an add().
    const std::span<const u32> all = battle.indexesOf<Kind>();
    const auto begin = std::ranges::lower_bound(all, first);
    return {begin, std::upper_bound(begin, all.end(), last)};
}

// An action is in force from its begin to its end, both included.
const Battle::ActionBegin* findCompetitionAction(const Battle& battle, u32 index) {
    // The latest begin up to the index is the only candidate, since each begin takes over from the
    // one before.
    const auto begun = between<Battle::ActionBegin>(battle, 0, index);
    if (begun.empty())
        return nullptr;
    // With a begin at 3 and its end at 9, index 9 still belongs to the action, but 10 finds an end
    // that lies behind it and gets null.
    const auto ended = between<Battle::ActionEnd>(battle, begun.back(), index);
    return ended.empty() || ended.front() == index ? battle.find<Battle::ActionBegin>(begun.back()) : nullptr;
}

// ----- Checks -----

// Blobs that hold something else than a Value are passed over.
template<class Value> bool anyOf(const Wanted& wanted, auto fits) {
    // An empty `wanted` fits nothing, so a question that reads it is then answered with false.
    return std::ranges::any_of(wanted, [&](const Kelm::TinyBinary& blob) {
        try {
            return bool(fits(Kelm::decode<Value>(blob.bytes())));
        } catch (const Kelm::OutOfBoundException&) {
            return false;
        }
    });
}

bool hasTag(const std::vector<u32>& tags, const Wanted& wanted) {
    return anyOf<u32>(wanted, [&](u32 tag) { return std::ranges::count(tags, tag); });
}

// An id that the table lacks counts as a skill without tags.
bool skillHasTag(u32 skillId, const Wanted& wanted) {
    const auto skill = SkillInfoReader::getInstance().getItem(skillId);
    return skill && hasTag(skill->competitionTags, wanted);
}

bool statusHasTag(u32 statusId, const Wanted& wanted) {
    const auto status = StatusInfoReader::getInstance().getItem(statusId);
    return status && hasTag(status->statusTags, wanted);
}

// Fills the numbers without a question, so that those after them keep their places in the table.
bool checkSpecifyFalse(const Battle&, Progress, const Wanted&) { return false; }

// Looks at the record only; the place within it makes no difference.
template<class Kind> bool checkRecord(const Battle& battle, Progress at, const Wanted&) {
    return battle.find<Kind>(at.protoIndex);
}

template<EffectKind... kinds> bool checkEffect(const Battle& battle, Progress at, const Wanted&) {
    const Effect* effect = locateCompetitionEffects(battle, at);
    return effect && ((effect->kind() == kinds) || ...);
}

// Goes through the pair, so a change behind a hit with result 0 is judged by that hit's field.
template<u8 HitEffect::*field> bool checkHit(const Battle& battle, Progress at, const Wanted& wanted) {
    const HitEffect* hit = pairedHit(battle, at);
    return hit && anyOf<i32>(wanted, [&](i32 number) { return number == hit->*field; });
}

bool checkProtoEffectHitResultWithQuality(const Battle& battle, Progress at, const Wanted& wanted) {
    const HitEffect* hit = pairedHit(battle, at);
    // The wanted numbers are positions of bits, not masks: a quality of 5 fits 0 and 2, but not 1
    // or 5.
    return hit && anyOf<i32>(wanted, [&](i32 bit) { return hit->hasQuality(u8(bit)); });
}

// Takes a copy because the conversion works in place and the table's text must stay as it is.
std::string lowered(std::string text) {
    Common::strTolower(text);
    return text;
}

// The scripts name attributes by code while the effect holds a type number, so the table
// translates. Upper and lower case count as equal.
bool checkProtoEffectAttributeOfType(const Battle& battle, Progress at, const Wanted& wanted) {
    const AttributeEffect* change = pairedChange(battle, at);
    const auto attribute = change ? UnitAttributeInfoReader::getInstance().getItem(change->type) : nullptr;
    return attribute && anyOf<std::string>(wanted, [&](const std::string& code) {
               return lowered(code) == lowered(attribute->attributeCode);
           });
}

bool checkProtoEffectStatusChangeOfTag(const Battle& battle, Progress at, const Wanted& wanted) {
    const Effect* effect = locateCompetitionEffects(battle, at);
    // Effects without a status give -1, which has to be sorted out before the cast turns it into a
    // large id.
    return effect && effect->statusId() >= 0 && statusHasTag(u32(effect->statusId()), wanted);
}

bool checkProtoSkillCastOfTag(const Battle& battle, Progress at, const Wanted& wanted) {
    // Each record of an action answers for the skill of its begin, but just at place 0. With an
    // action from 3 to 9, {5, 0} answers and {5, 1} does not.
    const Battle::ActionBegin* begin = at.innerIndex == 0 ? findCompetitionAction(battle, at.protoIndex) : nullptr;
    const auto* cast = begin ? begin->action.get_if<Proto::SkillCast>() : nullptr;
    return cast && skillHasTag(cast->skillId, wanted);
}

bool checkProtoEffectCauseByTag(const Battle& battle, Progress at, const Wanted& wanted) {
    const Effect* effect = locateCompetitionEffects(battle, at);
    if (!effect)
        return false;
    // Skills and statuses have tables of their own, so the kind decides where the id is looked up.
    // Other kinds are read without an id.
    if (effect->cause.kind == Proto::EffectedData::skill)
        return skillHasTag(effect->cause.id, wanted);
    return effect->cause.kind == Proto::EffectedData::status && statusHasTag(effect->cause.id, wanted);
}

// The position is the question's number, so an entry put in between would renumber all that
// follow. The size must match too: a place left over at the end would hold null, and check() would
// call it.
constexpr std::array<bool (*)(const Battle&, Progress, const Wanted&), 31> checks{
    checkRecord<Battle::Begin>, // 0
    checkRecord<Battle::Situation>,
    checkRecord<Battle::ActionBegin>,
    checkRecord<Battle::Affair>,
    checkRecord<Battle::Effects>,
    checkRecord<Battle::AffairEnd>, // 5
    checkRecord<Battle::ActionEnd>,
    checkRecord<Battle::TimeScale>,
    checkRecord<Battle::Result>,
    checkRecord<Battle::End>,
    checkSpecifyFalse, // 10
    checkSpecifyFalse,
    checkSpecifyFalse,
    checkSpecifyFalse,
    checkSpecifyFalse,
    checkEffect<EffectKind::increase, EffectKind::decrease>, // 15
    checkSpecifyFalse,
    checkEffect<EffectKind::statusAdded, EffectKind::statusAddedAgain>,
    checkEffect<EffectKind::statusRemoved>,
    checkEffect<EffectKind::statusResisted>,
    checkEffect<EffectKind::hit>, // 20
    checkEffect<EffectKind::move>,
    checkEffect<EffectKind::death>,
    checkEffect<EffectKind::revival>,
    checkHit<&HitEffect::eventType>,
    checkHit<&HitEffect::result>, // 25
    checkProtoEffectHitResultWithQuality,
    checkProtoEffectAttributeOfType,
    checkProtoEffectStatusChangeOfTag,
    checkProtoSkillCastOfTag,
    checkProtoEffectCauseByTag, // 30
};

// ----- Values -----

enum UnitQuestion { objectUnit, sourceUnit };
// Both enums count from 0 on their own: 1 is the source for unit() and the value after the change
// for value().
enum ValueQuestion { timeScale, valueAfter, changedValue, originalValue, expectedValue };

// The latest time scale up to the index tells the turn; before the first one it is 0.
i32 getTimeScaleValue(const Battle& battle, u32 index) {
    const auto turns = between<Battle::TimeScale>(battle, 0, index);
    return turns.empty() ? 0 : battle.find<Battle::TimeScale>(turns.back())->turn;
}

// A hit that changes nothing still tells of the attribute that it would have changed.
i32 getProtoEffectAttributeOriginalValue(const Battle& battle, const CompetitionFieldSituation& field, Progress at) {
    // The moment asked about may be the hit, one place ahead of the change. Nothing lies between
    // the two, so the value before either is the same.
    if (const Effect* change = findCompetitionEffectAsAttributeChange(battle, at))
        return getObjectProgressAttributeBefore(field, at, change->handle, fieldsOf<AttributeEffect>(change)->type);
    const Effect* hit = findCompetitionEffectAsHitResult(battle, at);
    // The hit itself names no attribute; the table entry of its event type does.
    const auto event = hit ? HitEventInfoReader::getInstance().getItem(fieldsOf<HitEffect>(hit)->eventType) : nullptr;
    return event ? getObjectProgressAttributeBefore(field, at, hit->handle, event->attributeId) : 0;
}

// ----- Ranges -----

enum CompetitonEntryTypeEnum {
    affairBeginEntry = 0,
    affairEndEntry = 1,
    effectEntry = 2,      // and the kind of the effect
    subEffectEntry = 100, // the same, for those with sub-effects
    anyEffectEntry = 200,
    beginEntry = 301,
    situationEntry = 302,
    resultEntry = 303,
    endEntry = 304,
    timeScaleEntry = 305, // with the end, which closes the last turn
    actionBeginEntry = 306,
    actionEndEntry = 307,
};

// A decrease, kind 1, is listed under 3, and under 101 as well if it has sub-effects. The limit on
// the kind keeps the two series apart: a kind of 98 would otherwise turn up under 100, which
// belongs to increases with sub-effects.
bool isListedAs(const Effect& effect, int entryType) {
    const int kind = int(effect.kind());
    return entryType == anyEffectEntry ||
           (effect.kind() <= EffectKind::revival &&
            (entryType == effectEntry + kind || (entryType == subEffectEntry + kind && !effect.subEffects.empty())));
}

// Works by whole records and includes the last one; listInRange() does the finer cut.
std::span<const u32> recordsOfEntry(const Battle& battle, u32 first, u32 last, int entryType) {
    using Finder = std::span<const u32> (*)(const Battle&, u32, u32);
    static constexpr std::pair<int, Finder> finders[] = {
        {affairBeginEntry, between<Battle::Affair>},  {affairEndEntry, between<Battle::AffairEnd>},
        {beginEntry, between<Battle::Begin>},         {situationEntry, between<Battle::Situation>},
        {resultEntry, between<Battle::Result>},       {endEntry, between<Battle::End>},
        {timeScaleEntry, between<Battle::TimeScale>}, {actionBeginEntry, between<Battle::ActionBegin>},
        {actionEndEntry, between<Battle::ActionEnd>},
    };
    for (const auto& [type, find] : finders)
        if (type == entryType)
            return find(battle, first, last);
    return {};
}

}

bool check(const Battle& battle, Progress at, int question, const Wanted& wanted) {
    // The bounds come first because indexing the array checks nothing.
    return question >= 0 && question < std::ssize(checks) && checks[question](battle, at, wanted);
}

int unit(const Battle& battle, Progress at, int question) {
    const Effect* effect = locateCompetitionEffects(battle, at);
    if (!effect || (question != objectUnit && question != sourceUnit))
        return -1;
    const u8 handle = question == objectUnit ? effect->handle : effect->cause.source;
    // The marker for no unit is an ordinary handle value, so it must be translated before scripts
    // see it.
    return handle == CompetitionFieldSituation::noUnit ? -1 : handle;
}

i32 value(const Battle& battle, const CompetitionFieldSituation& field, Progress at, int question) {
    // Take a hit with result 0 and expectedValue 50, then a change with operateValue 40 and
    // newValue 60. Asked at either place, questions 1, 2 and 4 give 60, 40 and 50.
    const AttributeEffect* change = pairedChange(battle, at);
    const HitEffect* hit = pairedHit(battle, at);
    switch (question) {
    case timeScale:
        return getTimeScaleValue(battle, at.protoIndex);
    case valueAfter:
        return change ? change->newValue : 0;
    case changedValue:
        return change ? change->operateValue : 0;
    case originalValue:
        return getProtoEffectAttributeOriginalValue(battle, field, at);
    case expectedValue:
        return hit ? hit->expectedValue : 0;
    default:
        return 0;
    }
}

std::vector<Progress> listInRange(const Battle& battle, Progress first, Progress last, int entryType) {
    std::vector<Progress> list;
    // Records are fetched with both ends included, and this trims them by place. From {4, 2} up to
    // {6, 1}, the places 0 and 1 of record 4 drop out, and of record 6 only place 0 stays.
    const auto offer = [&](Progress moment) {
        if (first <= moment && moment < last)
            list.push_back(moment);
    };

    // Numbers in this span that match no kind, such as 50, list nothing.
    if (entryType >= effectEntry && entryType <= anyEffectEntry) {
        for (const u32 index : between<Battle::Effects>(battle, first.protoIndex, last.protoIndex)) {
            const std::vector<Effect>& effects = battle.find<Battle::Effects>(index)->effects;
            for (std::size_t place = 0; place < effects.size(); ++place)
                if (isListedAs(effects[place], entryType))
                    offer({index, u8(place)});
        }
        return list;
    }

    // A whole record counts as place 0, so a range that starts at {5, 1} leaves out record 5.
    for (const u32 index : recordsOfEntry(battle, first.protoIndex, last.protoIndex, entryType))
        offer({index, 0});
    // The end has to pass the same range test as the turns.
    if (const auto ends = battle.indexesOf<Battle::End>(); entryType == timeScaleEntry && !ends.empty()) {
        offer({ends.front(), 0});
        std::ranges::sort(list); // turns may have come after it
    }
    return list;
}

int countActionsOfTurn(const Battle& battle, int turn) {
    const std::span<const u32> turns = battle.indexesOf<Battle::TimeScale>();
    const auto found =
        std::ranges::find(turns, turn, [&](u32 index) { return battle.find<Battle::TimeScale>(index)->turn; });
    if (found == turns.end())
        return 0;
    // The last turn runs to the end of the records. Including the limit does no harm, as it is
    // either a time scale or an index without a record. With time scales at 3 and 20 and begins at
    // 4, 9 and 15, the first turn counts 3.
    const u32 next = found + 1 == turns.end() ? battle.counter() : found[1];
    return int(between<Battle::ActionBegin>(battle, *found, next).size());
}

// Strictly before: with 100 set at {2, 0} and 60 at {5, 1}, the moment {5, 1} gives 100.
i32 getObjectProgressAttributeBefore(const CompetitionFieldSituation& field, Progress at, u8 handle, u8 type) {
    const auto& axis = field.getAxisForObjectAttribute(handle, type);
    const auto later = axis.lower_bound(at);
    return later == axis.begin() ? 0 : std::prev(later)->second;
}

i32 getObjectProgressAttributeAfter(const CompetitionFieldSituation& field, Progress at, u8 handle, u8 type) {
    const auto& axis = field.getAxisForObjectAttribute(handle, type);
    // The first value later than the moment, so the one ahead of it may be set at the moment
    // itself: in the same example {5, 1} gives 60.
    const auto later = axis.upper_bound(at);
    return later == axis.begin() ? 0 : std::prev(later)->second;
}

}

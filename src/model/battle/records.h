// A battle as its server tells it: begin, situation, then for each turn a time scale and its actions, then
// result and end. An action is made of affairs, and each affair has its effects. The scripts know a record
// by its index, and an effect by that and its place within the record (CompetitionParseProgress).
#pragma once

#include "tables/growth.h"

#include <span>

namespace Proto {

struct T_POS2D {
    i16 x{}, y{};
};

struct UnitAttributePair {
    u8 type{};
    i32 value{};
};

struct Status {
    u32 statusId{};
    i32 carried1{};
    u8 carried2{};
    i32 carried3{};
};

struct ObjectInCompetition {
    u8 handle{};
    u8 side{};
    T_POS2D position;
    std::vector<UnitAttributePair> attributes;
    std::vector<Status> statuses;
    u32 appearanceId{};
    std::vector<SkillFacultyPair> faculties; // they choose among the looks of the appearance
    Kelm::fields::Text<49> nickname;
    std::vector<UnitAttributePair> startAttributes; // they take the place of attributes of their types
};

struct MasterInCompetition {
    u8 handle{};
    u8 side{};
    std::vector<Config::CarryingSkillDesc> skills;
};

// ----- Actions -----

struct PlainAttack {
    u8 carried1{};
};
struct TargetUnit {
    u8 handle{};
};
struct SkillCast {
    u32 skillId{};
    i32 level{};
    Kelm::fields::Choice<u8, Kelm::fields::On<T_POS2D, 1>, Kelm::fields::On<TargetUnit, 2>> target;
};
using CompetitionActionDescription =
    Kelm::fields::Choice<u8, Kelm::fields::On<PlainAttack, 1>, Kelm::fields::On<SkillCast, 2>>;

// ----- Effects -----

enum class EffectKind : u8 {
    increase = 0,
    decrease = 1,
    statusAdded = 4,
    statusRemoved = 5,
    statusAddedAgain = 6,
    statusResisted = 7,
    hit = 8,
    move = 9,
    death = 10,
    revival = 11,
};

struct AttributeEffect {
    u8 type{};
    i32 operateValue{};
    i32 newValue{};
};
struct OtherEffect {
    u8 carried1{};
    u16 carried2{};
};
struct StatusEnd {
    u32 statusId{};
    u8 carried1{};
};
struct HitEffect {
    u8 carried1{};
    u8 eventType{}; // HitEventInfo
    u8 result{};    // 0: a change of an attribute right behind it is its doing
    u8 quality{};   // bits
    i32 expectedValue{};

    bool hasQuality(u8 bit) const { return bit < 8 && (quality >> bit & 1); }
};
struct MoveEffect {
    T_POS2D position;
    i32 carried1{};
};

// Who or what caused an effect.
struct EffectedData {
    enum Kind : u8 { nothing = 0, skill = 2, status = 3 };
    Kind kind{};
    u8 source{}; // a unit
    u32 id{};    // this and the next come only with a skill or a status
    i32 value{};
};
void read(Kelm::BufferStream& stream, EffectedData& cause); // the codec finds it

struct CompetitionEffect {
    template<class Fields, int... kinds> using On = Kelm::fields::On<Fields, kinds...>;

    u8 handle{}; // of the unit that it acts on
    Kelm::fields::Choice<EffectKind, On<AttributeEffect, 0, 1>, On<OtherEffect, 2, 3>, On<Status, 4, 6>,
                         On<StatusEnd, 5, 7>, On<HitEffect, 8>, On<MoveEffect, 9>>
        what;
    EffectedData cause;
    std::vector<EffectedData> subEffects;

    EffectKind kind() const { return what.tag; }
    int statusId() const; // that is added, removed or resisted; else -1
};

// ----- The ten records -----

struct P_PC_CompetitionBegin_Ntf {};

struct P_PC_CompetitionSituation_Ntf {
    u16 fieldType{};
    i32 turn{};
    std::vector<ObjectInCompetition> units;
    std::vector<MasterInCompetition> masters;
};

struct P_PC_CompetitionActionBegin_Ntf {
    u8 callingObject{};
    T_POS2D position;
    CompetitionActionDescription action;
};

struct P_PC_CompetitionAffair_Ntf {
    u8 callingObject{};
    T_POS2D position;
    u32 carried1{};
    CompetitionActionDescription action;
};

struct P_PC_CompetitionEffects_Ntf {
    std::vector<CompetitionEffect> effects;
};

struct P_PC_CompetitionAffairEnd_Ntf {
    std::vector<EffectedData> causes;
};

struct P_PC_CompetitionActionEnd_Ntf {};

struct P_PC_CompetitionTimeScale_Ntf {
    i32 turn{};
};

struct Victory {
    u8 side{};
};
struct P_PC_CompetitionResult_Ntf {
    Kelm::fields::Choice<u8, Kelm::fields::On<Victory, 0>> outcome;
};

struct P_PC_CompetitionEnd_Ntf {};

}

class CompetitionRecords {
public:
    using Begin = Proto::P_PC_CompetitionBegin_Ntf;
    using Situation = Proto::P_PC_CompetitionSituation_Ntf;
    using ActionBegin = Proto::P_PC_CompetitionActionBegin_Ntf;
    using Affair = Proto::P_PC_CompetitionAffair_Ntf;
    using Effects = Proto::P_PC_CompetitionEffects_Ntf;
    using AffairEnd = Proto::P_PC_CompetitionAffairEnd_Ntf;
    using ActionEnd = Proto::P_PC_CompetitionActionEnd_Ntf;
    using TimeScale = Proto::P_PC_CompetitionTimeScale_Ntf;
    using Result = Proto::P_PC_CompetitionResult_Ntf;
    using End = Proto::P_PC_CompetitionEnd_Ntf;
    using Record =
        std::variant<Begin, Situation, ActionBegin, Affair, Effects, AffairEnd, ActionEnd, TimeScale, Result, End>;

    // A begin drops all others and gets the index 1. Without one the indexes start at 0.
    void add(Record record);
    u32 counter() const { return firstIndex + u32(records.size()); } // the index of the next one

    const Record* find(u32 index) const; // null: there is none
    template<class Kind> const Kind* find(u32 index) const { return std::get_if<Kind>(find(index)); }

    template<class Kind> std::span<const u32> indexesOf() const { // ascending
        return indexes[Record(std::in_place_type<Kind>).index()];
    }

private:
    u32 firstIndex = 0;
    std::vector<Record> records;
    std::array<std::vector<u32>, std::variant_size_v<Record>> indexes; // by kind
};

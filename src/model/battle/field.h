// The battle field as far as the playback has come, and the course of every attribute through the whole
// battle. Effects on units that it doesn't know change nothing.
#pragma once

#include "model/battle/records.h"
#include "model/script_records.h"

#include <map>
#include <optional>
#include <set>

struct ObjectInCompetitionExtended {
    struct ValueRange {
        i32 lowest = 0, highest = 0;
    };

    Proto::ObjectInCompetition object;
    std::set<u32> skills{};            // that cause effects on it, at any time of the battle
    std::map<u8, ValueRange> ranges{}; // by attribute, over the whole battle
    bool onField = true;

    i32 getAttribute(u8 type) const;                      // 0 when it has none such
    i32 getAttribute(const std::vector<u8>& types) const; // their sum
    std::optional<Config::UnitAppearanceDetail> appearanceDetail() const;
};

class CompetitionFieldSituation {
public:
    using Progress = Config::CompetitionParseProgress;
    using Unit = ObjectInCompetitionExtended;
    using Axis = std::map<Progress, i32>; // the value of an attribute from each moment on
    static constexpr u8 noUnit = 255;

    // Puts the units and masters onto the field, and looks ahead through all effects of the battle.
    void enter(const CompetitionRecords::Situation& situation, Progress now, const CompetitionRecords& battle);
    void apply(const Proto::CompetitionEffect& effect);

    const std::map<u8, Unit>& getUnits() const { return units; }
    const Unit* findUnit(u8 handle) const;
    int getMaster(int side) const { return side == 0 || side == 1 ? masters[side] : noUnit; }
    std::set<u32> occurringSkills() const;
    const Axis& getAxisForObjectAttribute(u8 handle, u8 type) const; // empty when there is none

private:
    Unit* unitOf(const Proto::CompetitionEffect& effect);
    void foresee(const Proto::CompetitionEffect& effect, Progress when);
    void recordValue(Unit& unit, u8 type, Progress when, i32 value);

    std::map<u8, Unit> units;
    std::array<u8, 2> masters{noUnit, noUnit}; // by side
    std::map<std::pair<u8, u8>, Axis> axes;    // by unit and attribute
};

// Costs, awards and demands reach the scripts in one shape, a list of ResourceData.
#pragma once

#include "model/script_records.h"

// What an entry is about, and so what its keys mean. As a filter, `every` takes all.
struct ResourceDataType {
    enum : i32 {
        fund,
        craft,       // experience as an award, the level as a demand
        achievement, // quest, second key
        property,
        capsuleType, // type, phase
        every,       // as an entry: a demand that has no type of its own
        cooldown,
        scopeInstance,
        craftTrend, // craft, trend
        campaign,
        capsuleTag, // this and the next three name their card in `contextid`
        capsuleFaculty,
        capsuleFacultyTrend, // faculty category, trend
        capsuleTone,
        achievementCount, // tag, second key
        systemBroadcast,
        dateTime, // start, length
        measuredRange,
        cooldownCount, // tag
    };
    static bool passes(i32 type, i32 filter) { return filter == every || type == filter; }
};

using Resources = std::vector<ResourceData>;

void addResourceAsFundValue(Resources& list, u16 fund, i32 value);
void addResourceAsCraftExperience(Resources& list, u16 craft, i32 value);
void addResourceAsCapsuleType(Resources& list, u32 capsuleType, u8 phase, i32 value);
void addResourceAsCapsuleFacultyExp(Resources& list, u64 serverId, u8 category, i32 value);
void addResourceAsSystemBroadCastID(Resources& list, u32 broadcast, i32 value);

void appendResources(Resources& list, const Resources& more);
// Adds its value to the first entry of the same type, keys and card, or else appends it.
void appendResourceDataArranged(Resources& list, const ResourceData& entry);
// The entries of a type, equal ones merged. Only every type without `arrange` leaves the list as it is.
Resources filterResourceWithType(const Resources& list, i32 type, bool arrange);

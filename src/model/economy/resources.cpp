/*
 * Builds and combines lists of resource entries, which are told apart by a type, two keys and a
 * context id. The typed add functions simply append, so one fund added twice stands twice. Merging
 * happens only in appendResourceDataArranged, through which the filter passes what it keeps.
 */
#include "model/economy/resources.h"

#include "framework/numbers.h"

using Type = ResourceDataType;

void addResourceAsFundValue(Resources& list, u16 fund, i32 value) {
    list.push_back({.type = Type::fund, .key1 = fund, .value = value});
}
void addResourceAsCraftExperience(Resources& list, u16 craft, i32 value) {
    list.push_back({.type = Type::craft, .key1 = craft, .value = value});
}
void addResourceAsCapsuleType(Resources& list, u32 capsuleType, u8 phase, i32 value) {
    list.push_back({.type = Type::capsuleType, .key1 = i32(capsuleType), .key2 = phase, .value = value});
}
void addResourceAsCapsuleFacultyExp(Resources& list, u64 serverId, u8 category, i32 value) {
    list.push_back({.type = Type::capsuleFaculty, .key1 = category, .contextid = serverId, .value = value});
}
void addResourceAsSystemBroadCastID(Resources& list, u32 broadcast, i32 value) {
    list.push_back({.type = Type::systemBroadcast, .key1 = i32(broadcast), .value = value});
}

void appendResources(Resources& list, const Resources& more) { list.insert(list.end(), more.begin(), more.end()); }

void appendResourceDataArranged(Resources& list, const ResourceData& entry) {
    // All four fields must match: fund 3 with 5 and fund 3 with 7 become one entry of 12, while a
    // different context id stays separate.
    const auto same = std::ranges::find_if(list, [&](const ResourceData& other) {
        return other.type == entry.type && other.key1 == entry.key1 && other.key2 == entry.key2 &&
               other.contextid == entry.contextid;
    });
    if (same == list.end())
        list.push_back(entry);
    else
        same->value = saturatedSum(same->value, entry.value);
}

Resources filterResourceWithType(const Resources& list, i32 type, bool arrange) {
    // Only this case keeps duplicates; a narrower type is merged even without `arrange`.
    if (type == Type::every && !arrange)
        return list;
    Resources kept;
    for (const ResourceData& entry : list)
        if (Type::passes(entry.type, type))
            appendResourceDataArranged(kept, entry);
    return kept;
}

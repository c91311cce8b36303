// The records of the game that scripts know, as tables with these fields. Put into a blob, a record is its
// fields in this order.
#pragma once

#include "framework/bytes/record.h"
#include "tables/formation_key.h"

// Something that can be owned, paid, demanded or won.
struct ResourceData {
    // The scripts' name for this kind of record. Renaming the C++ type doesn't change it, and it
    // must stay as scripts know it.
    static constexpr const char* scriptKind = "ResourceData";
    // The names stand in the order in which the members are declared. Nothing in the struct ties a
    // name to its member but that order, so keep the two in step.
    static constexpr std::array fieldNames{"type", "key1", "key2", "toplimit", "contextid", "value"};
    i32 type = -1; // nothing
    i32 key1{}, key2{}, toplimit{};
    u64 contextid{};
    i32 value{};
    // Compares all six fields: the same type and keys with another value or contextid make a
    // different record.
    bool operator==(const ResourceData&) const = default;
};

struct AbsorbedCapsule {
    static constexpr const char* scriptKind = "AbsorbedCapsule";
    static constexpr std::array fieldNames{"id", "generate"};
    i32 id{}, generate{};
    // Both fields count, so {7, 1} and {7, 2} are different.
    bool operator==(const AbsorbedCapsule&) const = default;
};

struct UnlockBuildingInfo {
    static constexpr const char* scriptKind = "UnlockBuildingInfo";
    static constexpr std::array fieldNames{"buildingId", "count", "bNewBuilding"};
    i32 buildingId{}, count{}, bNewBuilding{}; // the last is 0 or 1
};

namespace Config {

struct CapsuleDeployPair {
    static constexpr const char* scriptKind = "CapsuleDeployPair";
    static constexpr std::array fieldNames{"capsuleID", "deployIndex"};
    u32 capsuleID{};
    u8 deployIndex{};
    bool operator==(const CapsuleDeployPair&) const = default;
};

struct CompetitionParseProgress {
    static constexpr const char* scriptKind = "CompetitionParseProgress";
    static constexpr std::array fieldNames{"protoIndex", "innerIndex"};
    u32 protoIndex{};
    u8 innerIndex{};
    // Orders by protoIndex first and by innerIndex within it: {3, 9} comes before {4, 0}. Swapping
    // the members would change this order.
    auto operator<=>(const CompetitionParseProgress&) const = default;
};

}

// What the player puts into a production line.
namespace Proto {

// Has field names but no scriptKind, like the other parts of an OccupyItem below. OccupyInputItem,
// which holds them, has one.
struct FundPair {
    static constexpr std::array fieldNames{"fundType", "value"};
    u16 fundType{};
    i32 value{};
};
struct CapsuleTonePair {
    static constexpr std::array fieldNames{"toneType", "value"};
    u8 toneType{};
    i32 value{};
};

// The first of the seven cases of OccupyItem, which gives them the tags 0 to 6. The tag picks the
// case, not the place in the list, so a new case needs a number of its own.
struct CraftUnionOccupy {
    static constexpr const char* memberName = "craft";
    static constexpr std::array fieldNames{"craftID"};
    u16 craftID{};
};
struct FormationUnionOccupy {
    static constexpr const char* memberName = "formation";
    static constexpr std::array fieldNames{"formationKey"};
    CapsuleFormationKey formationKey;
};
struct CountingUnionOccupy {
    static constexpr const char* memberName = "counting";
    static constexpr std::array fieldNames{"countValue"};
    i32 countValue{};
};
struct FundConsumeUnionOccupy {
    static constexpr const char* memberName = "fundConsume";
    static constexpr std::array fieldNames{"fundPair"};
    FundPair fundPair;
};
// capsuleID has 64 bits here and in the two cases that follow, but 32 in CapsuleDeployPair.
// Passing one of these through that record would cut values above 4,294,967,295.
struct CapsuleRetainUnionOccupy {
    static constexpr const char* memberName = "capsuleRetain";
    static constexpr std::array fieldNames{"capsuleID"};
    u64 capsuleID{};
};
struct CapsuleFacultyUnionOccupy {
    static constexpr const char* memberName = "capsuleFaculty";
    static constexpr std::array fieldNames{"capsuleID", "facultyCategory"};
    u64 capsuleID{};
    u8 facultyCategory{};
};
struct CapsuleToneConsumeUnionOccupy {
    static constexpr const char* memberName = "capsuleToneConsume";
    static constexpr std::array fieldNames{"capsuleID", "tonePair"};
    u64 capsuleID{};
    CapsuleTonePair tonePair;
};

using OccupyItem =
    Kelm::fields::Choice<u8, Kelm::fields::On<CraftUnionOccupy, 0>, Kelm::fields::On<FormationUnionOccupy, 1>,
                         Kelm::fields::On<CountingUnionOccupy, 2>, Kelm::fields::On<FundConsumeUnionOccupy, 3>,
                         Kelm::fields::On<CapsuleRetainUnionOccupy, 4>, Kelm::fields::On<CapsuleFacultyUnionOccupy, 5>,
                         Kelm::fields::On<CapsuleToneConsumeUnionOccupy, 6>>;

// channelType stands outside the union, so it can be read whichever case occupyItem holds.
struct OccupyInputItem {
    static constexpr const char* scriptKind = "OccupyInputItem";
    static constexpr std::array fieldNames{"channelType", "occupyItem"};
    u32 channelType{};
    OccupyItem occupyItem;
};

}

// What the player receives, pays, must fulfil, and how a number is worked out: four kinds of items,
// each a code followed by the fields of that code. Other tables refer to them by groups (groups.h).
// Codes of 50 and more share the fields of older ones but keep their own numbers.
#pragma once

#include "framework/bytes/record.h"
#include "tables/chapters.h"
#include "tables/formation_key.h"

namespace Config {
using namespace Kelm::fields;

// The constant plus the multiplier times the value of a measure group; 0 leaves the group out.
struct MeasureGroupPair {
    i32 constant{};
    i8 multiplier{};
    u32 measureGroup{};
};

struct FacultyLevelPair {
    u8 faculty{};
    i32 level{};
};

// The fields of the items. Several kinds of items share some of them.
namespace item {

struct Craft {
    u16 craft{};
};
struct Fund {
    u16 fund{};
};
struct Cooldown {
    u32 cooldown{};
};
struct RoleProperty {
    u32 property{};
};
struct Quest {
    QuestAchievementKey key;
};
struct CardTone {
    u64 card{}; // its id on the server
    u8 tone{};
};
struct ContextTone { // of the card that the caller names, like all Context... fields
    u8 tone{};
};
struct Value32 {
    u32 value{};
};
struct Values2x32 {
    u32 value1{};
    u32 value2{};
};
struct Values3x32 {
    u32 value1{};
    u32 value2{};
    u32 value3{};
};
struct Values4x32 {
    u32 value1{};
    u32 value2{};
    u32 value3{};
    u32 value4{};
};

struct AwardCapsule {
    u32 capsuleType{};
    u8 phase{};
    Bounded<FacultyLevelPair, 12> faculties;
};
struct AwardQuest {
    QuestAchievementKey key;
    i32 carried1{};
    i32 carried2{};
};
struct AwardCooldown {
    u32 cooldown{};
    i32 carried1{};
    i32 carried2{};
};
struct AwardCustomInstance {
    u32 instance{};
    Bytes<120, u16> parameters;
};
struct AwardBroadcast {
    u32 broadcast{};
    Bounded<u32, 4> values;
};
struct AwardLaunchProduce {
    u32 value1{};
    u32 value2{};
    u8 value3{};
};
struct AwardCraftTrend {
    u16 craft{};
    u16 trend{};
};
struct AwardMailRelationship {
    u8 value1{};
    u32 value2{};
};
struct AwardFormation {
    Proto::CapsuleFormationKey formation;
};
struct AwardCardFaculty {
    u64 card{};
    u8 faculty{};
};
struct AwardCardTrend {
    u64 card{};
    u8 faculty{};
    u16 trend{};
};
struct AwardGroupByProperties {
    u32 awardGroup{};
    u32 property1{};
    u32 property2{};
};
struct AwardContextFaculty {
    u8 faculty{};
};
struct AwardContextTrend {
    u8 faculty{};
    u16 trend{};
};

struct DemandProperty { // within bounds, like all demands that have them
    u32 property{};
    u32 min{};
    u32 max{};
};
struct DemandCraft {
    u32 craft{};
    u32 min{};
    u32 max{};
};
struct DemandCapsule {
    u32 capsuleType{};
    u8 phase{};
    u8 flag{}; // 1: must hold, 0: must not, like all flags of demands
};
struct DemandQuest {
    QuestAchievementKey key;
    u32 min{};
    u32 max{};
};
struct DemandUnchecked {
    u16 value{};
    i32 min{};
    i32 max{};
};
struct DemandFund {
    u16 fund{};
    i32 min{};
    i32 max{};
};
struct DemandCooldown { // of the seconds left
    u32 cooldown{};
    i32 min{};
    i32 max{};
};
struct DemandCampaign {
    u32 campaign{};
    u8 flag{};
};
struct DemandCraftTrend {
    u16 craft{};
    u16 trend{};
    u8 flag{};
};
struct DemandTime {
    i32 start{};
    i32 length{};
    u8 flag{};
};
struct DemandFormation { // of the number of cards
    Proto::CapsuleFormationKey formation;
    i32 min{};
    i32 max{};
};
struct DemandContextTag {
    u32 tag{};
    u8 flag{};
};
struct DemandContextFaculty {
    u8 faculty{};
    i32 min{};
    i32 max{};
};
struct DemandContextTrend {
    u8 faculty{};
    u16 trend{};
    u8 flag{};
};
struct DemandContextTone {
    u8 tone{};
    i32 min{};
    i32 max{};
};
struct DemandCardGroup { // the card of that type must meet the group
    u32 capsuleType{};
    u32 demandGroup{};
    u8 carried1{};
};
struct DemandQuestCount {
    u32 tag{};
    u32 index{}; // of the achievements' keys
    i32 valueLow{};
    i32 valueHigh{};
    i32 min{};
    i32 max{};
};
struct DemandCooldownCount {
    u32 tag{};
    i32 min{};
    i32 max{};
};
struct DemandMeasure {
    MeasureGroupPair value;
    MeasureGroupPair min;
    MeasureGroupPair max;
    u8 whole{}; // 1: all three lose their fractions first
};
struct DemandFormationGroup { // of the cards of the formation that meet the group (flag 1) or don't
    Proto::CapsuleFormationKey formation;
    u32 demandGroup{};
    u8 flag{};
    i32 min{};
    i32 max{};
};
struct DemandUncheckedFlag {
    u32 value{};
    u8 flag{};
};
struct DemandContextTagCount {
    u8 filterKind{}; // 0: one property tag, else the tags of a property filter
    u32 tagOrFilter{};
    i32 min{};
    i32 max{};
};

struct MeasureConstant {
    i32 value{};
};
struct MeasureCardValue {
    u64 card{};
    u32 value{};
};
struct MeasureCardByte {
    u64 card{};
    u8 value{};
};
struct MeasureThree { // 10: a * b / c, 12: a to the power of b / c
    MeasureGroupPair a;
    MeasureGroupPair b;
    MeasureGroupPair c;
    u8 rounding{}; // 1 down, 2 up, else none
};
struct MeasureRemainder {
    MeasureGroupPair a;
    MeasureGroupPair b;
};
struct MeasureIfGroup { // a when the demand group is met, else b
    u32 demandGroup{};
    MeasureGroupPair a;
    MeasureGroupPair b;
};
struct MeasureFormation { // the same for each card of the formation, added up
    Proto::CapsuleFormationKey formation;
    u32 demandGroup{};
    MeasureGroupPair a;
    MeasureGroupPair b;
};
struct MeasureContextTrait {
    u32 trait{};
};
struct MeasureQuestSum {
    u32 tag{};
    u32 index{};
    i32 valueLow{};
    i32 valueHigh{};
    u32 carried1{};
};

}

using AwardGenerateItemKey =
    Choice<u8, On<item::Craft, 0>, On<item::Fund, 1>, On<item::AwardCapsule, 2>, On<item::AwardQuest, 3>,
           On<item::AwardCooldown, 4>, On<item::AwardCustomInstance, 5>, On<item::AwardBroadcast, 6, 9>,
           On<item::AwardLaunchProduce, 7>, On<item::AwardCraftTrend, 8>, On<item::AwardMailRelationship, 10>,
           On<item::AwardFormation, 11>, On<item::AwardCardFaculty, 12>, On<item::CardTone, 13>,
           On<item::AwardCardTrend, 14>, On<item::Value32, 15, 20, 51, 56>, On<item::Values3x32, 16, 17, 52, 53>,
           On<item::AwardGroupByProperties, 18, 54>, On<item::Values4x32, 19, 55>, On<item::Values2x32, 21, 57>,
           On<item::AwardContextFaculty, 22, 58>, On<item::ContextTone, 23, 59>, On<item::AwardContextTrend, 24, 60>>;

struct AwardGenerateItem {
    AwardGenerateItemKey key;
    i32 count{};
};

struct ConsumeGenerateItem {
    Choice<u8, On<item::Fund, 0>, On<item::Cooldown, 1>, On<item::CardTone, 2>, On<item::ContextTone, 3, 50>> key;
    i32 amount{};
};

using DemandGenerateItem =
    Choice<u32, On<item::DemandProperty, 0>, On<item::DemandCraft, 1>, On<item::DemandCapsule, 2>,
           On<item::DemandQuest, 3>, On<item::DemandUnchecked, 4>, On<item::DemandFund, 5>, On<item::DemandCooldown, 6>,
           On<item::DemandCampaign, 7>, On<item::DemandCraftTrend, 8>, On<item::DemandTime, 9>,
           On<item::DemandFormation, 10>, On<item::DemandContextTag, 12, 60>, On<item::DemandContextFaculty, 13, 51>,
           On<item::DemandContextTrend, 14, 52>, On<item::DemandContextTone, 15, 53>, On<item::DemandCardGroup, 16, 54>,
           On<item::DemandQuestCount, 17, 55>, On<item::DemandCooldownCount, 18, 56>, On<item::DemandMeasure, 19, 57>,
           On<item::DemandFormationGroup, 20, 58>, On<item::DemandUncheckedFlag, 21, 59>,
           On<item::DemandContextTagCount, 50>>;

using MeasureGenerateItem =
    Choice<u8, On<item::MeasureConstant, 0>, On<item::RoleProperty, 1>, On<item::Craft, 2>, On<item::Quest, 3>,
           On<item::Fund, 4>, On<item::Cooldown, 5>, On<item::Value32, 6>, On<item::MeasureCardValue, 7>,
           On<item::MeasureCardByte, 8, 9>, On<item::MeasureThree, 10, 12, 50, 52>, On<item::MeasureRemainder, 11, 51>,
           On<item::MeasureIfGroup, 13, 53>, On<item::MeasureFormation, 14, 54>, On<item::MeasureContextTrait, 15, 55>,
           On<item::MeasureQuestSum, 16, 56>>;

}

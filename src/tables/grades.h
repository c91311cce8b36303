// Names, pictures and colours of the grades, races, attack types and rarities of capsules, and guides
// to where capsules and funds are found.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {

// Used by both GradeInfo and RareType, so a change to its fields alters the records of two tables.
struct GradeResourceInfo { // of several with one kind the first counts
    i32 kind{};
    std::string resource;
};

struct GradeInfo {
    static constexpr std::string_view file = "GradeInfo.dat";
    i32 gradeId{};
    i32 nameTextId{};
    std::vector<GradeResourceInfo> resources;
};

// Lets a race have a different background for each grade. With grade 2 listed first as A and then
// as B, B is used, the reverse of GradeResourceInfo, so the order of the entries matters.
struct BackgroundSource { // of several with one grade the last counts
    i32 gradeId{};
    std::string background;
};

struct RaceInfo {
    static constexpr std::string_view file = "RaceInfo.dat";
    i32 raceId{};
    i32 nameTextId{};
    std::vector<u32> arrangedStyleIds;
    std::string resource;
    std::string eggResource;
    std::string nameResource;
    std::vector<BackgroundSource> backgrounds;
};

struct AttackType {
    static constexpr std::string_view file = "AttackType.dat";
    i32 attackTypeId{};
    i32 nameTextId{};
    std::string resource;
    std::string battleResource;
};

struct RareType {
    static constexpr std::string_view file = "RareType.dat";
    i32 rareTypeId{};
    i32 nameTextId{};
    std::string color;
    std::vector<GradeResourceInfo> resources;
};

// Shared by the guides of capsules and of funds, so a new field here reaches both tables.
struct CapsuleGongLueItem {
    u32 guideType{};
    u32 shopId{};
};

struct CapsuleGongLue {
    static constexpr std::string_view file = "CapsuleGongLue.dat";
    u32 guideId{};
    u32 textId{};
    std::vector<CapsuleGongLueItem> guideItems;
};

// The same shape as CapsuleGongLue, but its id is 16 bits wide, like the fund in item::Fund.
struct FundGongLue {
    static constexpr std::string_view file = "FundGongLue.dat";
    u16 fundId{};
    u32 textId{};
    std::vector<CapsuleGongLueItem> guideItems;
};

}

// These readers add no queries of their own, so the rules about duplicate entries are left to
// whoever walks the lists.
struct GradeInfoReader : Kelm::DataReaderEx<Config::GradeInfo, GradeInfoReader> {};
struct RaceInfoReader : Kelm::DataReaderEx<Config::RaceInfo, RaceInfoReader> {};
struct AttackTypeReader : Kelm::DataReaderEx<Config::AttackType, AttackTypeReader> {};
struct RareTypeInfoReader : Kelm::DataReaderEx<Config::RareType, RareTypeInfoReader> {};
struct CapsuleGongLueReader : Kelm::DataReaderEx<Config::CapsuleGongLue, CapsuleGongLueReader> {};
struct FundGongLueReader : Kelm::DataReaderEx<Config::FundGongLue, FundGongLueReader> {};

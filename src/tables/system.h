// Global settings, languages, client data kept on the server, broadcasts and campaigns.
#pragma once

#include "tables/economy.h"
#include "tables/reading/data_reader.h"

#include <array>

namespace Config {

struct GlobalConfigCustom {
    u32 automaticProduceOccupyType{};
    i32 challengeAssessValue{};
    // 0: folders of the package that the first-run install leaves there. 1 to 10: the scripts of
    // the script spaces, by space type.
    std::array<std::vector<Text<256>>, 11> scriptLists;
};

struct GlobalConfigInfo { // the game uses record 1
    static constexpr std::string_view file = "GlobalConfigInfo.dat";
    u8 configId{};
    std::vector<Text<256>> carried1;
    std::vector<Text<256>> carried2;
    std::vector<Text<256>> carried3;
    std::vector<Text<256>> carried4;
    u32 carried5{};
    u32 carried6{};
    u16 carried7{};
    u32 carried8{};
    u32 carried9{};
    u32 carried10{};
    u32 carried11{};
    u32 carried12{};
    u32 carried13{};
    std::vector<u32> carried14;
    std::vector<u32> guildCreateConsumeGroups;
    u32 carried15{};
    GlobalConfigCustom custom;
    u32 carried16{};
    Text<65> defaultCVLanguage;
    std::vector<Text<256>> allowedCVLanguages;
    std::vector<u8> allowedLanguages; // the first is the default
};

struct LanguageConfigInfo {
    static constexpr std::string_view file = "LanguageConfigInfo.dat";
    u8 languageId{};
    Text<65> code; // compared with the locale of the device, ignoring case
    Text<65> description;
};

struct ClientCustomKeyInfo {
    static constexpr std::string_view file = "ClientCustomKeyInfo.dat";
    u8 customKey{};
    u8 carried1{};
    u32 maxLength{}; // in bytes; 0: no limit
    u8 commitToServer{};
};

struct SystemBroadcastInfo {
    static constexpr std::string_view file = "SystemBroadcastInfo.dat";
    u32 broadcastId{};
    std::vector<u32> tags;
    u32 stringId{}; // 0: not shown
};

struct CampaignTypeInfo {
    static constexpr std::string_view file = "CampaignTypeInfo.dat";
    u32 campaignTypeId{};
    Text<25> code;
    std::vector<RolePropertyPair> properties;
    std::vector<u32> tags;
    u32 nameStringId{};
    u32 descriptionStringId{};
};

struct CampaignScheduleInfo {
    static constexpr std::string_view file = "CampaignScheduleInfo.dat";
    u32 scheduleId{};
    u32 campaignType{};
    i32 beginTime{};
    i32 timeLength{};    // seconds
    Text<25> periodRule; // empty: a single window from beginTime on
    i32 periodParam{};
    i32 carried1{};
};

}

// A whole load chooses the voice language, unless there is one: the player's, else the default.
struct GlobalConfigInfoReader : Kelm::DataReaderEx<Config::GlobalConfigInfo, GlobalConfigInfoReader> {
    void index();
    void indexFailed(GlobalConfigInfoReader&) {}
};

// A whole load chooses the text language among the allowed ones: the player's, else that of the
// device, else the first. The global settings must be there before.
struct LanguageConfigInfoReader : Kelm::DataReaderEx<Config::LanguageConfigInfo, LanguageConfigInfoReader> {
    void index();
    void indexFailed(LanguageConfigInfoReader&) {}
};

struct ClientCustomKeyInfoReader : Kelm::DataReaderEx<Config::ClientCustomKeyInfo, ClientCustomKeyInfoReader> {};
struct SystemBroadcastInfoReader : Kelm::DataReaderEx<Config::SystemBroadcastInfo, SystemBroadcastInfoReader> {};

struct CampaignTypeInfoReader : Kelm::DataReaderEx<Config::CampaignTypeInfo, CampaignTypeInfoReader> {
    const std::vector<u32>& listCampaignByTag(u32 tag) const;
    const std::vector<u32>& listCampaignByProperty(u32 propertyId) const;

    void index();

private:
    std::map<u32, std::vector<u32>> byTag, byProperty;
};

struct CampaignScheduleInfoReader : Kelm::DataReaderEx<Config::CampaignScheduleInfo, CampaignScheduleInfoReader> {
    const std::vector<Record>& listScheduleByType(u32 campaignType) const;

    void index();

private:
    std::map<u32, std::vector<Record>> byType;
};

// Loud chat, the ranks of guild members, the kinds of player relationship.
#pragma once

#include "tables/reading/data_reader.h"

namespace Config {

struct LoudChatTypeInfo {
    static constexpr std::string_view file = "LoudChatTypeInfo.dat";
    u16 chatType{};
    u32 lengthLimit{};
    u32 broadcastPeriodMs{};
    std::vector<u32> demandGroups;
    std::vector<u32> consumeGroups;
    u32 reserved{};
};

struct GuildGradationInfo {
    static constexpr std::string_view file = "GuildGradationInfo.dat";
    u8 gradation{};
    u32 gradationValue{};
    u32 rights{}; // bits: 2 invite members and answer join requests, 4 expel, 8 change a gradation
};

struct PlayerRelationshipInfo {
    static constexpr std::string_view file = "PlayerRelationshipInfo.dat";
    u8 relationshipKind{};
    u8 relationshipFlag{};
    u32 relationshipValue{};
    u8 loadMemberBriefs{}; // not 0: with the member list come the members' nicknames and briefs
};

}

struct LoudChatTypeInfoReader : Kelm::DataReaderEx<Config::LoudChatTypeInfo, LoudChatTypeInfoReader> {};
struct GuildGradationInfoReader : Kelm::DataReaderEx<Config::GuildGradationInfo, GuildGradationInfoReader> {};
struct PlayerRelationshipInfoReader : Kelm::DataReaderEx<Config::PlayerRelationshipInfo, PlayerRelationshipInfoReader> {
};

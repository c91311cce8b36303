// What a raid on the matched opponent would bring and cost, for the player to see before it. The server decides
// what really happens. Without the rule or its phase there is nothing at stake, and a part whose formula fails
// is left out.
#pragma once

#include "model/script_records.h"

namespace Proto {

struct RolePropertyPair {
    u32 property{};
    i32 value{};
};

struct P_ZC_MatchScrambleTarget_Ack {
    static constexpr std::size_t onFailure = 3;
    u32 ruleId{}; // RankingScrambleInfo
    std::vector<u32> revengedRecords;
    u16 code{};
    u32 playerId{};
    Kelm::fields::Text<49> nickname;
    u8 carried1{};
    std::vector<FundPair> funds;
    u32 contention1{}, contention2{}, contention3{}; // for the formula of the score
    std::vector<RolePropertyPair> properties;
    std::vector<FundPair> fundCaps;
    i32 robRatio{}; // of a fund, in ten-thousandths
    i32 capRatio{}; // but no more than this of its cap
};

}

using ScrambleTarget = Proto::P_ZC_MatchScrambleTarget_Ack;

constexpr u32 ownScrambleRule = 1; // of RankingScrambleInfo: the one that players raid and defend by

// What a win brings: one entry for each fund, ascending.
std::vector<ResourceData> getScramblePlunderFund(const ScrambleTarget& target, u8 phase);
// Reputation: the player's when the phase is lost, negated; the opponent's when it is won.
int getScrambleChallengeOffenseOffset(const ScrambleTarget& target, u8 phase);
int getScrambleChallengeDefenceOffset(const ScrambleTarget& target, u8 phase);

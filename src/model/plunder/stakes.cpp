#include "model/plunder/stakes.h"

#include "framework/numbers.h"
#include "model/economy/formulas.h"
#include "model/economy/property_set.h"
#include "tables/groups.h"
#include "tables/ranking.h"
#include "tables/system.h"

#include <optional>

namespace {

using Funds = std::map<u16, i64>;
enum class Outcome { lost, won }; // by the player, who attacks

struct Shares {
    Funds own, opponent;
};

// Null when the rule has no such phase.
const Config::RankingScrambleChallengeRule* challengeOf(const Config::RankingScrambleInfo* rule,
                                                        const ScrambleTarget& target, u8 phase) {
    if (!rule || phase >= rule->sequences.size())
        return nullptr;
    const Config::RankingScrambleSequence& sequence = rule->sequences[phase];
    return target.revengedRecords.empty() ? &sequence.challengeRule : &sequence.secondChallengeRule;
}

std::optional<i64> lastValueOf(const std::vector<Proto::FundPair>& funds, u16 fund) {
    std::optional<i64> value;
    for (const Proto::FundPair& pair : funds)
        if (pair.fundType == fund)
            value = pair.value;
    return value;
}

int sumFromCurrentTarget(const ScrambleTarget& target, const std::vector<u16>& funds,
                         const std::vector<u32>& properties) {
    i64 sum = 0;
    for (const Proto::FundPair& pair : target.funds)
        sum += i64(pair.value) * std::ranges::count(funds, pair.fundType);
    for (const Proto::RolePropertyPair& pair : target.properties)
        sum += i64(pair.value) * std::ranges::count(properties, pair.property);
    return saturate(sum);
}

int sumFromPlayer(const std::vector<u16>& funds, const std::vector<u32>& properties) {
    const Property_Set& player = Property_Set::getInstance();
    i64 sum = player.getRoleProperty(properties);
    for (const u16 fund : funds)
        sum += player.getRoleFund(fund);
    return saturate(sum);
}

// What the robbed amount is exchanged for.
std::optional<int> checkRobFundByRule(const ScrambleTarget& target, const Config::RankingScrambleRobConfig& rob) {
    const auto held = lastValueOf(target.funds, rob.robbedFundId);
    if (!held)
        return std::nullopt;
    i64 amount = target.robRatio * *held / 10'000;
    if (const auto cap = lastValueOf(target.fundCaps, rob.robbedFundId))
        amount = std::min(amount, target.capRatio * *cap / 10'000);
    const int robbed = saturate(amount);
    const auto exchange = computeFundExchange(rob.exchangeRuleId, rob.exchangeParam, 0, robbed, robbed);
    return exchange ? std::optional(exchange->amount) : std::nullopt;
}

void addFundAwards(Funds& funds, const Groups& groups, i64 score, const std::set<u16>& related) {
    if (score == 0)
        return;
    for (const u32 id : groups)
        if (const auto group = AwardGroupInfoReader::getInstance().getItem(id))
            for (const Config::AwardGenerateItem& item : group->items)
                if (const auto* award = item.key.get_if<Config::item::Fund>(); award && related.contains(award->fund))
                    funds[award->fund] += saturatedProduct(score, item.count);
}

// Each side has a score, and gets its awards so many times.
void checkChallengeFundByEntry(const ScrambleTarget& target, const Config::RankingScrambleRewardEntry& entry,
                               Outcome outcome, const std::set<u16>& related, Shares& shares) {
    const bool won = outcome == Outcome::won;
    const Groups& ownAwards = won ? entry.attackerWinGroups : entry.attackerLossGroups;
    const Groups& opponentAwards = won ? entry.defenderLossGroups : entry.defenderWinGroups;
    if (ownAwards.empty() && opponentAwards.empty())
        return;

    const auto settings = GlobalConfigInfoReader::getInstance().getItem(1);
    const int bonus = won && settings ? settings->custom.challengeAssessValue : 0;
    i64 ownScore = i64(entry.baseScore) + sumFromPlayer({}, entry.properties);
    i64 opponentScore = i64(entry.baseScore) + sumFromCurrentTarget(target, {}, entry.properties);
    for (const Config::RankingScrambleMethodRule& method : entry.methods) {
        const auto scores =
            computeScoreContend(method.methodId, method.methodValue, sumFromPlayer(method.funds, method.properties),
                                sumFromCurrentTarget(target, method.funds, method.properties), target.contention2,
                                target.contention1, won, bonus, target.contention3);
        if (!scores)
            return;
        ownScore += scores->first;
        opponentScore += scores->second;
    }
    addFundAwards(shares.own, ownAwards, ownScore, related);
    addFundAwards(shares.opponent, opponentAwards, opponentScore, related);
}

Shares rewardsOf(const Config::RankingScrambleInfo& rule, const Config::RankingScrambleChallengeRule& challenge,
                 const ScrambleTarget& target, Outcome outcome) {
    const std::set<u16> related = RankingScrambleInfoReader::checkRobRelatedFund(rule);
    Shares shares;
    for (const Config::RankingScrambleRewardEntry& entry : challenge.rewards)
        checkChallengeFundByEntry(target, entry, outcome, related, shares);
    return shares;
}

i64 reputationAtStake(const ScrambleTarget& target, u8 phase, Outcome outcome, Funds Shares::*side) {
    const auto rule = RankingScrambleInfoReader::getInstance().getItem(ownScrambleRule);
    const auto* challenge = challengeOf(rule.get(), target, phase);
    return challenge ? Kelm::valueOf(rewardsOf(*rule, *challenge, target, outcome).*side, rule->robFundId) : 0;
}

}

std::vector<ResourceData> getScramblePlunderFund(const ScrambleTarget& target, u8 phase) {
    const auto rule = RankingScrambleInfoReader::getInstance().getItem(target.ruleId);
    const auto* challenge = challengeOf(rule.get(), target, phase);
    if (!challenge)
        return {};

    Funds gains = rewardsOf(*rule, *challenge, target, Outcome::won).own;
    for (const Config::RankingScrambleRobConfig& rob : challenge->robs)
        if (const auto gain = checkRobFundByRule(target, rob))
            gains[rob.gainedFundId] += *gain;

    Resources list;
    for (const auto& [fund, amount] : gains)
        addResourceAsFundValue(list, fund, saturate(amount));
    return list;
}

int getScrambleChallengeOffenseOffset(const ScrambleTarget& target, u8 phase) {
    return saturate(-reputationAtStake(target, phase, Outcome::lost, &Shares::own));
}

int getScrambleChallengeDefenceOffset(const ScrambleTarget& target, u8 phase) {
    return saturate(reputationAtStake(target, phase, Outcome::won, &Shares::opponent));
}

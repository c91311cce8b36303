/*
 * Instantiates the codecs of the ranking and engagement tables and gathers the funds that a
 * scramble rule touches.
 */
#include "tables/ranking.h"

#include "tables/reading/data_reader_codec.h"

template struct Kelm::TableCodec<Config::RankingScrambleInfo>;
template struct Kelm::TableCodec<Config::CombatEngageRuleInfo>;
template struct Kelm::TableCodec<Config::FieldImplementTypeInfo>;
template struct Kelm::TableCodec<Config::EngageDecisionOptionTypeInfo>;

std::set<u16> RankingScrambleInfoReader::checkRobRelatedFund(const Config::RankingScrambleInfo& rule) {
    std::set<u16> funds{rule.robFundId};
    // Takes both challenge rules of a phase, whether or not the second one applies. Robs of {3, 5}
    // and {5, 3} add just 3 and 5; an id of 0 isn't filtered out.
    for (const auto& sequence : rule.sequences)
        for (const auto* challenge : {&sequence.challengeRule, &sequence.secondChallengeRule})
            for (const auto& rob : challenge->robs)
                funds.insert({rob.robbedFundId, rob.gainedFundId});
    return funds;
}

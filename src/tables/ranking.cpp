#include "tables/ranking.h"

#include "tables/data_reader_codec.h"

template class Kelm::DataReader<Config::RankingScrambleInfo>;
template class Kelm::DataReader<Config::CombatEngageRuleInfo>;
template class Kelm::DataReader<Config::FieldImplementTypeInfo>;
template class Kelm::DataReader<Config::EngageDecisionOptionTypeInfo>;

std::set<u16> RankingScrambleInfoReader::checkRobRelatedFund(const Config::RankingScrambleInfo& rule) {
    std::set<u16> funds{rule.robFundId};
    for (const auto& sequence : rule.sequences)
        for (const auto* challenge : {&sequence.challengeRule, &sequence.secondChallengeRule})
            for (const auto& rob : challenge->robs)
                funds.insert({rob.robbedFundId, rob.gainedFundId});
    return funds;
}

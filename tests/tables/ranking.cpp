#include "tables/ranking.h"

#include "tables/fixture.h"

TEST(RankingScrambleInfo, namesTheFundsThatARuleTouches) {
    Config::RankingScrambleInfo rule{.robFundId = 5};
    EXPECT_EQ(RankingScrambleInfoReader::checkRobRelatedFund(rule), std::set<u16>{5});

    const Config::RankingScrambleSequence first{.challengeRule = {.robs = {{1, 2}, {1, 5}}}};
    const Config::RankingScrambleSequence second{.secondChallengeRule = {.robs = {{3, 4}}}};
    rule.sequences = {first, second};
    EXPECT_EQ(RankingScrambleInfoReader::checkRobRelatedFund(rule), (std::set<u16>{1, 2, 3, 4, 5}));
}

TEST(RankingScrambleInfo, takes22BytesForAnEmptySequence) {
    const auto table = [](std::size_t sequences) {
        return Kelm::writeTable<Config::RankingScrambleInfo>(
                   {{.sequences = std::vector<Config::RankingScrambleSequence>(sequences)}})
            .size();
    };
    EXPECT_EQ(table(2) - table(1), 22u);
}

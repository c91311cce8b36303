#include "card_test.h"

namespace {

using CardCurves = CardTest; // the curve of a card's own level: 0, 0, 100, 200, 400

TEST_F(CardCurves, SumWhatLevelsNeedAndNeverLeaveTheCurve) {
    struct Case {
        const char* reason;
        i64 from, to, needed;
    };
    for (const Case& c : std::initializer_list<Case>{{"one level", 2, 3, 200},
                                                     {"several", 1, 4, 700},
                                                     {"downwards", 3, 2, 0},
                                                     {"beyond the end", 4, 5, -1},
                                                     {"to a negative level", -2, -1, -1},
                                                     {"from far below", INT_MIN, 2, 100},
                                                     {"from far above", INT_MAX, 2, 0}})
        EXPECT_EQ(getCardNeedExp(10, 1, c.from, c.to), c.needed) << c.reason;
    EXPECT_EQ(getCardNeedExp(10, 2, 0, 1), -1) << "no curve";
    EXPECT_EQ(getFacultyEarnedTotalExp(10, 1, 3, INT_MAX, 1), i64(INT_MAX) + 300);
}

TEST_F(CardCurves, LeadFromExperienceToALevel) {
    struct Case {
        const char* reason;
        i64 experience;
        int from, level;
    };
    for (const Case& c : std::initializer_list<Case>{{"levels that need nothing are passed", 0, 0, 1},
                                                     {"one short", 99, 1, 1},
                                                     {"exactly enough", 300, 1, 3},
                                                     {"a loss", -30, 2, 1},
                                                     {"the curve ends", 100'000, 1, 4},
                                                     {"a level beyond it stays", 5, INT_MAX, INT_MAX},
                                                     {"but falls onto it", -1, INT_MAX, 3},
                                                     {"a negative level", 100, INT_MIN, 2}})
        EXPECT_EQ(getFacultyExcpetLevelForExp(10, 1, c.experience, c.from), c.level) << c.reason;
    EXPECT_EQ(getFacultyExcpetLevelForExp(99, 1, 0, 0), -1);
}

TEST_F(CardCurves, GiveAMissingFacultyItsLevelAndOnlyOwnCardsATrend) {
    const Proto::CapsuleQueryDesc foreign{10, 1, {{5, 4, 2}}};
    EXPECT_EQ(storeCarryStatus(foreign.card(), 6), (Faculty{6, 3, 1, 0}));
    EXPECT_EQ(storeQuaryStatus(foreign.card(), 6), (Faculty{6, 0, 1, 0}));
    EXPECT_EQ(storeCarryStatus(foreign.card(), 5), (Faculty{5, 4, 2, 0}));
    EXPECT_EQ(getFacultyLevelFrom(foreign, 5), 2);
    EXPECT_EQ(getFacultyLevelFrom(foreign, 6), 0);
    EXPECT_EQ(getFacultyTrendFrom(foreign, 5), 4);
    EXPECT_EQ(getFacultyTrendFrom(foreign, 6), -1);
}

}

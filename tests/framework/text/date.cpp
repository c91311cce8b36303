#include "framework/text/date.h"

#include <gtest/gtest.h>
#include <iomanip>
#include <sstream>

using namespace Kelm;

namespace {

struct DateTest : testing::Test {
    DateTest() {
        setenv("TZ", "UTC-8", 1); // eight hours ahead
        tzset();
    }
};

TEST_F(DateTest, writesLocalTime) {
    const DateTime time(1709593689);
    std::ostringstream text;
    text << std::setfill('x') << time;
    EXPECT_EQ(text.str(), "2024-03-05 07:08:09");
    EXPECT_EQ(static_cast<i64>(time), 1709593689);
    EXPECT_EQ(toText(DateTime(-5)), "2050-01-01 00:00:00");
    EXPECT_EQ(toText(DateTime(4102444800)), "2100-01-01 08:00:00") << "seconds beyond 32 bits";
    EXPECT_EQ(toText(Date(33, 1, 2)), "0033-01-02");
    EXPECT_EQ(static_cast<i64>(Time(1, 0, 1)), 86'400 - 8 * 3600 + 3601);
}

TEST_F(DateTest, readsNumbersBetweenAnyCharacters) {
    EXPECT_EQ(parseDateTime("2024-03-05 07:08:09"), DateTime(Date(2024, 3, 5), Time(7, 8, 9)));
    EXPECT_EQ(parseDate("2024/3"), Date(2024, 3, 0));
    EXPECT_EQ(parseTime(""), Time());
}

TEST_F(DateTest, findsTheHeadsOfPeriods) {
    const DateTime december(Date(2023, 12, 31), Time(23, 59, 59)), may(Date(2024, 5, 9), Time(1, 2, 3));
    EXPECT_EQ(toText(Wrap::getHeadOfThisYear(may)), "2024-01-01 00:00:00");
    EXPECT_EQ(toText(Wrap::getHeadOfNextYear(may)), "2025-01-01 00:00:00");
    EXPECT_EQ(toText(Wrap::getHeadOfThisMonth(december)), "2023-12-01 00:00:00");
    EXPECT_EQ(toText(Wrap::getHeadOfNextMonth(december)), "2024-01-01 00:00:00");
    EXPECT_EQ(toText(Wrap::getHeadOfNextMonth(may)), "2024-06-01 00:00:00");
}

TEST_F(DateTest, findsTheResetsAroundAMoment) {
    const i64 midnight(Date(2024, 3, 5)), day = 86'400, offset = 3600;
    struct Case {
        const char* reason;
        i64 now, last, next;
    };
    const Case cases[] = {
        {"before it", 3599, 3600 - day, 3600},
        {"exactly then, neither", 3600, 3600 - day, 3600 + day},
        {"after it", 3601, 3600, 3600 + day},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(Wrap::getLastResetTime(midnight + c.now, offset), midnight + c.last) << c.reason;
        EXPECT_EQ(Wrap::getNextResetTime(midnight + c.now, offset), midnight + c.next) << c.reason;
    }
}

}

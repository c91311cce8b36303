#include "framework/toolbox/parameter_value.h"

#include <gtest/gtest.h>

using namespace Kelm;

namespace {

TEST(ParameterValue, convertsIntoItsKind) {
    setenv("TZ", "UTC", 1);
    tzset();
    struct Case {
        ParameterValue::Kind kind;
        const char *ofText, *ofDouble, *ofDate;
        i64 integer; // of that date
    };
    const Case cases[] = {
        {ParameterValue::INTEGER, "-2024", "1", "1709596800", 1709596800},
        {ParameterValue::UNSIGNED, "18446744073709549592", "1", "1709596800", 1709596800},
        {ParameterValue::DOUBLE, "-2024.5", "1.75", "1.7096e+09", 1709596800},
        {ParameterValue::TEXT, "-2024.5", "1.75", "2024-03-05", 2024},
        {ParameterValue::DATE_TIME, "2024-05-06 07:08:09", "1970-01-01 00:00:01", "2024-03-05 00:00:00", 1709596800},
        {ParameterValue::DATE, "2024-05-06", "1970-01-01", "2024-03-05", 1709596800},
        {ParameterValue::TIME, "07:08:09", "00:00:01", "00:00:00", 1709596800},
    };
    for (const Case& c : cases) {
        ParameterValue value(c.kind);
        std::string text;
        value.setValue(c.kind == ParameterValue::TIME   ? "7:8:9"
                       : c.kind >= ParameterValue::DATE ? "2024/5/6 7:8:9"
                                                        : "-2024.5");
        value.getValue(text);
        EXPECT_EQ(text, c.ofText) << c.kind;
        value.setDouble(1.75);
        value.getValue(text);
        EXPECT_EQ(text, c.ofDouble) << c.kind;
        value.setValue(Date(2024, 3, 5));
        value.getValue(text);
        EXPECT_EQ(text, c.ofDate) << c.kind;
        EXPECT_EQ(value.getInteger(), c.integer) << c.kind;
        Date date;
        value.getValue(date);
        EXPECT_EQ(date, Date(2024, 3, 5)) << c.kind;
    }
    ParameterValue number(ParameterValue::INTEGER);
    number.setDouble(1e300);
    EXPECT_EQ(number.getInteger(), std::numeric_limits<i64>::max());
}

}

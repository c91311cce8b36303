// A value that converts between numbers, texts and dates. Its kind is fixed when it is made; what is
// set later is converted into that kind. Dates count as seconds since 1970.
#pragma once

#include "framework/text/date.h"
#include "framework/types.h"

#include <string>
#include <variant>

namespace Kelm {

class ParameterValue {
public:
    enum Kind { INTEGER, UNSIGNED, DOUBLE, TEXT, DATE, TIME, DATE_TIME };

    explicit ParameterValue(Kind kind);

    i64 getInteger() const;
    u64 getIntegerU() const;
    double getDouble() const;
    void getValue(std::string& text) const;
    void getValue(Date& date) const { date = getDateTime(&parseDateOnly); }
    void getValue(Time& time) const { time = getDateTime(&parseTimeOnly); }
    void getValue(DateTime& time) const { time = getDateTime(&parseDateTime); }

    void setInteger(i64 value) { setNumber(value); }
    void setIntegerU(u64 value) { setNumber(value); }
    void setDouble(double value) { setNumber(value); }
    void setValue(const std::string& text);
    void setValue(const Date& date) { setSeconds(static_cast<i64>(date), toText(date)); }
    void setValue(const Time& time) { setSeconds(static_cast<i64>(time), toText(time)); }
    void setValue(const DateTime& time) { setSeconds(static_cast<i64>(time), toText(time)); }

private:
    static DateTime parseDateOnly(const char* text) { return DateTime(parseDate(text), {}); }
    static DateTime parseTimeOnly(const char* text) { return DateTime({}, parseTime(text)); }
    DateTime getDateTime(DateTime (*parse)(const char*)) const;
    void setNumber(std::variant<i64, u64, double> number);
    void setSeconds(i64 seconds, const std::string& text);

    Kind kind;
    std::variant<i64, u64, double, std::string, DateTime> value;
};

}

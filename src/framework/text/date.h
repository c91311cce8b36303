// Calendar values in local time, their texts ("2024-03-05 07:08:09"), and the moments at which days,
// months and years begin.
#pragma once

#include "framework/types.h"

#include <compare>
#include <iosfwd>
#include <string>

namespace Kelm {

struct Date {
    u16 year = 1970;
    u8 month = 1, day = 1; // both from 1

    Date() = default;
    Date(u16 year, u8 month, u8 day) : year(year), month(month), day(day) {}
    explicit Date(i64 seconds);
    explicit operator i64() const; // its local midnight in seconds since 1970
    auto operator<=>(const Date&) const = default;
};

struct Time {
    u8 hour = 0, minute = 0, second = 0;

    Time() = default;
    Time(u8 hour, u8 minute, u8 second) : hour(hour), minute(minute), second(second) {}
    explicit Time(i64 seconds);
    explicit operator i64() const; // on 2 January 1970
    auto operator<=>(const Time&) const = default;
};

struct DateTime : Date, Time {
    DateTime() = default;
    DateTime(Date date, Time time) : Date(date), Time(time) {}
    explicit DateTime(i64 seconds); // 2050-01-01 00:00:00 for a negative number
    explicit operator i64() const;
    auto operator<=>(const DateTime&) const = default;
};

std::ostream& operator<<(std::ostream& stream, const Date& date);
std::ostream& operator<<(std::ostream& stream, const Time& time);
std::ostream& operator<<(std::ostream& stream, const DateTime& time);

std::string toText(const Date& date);
std::string toText(const Time& time);
std::string toText(const DateTime& time);

// Decimal numbers with any single character between them; missing ones are 0.
Date parseDate(const char* text);
Time parseTime(const char* text);
DateTime parseDateTime(const char* text);

}

namespace Wrap {

Kelm::DateTime getHeadOfThisYear(const Kelm::DateTime& time);
Kelm::DateTime getHeadOfNextYear(const Kelm::DateTime& time);
Kelm::DateTime getHeadOfThisMonth(const Kelm::DateTime& time);
Kelm::DateTime getHeadOfNextMonth(const Kelm::DateTime& time);

// The daily resets around a moment, `offset` seconds after local midnight. A reset that happens at
// this very moment is neither the last nor the next one.
i64 getLastResetTime(i64 seconds, i64 offset);
i64 getNextResetTime(i64 seconds, i64 offset);

}

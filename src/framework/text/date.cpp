#include "framework/text/date.h"

#include "framework/bytes/stream.h"

#include <array>
#include <cstdio>
#include <ctime>
#include <ostream>

namespace Kelm {
namespace {

std::tm localTime(i64 seconds) {
    const std::time_t time = seconds;
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

i64 toSeconds(int year, int month, int day, int hour, int minute, int second) {
    std::tm local{};
    local.tm_year = year - 1900;
    local.tm_mon = month - 1;
    local.tm_mday = day;
    local.tm_hour = hour;
    local.tm_min = minute;
    local.tm_sec = second;
    return std::mktime(&local);
}

}

Date::Date(i64 seconds) {
    const std::tm local = localTime(seconds);
    year = static_cast<u16>(local.tm_year + 1900);
    month = static_cast<u8>(local.tm_mon + 1);
    day = static_cast<u8>(local.tm_mday);
}

Time::Time(i64 seconds) {
    const std::tm local = localTime(seconds);
    hour = static_cast<u8>(local.tm_hour);
    minute = static_cast<u8>(local.tm_min);
    second = static_cast<u8>(local.tm_sec);
}

DateTime::DateTime(i64 seconds) : Date(2050, 1, 1) {
    const std::time_t time = seconds;
    std::tm local;
    if (seconds >= 0 && localtime_r(&time, &local)) // it fails for years beyond its range
        *this = DateTime(Date(seconds), Time(seconds));
}

Date::operator i64() const { return toSeconds(year, month, day, 0, 0, 0); }
Time::operator i64() const { return toSeconds(1970, 1, 2, hour, minute, second); }
DateTime::operator i64() const { return toSeconds(year, month, day, hour, minute, second); }

std::string toText(const Date& date) { return formatText("%04d-%02d-%02d", date.year, date.month, date.day); }
std::string toText(const Time& time) { return formatText("%02d:%02d:%02d", time.hour, time.minute, time.second); }
std::string toText(const DateTime& time) {
    return toText(static_cast<const Date&>(time)) + " " + toText(static_cast<const Time&>(time));
}

std::ostream& operator<<(std::ostream& stream, const Date& date) { return stream << toText(date); }
std::ostream& operator<<(std::ostream& stream, const Time& time) { return stream << toText(time); }
std::ostream& operator<<(std::ostream& stream, const DateTime& time) { return stream << toText(time); }

static std::array<int, 6> numbersIn(const char* text) {
    std::array<int, 6> n{};
    std::sscanf(text, "%d%*c%d%*c%d%*c%d%*c%d%*c%d", &n[0], &n[1], &n[2], &n[3], &n[4], &n[5]);
    return n;
}

Date parseDate(const char* text) {
    const auto n = numbersIn(text);
    return Date(n[0], n[1], n[2]);
}
Time parseTime(const char* text) {
    const auto n = numbersIn(text);
    return Time(n[0], n[1], n[2]);
}
DateTime parseDateTime(const char* text) {
    const auto n = numbersIn(text);
    return {Date(n[0], n[1], n[2]), Time(n[3], n[4], n[5])};
}

}

namespace Wrap {

using Kelm::Date;
using Kelm::DateTime;

DateTime getHeadOfThisYear(const DateTime& time) { return DateTime(Date(time.year, 1, 1), {}); }
DateTime getHeadOfNextYear(const DateTime& time) { return DateTime(Date(time.year + 1, 1, 1), {}); }
DateTime getHeadOfThisMonth(const DateTime& time) { return DateTime(Date(time.year, time.month, 1), {}); }

DateTime getHeadOfNextMonth(const DateTime& time) {
    return time.month >= 12 ? getHeadOfNextYear(time) : DateTime(Date(time.year, time.month + 1, 1), {});
}

constexpr i64 day = 86'400;

i64 getLastResetTime(i64 seconds, i64 offset) {
    const i64 midnight(Date{seconds});
    return midnight + offset - (seconds - midnight > offset ? 0 : day);
}

i64 getNextResetTime(i64 seconds, i64 offset) {
    const i64 midnight(Date{seconds});
    return midnight + offset + (seconds - midnight < offset ? 0 : day);
}

}

#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Kwy {

// A length of time in ticks of 100 ns; may be negative. Sums beyond 64 bits stop at the limit.
struct TimeSpan {
    static constexpr std::int64_t TICKS_PER_SECOND = 10'000'000;

    std::int64_t ticks = 0;

    static TimeSpan FromSeconds(double seconds);
    static TimeSpan FromMinutes(double minutes) { return FromSeconds(minutes * 60); }
    static TimeSpan FromHours(double hours) { return FromSeconds(hours * 3600); }
    static TimeSpan FromDays(double days) { return FromSeconds(days * 86400); }

    // The pieces as on a clock, each with the sign of the whole.
    int Days() const;
    int Hours() const;   // 0 to 23
    int Minutes() const; // 0 to 59
    int Seconds() const; // 0 to 59

    double TotalSeconds() const { return double(ticks) / TICKS_PER_SECOND; }
    double TotalMinutes() const { return TotalSeconds() / 60; }
    double TotalHours() const { return TotalSeconds() / 3600; }
    double TotalDays() const { return TotalSeconds() / 86400; }

    auto operator<=>(const TimeSpan&) const = default;
    TimeSpan operator-() const;
    TimeSpan operator+(TimeSpan other) const;
    TimeSpan operator-(TimeSpan other) const;
};

enum class DateKind { NONE, UTC, LOCAL };

// The pieces of a date as calendars write them.
struct DateFields {
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
};

// A moment in ticks of 100 ns since the year 1, with the kind of clock that it was read from. Dates
// are compared by their ticks alone.
struct DateTime {
    std::int64_t ticks = 0;
    DateKind kind = DateKind::NONE;

    static DateTime From(const DateFields& fields, DateKind kind = DateKind::NONE); // ArgumentError
    static DateTime FromUnixSeconds(double seconds);                                // UTC
    double UnixSeconds() const;

    DateFields Fields() const;
    int DayOfWeek() const; // 0 is Sunday
    DateTime Date() const; // the same day at midnight

    // Past the ends of the calendar (year 1 to 9999) a date stays at the end.
    DateTime operator+(TimeSpan span) const;
    DateTime operator-(TimeSpan span) const { return *this + -span; }
    TimeSpan operator-(DateTime other) const { return TimeSpan{ticks} - TimeSpan{other.ticks}; }
    DateTime AddMonths(int months) const;
    std::strong_ordering operator<=>(DateTime other) const { return ticks <=> other.ticks; }
    bool operator==(DateTime other) const { return ticks == other.ticks; }
};

// "MM/dd/yyyy HH:mm:ss", the form in which records are saved.
std::string DateText(DateTime date);
// Reads that form and dates that begin with the year ("2026-05-01", "2026/05/01"), also with
// one-digit fields. The time may be missing, or end with a fraction and a zone ("Z", "+02:00": then
// the result is UTC). A FormatError for anything else.
DateTime ParseDate(std::string_view text);
std::optional<DateTime> TryParseDate(std::string_view text);

} // namespace Kwy

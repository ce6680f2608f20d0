#include "base/Dates.h"

#include "base/Errors.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <limits>

namespace Kwy {

namespace {

constexpr std::int64_t TICKS_PER_DAY = 86400 * TimeSpan::TICKS_PER_SECOND;
constexpr std::int64_t DAYS_TO_1970 = 719162; // from the year 1
constexpr std::int64_t DAYS_TO_10000 = 3652059;
constexpr std::int64_t LAST_TICK = DAYS_TO_10000 * TICKS_PER_DAY - 1;

std::chrono::year_month_day CalendarDay(std::int64_t ticks) {
    return std::chrono::sys_days(std::chrono::days(ticks / TICKS_PER_DAY - DAYS_TO_1970));
}

std::int64_t TicksOf(std::chrono::year_month_day day) {
    const auto since1970 = std::chrono::sys_days(day).time_since_epoch();
    return (since1970.count() + DAYS_TO_1970) * TICKS_PER_DAY;
}

bool IsValid(const DateFields& fields) {
    const auto within = [](int value, int low, int high) { return value >= low && value <= high; };
    const std::chrono::year_month_day day(std::chrono::year(fields.year),
                                          std::chrono::month(unsigned(fields.month)),
                                          std::chrono::day(unsigned(fields.day)));
    return within(fields.year, 1, 9999) && within(fields.month, 1, 12) &&
           within(fields.day, 1, 31) && day.ok() && within(fields.hour, 0, 23) &&
           within(fields.minute, 0, 59) && within(fields.second, 0, 59);
}

std::int64_t TicksOf(const DateFields& fields) {
    const std::chrono::year_month_day day(std::chrono::year(fields.year),
                                          std::chrono::month(unsigned(fields.month)),
                                          std::chrono::day(unsigned(fields.day)));
    const std::int64_t seconds = fields.hour * 3600 + fields.minute * 60 + fields.second;
    return TicksOf(day) + seconds * TimeSpan::TICKS_PER_SECOND;
}

// Reads a text piece by piece. Each step says whether it found what it looked for.
struct DateScanner {
    std::string_view rest;

    bool Take(char wanted) {
        if (!rest.starts_with(wanted))
            return false;
        rest.remove_prefix(1);
        return true;
    }

    bool Number(int& value, std::size_t leastDigits, std::size_t mostDigits) {
        std::size_t count = 0;
        for (value = 0; count < rest.size() && rest[count] >= '0' && rest[count] <= '9'; ++count)
            if (count < mostDigits)
                value = value * 10 + (rest[count] - '0');
        rest.remove_prefix(count);
        return count >= leastDigits && count <= mostDigits;
    }

    // Digits behind the point as ticks; those beyond a tick are dropped.
    bool Fraction(std::int64_t& ticks) {
        const std::size_t before = rest.size();
        std::int64_t unit = TimeSpan::TICKS_PER_SECOND;
        for (; !rest.empty() && rest[0] >= '0' && rest[0] <= '9'; rest.remove_prefix(1))
            ticks += (rest[0] - '0') * (unit /= 10);
        return rest.size() < before;
    }

    bool Date(DateFields& fields) {
        constexpr std::size_t YEAR_DIGITS = 4;
        if (rest.find_first_of("-/") == YEAR_DIGITS) {
            const char between = rest[YEAR_DIGITS];
            return Number(fields.year, 4, 4) && Take(between) && Number(fields.month, 1, 2) &&
                   Take(between) && Number(fields.day, 1, 2);
        }
        return Number(fields.month, 1, 2) && Take('/') && Number(fields.day, 1, 2) && Take('/') &&
               Number(fields.year, 4, 4);
    }

    bool Time(DateFields& fields, std::int64_t& fraction) {
        if (!Number(fields.hour, 1, 2) || !Take(':') || !Number(fields.minute, 1, 2))
            return false;
        if (!Take(':'))
            return true;
        return Number(fields.second, 1, 2) && (!Take('.') || Fraction(fraction));
    }

    // "Z", "+02:00" or "-05:30".
    bool Zone(TimeSpan& offset) {
        if (Take('Z') || Take('z'))
            return true;
        const bool behind = rest.starts_with('-');
        int hours = 0, minutes = 0;
        if (!Take(behind ? '-' : '+') || !Number(hours, 2, 2) || !Take(':') ||
            !Number(minutes, 2, 2) || hours > 14 || minutes > 59)
            return false;
        offset = TimeSpan::FromMinutes(hours * 60 + minutes);
        if (behind)
            offset = -offset;
        return true;
    }
};

} // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) {
    constexpr double END = 9223372036854775808.0; // the first that no longer fits
    const double ticks = std::round(seconds * TICKS_PER_SECOND);
    if (std::isnan(ticks))
        return {0};
    if (std::abs(ticks) >= END)
        return {ticks < 0 ? std::numeric_limits<std::int64_t>::min()
                          : std::numeric_limits<std::int64_t>::max()};
    return {std::int64_t(ticks)};
}

int TimeSpan::Days() const {
    return int(ticks / TICKS_PER_DAY);
}

int TimeSpan::Hours() const {
    return int(ticks / (3600 * TICKS_PER_SECOND) % 24);
}

int TimeSpan::Minutes() const {
    return int(ticks / (60 * TICKS_PER_SECOND) % 60);
}

int TimeSpan::Seconds() const {
    return int(ticks / TICKS_PER_SECOND % 60);
}

TimeSpan TimeSpan::operator-() const {
    return TimeSpan{0} - *this;
}

TimeSpan TimeSpan::operator+(TimeSpan other) const {
    std::int64_t sum = 0;
    if (__builtin_add_overflow(ticks, other.ticks, &sum))
        return {ticks < 0 ? std::numeric_limits<std::int64_t>::min()
                          : std::numeric_limits<std::int64_t>::max()};
    return {sum};
}

TimeSpan TimeSpan::operator-(TimeSpan other) const {
    std::int64_t difference = 0;
    if (__builtin_sub_overflow(ticks, other.ticks, &difference))
        return {ticks < 0 ? std::numeric_limits<std::int64_t>::min()
                          : std::numeric_limits<std::int64_t>::max()};
    return {difference};
}

DateTime DateTime::From(const DateFields& fields, DateKind kind) {
    if (!IsValid(fields))
        throw ArgumentError(fmt::format("there is no date {}-{}-{} {}:{}:{}", fields.year,
                                        fields.month, fields.day, fields.hour, fields.minute,
                                        fields.second));
    return {TicksOf(fields), kind};
}

DateTime DateTime::FromUnixSeconds(double seconds) {
    // Whole seconds and the rest are converted separately: a double would round their sum in ticks.
    const double whole = std::floor(seconds);
    return DateTime{DAYS_TO_1970 * TICKS_PER_DAY, DateKind::UTC} + TimeSpan::FromSeconds(whole) +
           TimeSpan::FromSeconds(seconds - whole);
}

double DateTime::UnixSeconds() const {
    return TimeSpan{ticks - DAYS_TO_1970 * TICKS_PER_DAY}.TotalSeconds();
}

DateFields DateTime::Fields() const {
    const std::chrono::year_month_day day = CalendarDay(ticks);
    const TimeSpan time = {ticks % TICKS_PER_DAY};
    return {int(day.year()),          int(unsigned(day.month())),
            int(unsigned(day.day())), time.Hours(),
            time.Minutes(),           time.Seconds()};
}

int DateTime::DayOfWeek() const {
    return int((ticks / TICKS_PER_DAY + 1) % 7); // the year 1 began on a Monday
}

DateTime DateTime::Date() const {
    return {ticks - ticks % TICKS_PER_DAY, kind};
}

DateTime DateTime::operator+(TimeSpan span) const {
    const std::int64_t sum = (TimeSpan{ticks} + span).ticks;
    return {std::clamp<std::int64_t>(sum, 0, LAST_TICK), kind};
}

DateTime DateTime::AddMonths(int months) const {
    const std::chrono::year_month_day day = CalendarDay(ticks);
    const std::int64_t count =
        std::int64_t(int(day.year())) * 12 + unsigned(day.month()) - 1 + months;
    if (count < 12)
        return {0, kind};
    if (count >= 10000 * 12)
        return {LAST_TICK, kind};
    const std::chrono::year_month month(std::chrono::year(int(count / 12)),
                                        std::chrono::month(unsigned(count % 12 + 1)));
    const std::chrono::day last = (month / std::chrono::last).day();
    return {TicksOf(month / std::min(day.day(), last)) + ticks % TICKS_PER_DAY, kind};
}

std::string DateText(DateTime date) {
    const DateFields at = date.Fields();
    return fmt::format("{:02}/{:02}/{:04} {:02}:{:02}:{:02}", at.month, at.day, at.year, at.hour,
                       at.minute, at.second);
}

DateTime ParseDate(std::string_view text) {
    const std::optional<DateTime> date = TryParseDate(text);
    if (!date)
        throw FormatError(fmt::format("\"{}\" is no date", text.substr(0, 100)));
    return *date;
}

std::optional<DateTime> TryParseDate(std::string_view text) {
    while (text.starts_with(' '))
        text.remove_prefix(1);
    while (text.ends_with(' '))
        text.remove_suffix(1);
    DateScanner scanner = {text};
    DateFields fields;
    std::int64_t fraction = 0;
    if (!scanner.Date(fields))
        return std::nullopt;
    TimeSpan offset;
    bool zoned = false;
    if (!scanner.rest.empty()) {
        if ((!scanner.Take('T') && !scanner.Take(' ')) || !scanner.Time(fields, fraction))
            return std::nullopt;
        if (!scanner.rest.empty()) {
            zoned = true;
            if (!scanner.Zone(offset) || !scanner.rest.empty())
                return std::nullopt;
        }
    }
    if (!IsValid(fields))
        return std::nullopt;
    const DateTime date = {TicksOf(fields) + fraction, zoned ? DateKind::UTC : DateKind::NONE};
    return date - offset;
}

} // namespace Kwy

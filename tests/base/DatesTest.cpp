#include "base/Dates.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/PerRun.h"

#include <gtest/gtest.h>

#include <limits>

namespace Kwy {

TEST(Dates, ReadsWhatTablesAndRecordsHold) {
    struct Case {
        const char* text;
        const char* date; // none: refused
        DateKind kind = DateKind::NONE;
    };
    const Case cases[] = {
        {"07/14/2019 18:05:00", "07/14/2019 18:05:00"},
        {"7/4/2019 8:5:0", "07/04/2019 08:05:00"},
        {"07/14/2019", "07/14/2019 00:00:00"},
        {"2019-07-14", "07/14/2019 00:00:00"},
        {" 2019-7-4 18:05 ", "07/04/2019 18:05:00"},
        {"2019-07-14T18:05:00.1234567", "07/14/2019 18:05:00"},
        {"2019-07-14T18:05:00Z", "07/14/2019 18:05:00", DateKind::UTC},
        {"2019-07-14T18:05:00+02:00", "07/14/2019 16:05:00", DateKind::UTC},
        {"2019-07-14T18:05:00-05:30", "07/14/2019 23:35:00", DateKind::UTC},
        {"2019/07/14T18:05:00Z", "07/14/2019 18:05:00", DateKind::UTC},
        {"02/29/2020", "02/29/2020 00:00:00"},
        {"12/31/9999 23:59:59", "12/31/9999 23:59:59"},
        {"0001-01-01T00:30:00+02:00", "01/01/0001 00:00:00", DateKind::UTC},
        {"02/29/2019", nullptr},
        {"14/07/2019", nullptr},
        {"07-14-2019", nullptr},
        {"07/14/19", nullptr},
        {"2019-07-14T", nullptr},
        {"2019-07-14T24:00:00", nullptr},
        {"2019-07-14T18:05:00.", nullptr},
        {"2019-07-14T18:05:00/05:00", nullptr},
        {"2019-07-14 18", nullptr},
        {"2019-07/14", nullptr},
        {"0000-01-01", nullptr},
        {"2019-00-10", nullptr},
        {"2019-07-14 18:05 and more", nullptr},
        {"soon", nullptr},
        {"", nullptr},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        const std::optional<DateTime> date = TryParseDate(c.text);
        ASSERT_EQ(date.has_value(), c.date != nullptr);
        if (date) {
            EXPECT_EQ(DateText(*date), c.date);
            EXPECT_EQ(date->kind, c.kind);
        }
    }
    EXPECT_THROW(ParseDate("soon"), FormatError);
    EXPECT_EQ(ParseDate("2019-07-14 00:00:00.25").ticks % TimeSpan::TICKS_PER_SECOND, 2'500'000);
}

TEST(Dates, CountsTicksSinceYearOne) {
    EXPECT_EQ(DateTime::From({}).ticks, 0);
    EXPECT_EQ(DateTime::FromUnixSeconds(0).ticks, 621'355'968'000'000'000);
    EXPECT_EQ(DateTime::FromUnixSeconds(1563127500.5).ticks, 636'987'243'005'000'000);
    EXPECT_EQ(DateTime::FromUnixSeconds(1563127500.5).UnixSeconds(), 1563127500.5);
    EXPECT_EQ(ParseDate("2019-07-14").DayOfWeek(), 0);
    EXPECT_EQ(DateText(ParseDate("2019-07-14 18:05:00").Date()), "07/14/2019 00:00:00");
    EXPECT_THROW(DateTime::From({2019, 2, 29}), ArgumentError);
    EXPECT_THROW(DateTime::From({2019, 300, 1}), ArgumentError);
}

TEST(Dates, StaysInsideTheCalendar) {
    const DateTime last = ParseDate("9999-12-31 23:59:59");
    EXPECT_EQ(DateText(last + TimeSpan::FromDays(1)), "12/31/9999 23:59:59");
    EXPECT_EQ(DateTime().ticks, (DateTime() - TimeSpan::FromHours(1)).ticks);
    EXPECT_EQ(DateText(last.AddMonths(1)), "12/31/9999 23:59:59");
    EXPECT_EQ(DateTime().AddMonths(-1).ticks, 0);
    EXPECT_EQ(DateText(ParseDate("2020-01-31").AddMonths(1)), "02/29/2020 00:00:00");
    EXPECT_EQ(DateText(ParseDate("2020-01-31").AddMonths(-14)), "11/30/2018 00:00:00");
    const TimeSpan longest = {std::numeric_limits<std::int64_t>::max()};
    EXPECT_EQ(DateText(last + longest), "12/31/9999 23:59:59");
    EXPECT_EQ((last - -longest).ticks, last.ticks + (last + longest - last).ticks);
}

TEST(Dates, SpansHavePiecesAndTotals) {
    const TimeSpan span = TimeSpan::FromDays(2) + TimeSpan::FromSeconds(3903); // 1:05:03
    EXPECT_EQ(span.Days(), 2);
    EXPECT_EQ(span.Hours(), 1);
    EXPECT_EQ(span.Minutes(), 5);
    EXPECT_EQ(span.Seconds(), 3);
    EXPECT_EQ((-span).Minutes(), -5);
    EXPECT_DOUBLE_EQ(span.TotalHours(), 49.084166666666667);
    EXPECT_EQ(TimeSpan::FromSeconds(0.5).ticks, 5'000'000);
    EXPECT_EQ(TimeSpan::FromSeconds(1e300).ticks, std::numeric_limits<std::int64_t>::max());
}

TEST(Clock, FollowsTheSettingsOfItsRun) {
    Kwy::Run run; // tests have a Run() of their own
    {
        const RunScope scope(run);
        DeviceClock::SetSource([] { return ParseDate("2019-07-14T18:05:00Z"); });
        DeviceClock::SetZoneOffset(TimeSpan::FromHours(-2));
        EXPECT_EQ(DateText(DeviceClock::LocalNow()), "07/14/2019 16:05:00");
        EXPECT_EQ(DeviceClock::LocalNow().kind, DateKind::LOCAL);
        const DateTime noKind = ParseDate("2019-07-14 10:00:00");
        EXPECT_EQ(DateText(DeviceClock::ToUtc(noKind)), "07/14/2019 12:00:00");
        EXPECT_EQ(DeviceClock::ToUtc(DeviceClock::UtcNow()), DeviceClock::UtcNow());
        EXPECT_EQ(DeviceClock::ToLocal(DateTime()).ticks, 0);
    }
    EXPECT_GT(DeviceClock::UtcNow(), ParseDate("2020-01-01"));
}

TEST(Clock, KnowsTheZoneOfTheDevice) {
    const char* const before = getenv("TZ");
    const std::string zoneBefore = before ? before : "";
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    const auto toUtc = [](const char* text) {
        return DateText(DeviceClock::ToUtc(ParseDate(text)));
    };
    EXPECT_EQ(toUtc("2019-07-14 10:00:00"), "07/14/2019 08:00:00");
    EXPECT_EQ(toUtc("2019-12-14 10:00:00"), "12/14/2019 09:00:00");
    EXPECT_EQ(toUtc("2019-03-31 01:59:59"), "03/31/2019 00:59:59"); // one second before summer
    EXPECT_EQ(toUtc("2019-03-31 03:00:00"), "03/31/2019 01:00:00");
    EXPECT_EQ(toUtc("1900-07-14 10:00:00"), "07/14/1900 08:00:00"); // by today's rule
    if (before)
        setenv("TZ", zoneBefore.c_str(), 1);
    else
        unsetenv("TZ");
    tzset();
}

} // namespace Kwy

#include "runtime/Helpers.h"
#include "HeadlessGame.h"
#include "base/Clock.h"
#include "engine/Object.h"
#include "runtime/ServerTime.h"

namespace Kwy {
namespace {

TEST(Helpers, WriteAndReadNumbersAndTimes) {
    HeadlessGame game;                          // on 2026-06-15 at noon
    ServerTime::SetTime(DeviceClock::UtcNow()); // until then its zone counts
    using namespace Helpers;
    const TimeSpan stage = TimeSpan::FromDays(2) + TimeSpan::FromSeconds(3903); // 49:05:03
    const std::pair<std::string, const char*> cases[] = {
        {FormatFileSize(1023), "1023 B"},
        {FormatFileSize(1'048'575), "1023 KB"},
        {FormatFileSize(1'073'741'824), "1 GB"},
        {GetTimeLeftString(86399), "23:59:59"},
        {GetTimeLeftString(93784), "1D 2:03:04"},
        {GetTimeLeftStringSemicolons(stage), "49:05:03"},
        {GetTimeLeftStringHM(stage), "49h 05m"},
        {GetTimeLeftStringDHMS(stage), "02d 01h 05m 03s"},
        {GetTimeLeftStringEvent(ParseDate("2026-06-17 13:05:03Z"), false), "2d 01:05:03"},
        {GetTimeLeftStringEvent(ParseDate("2026-06-17 13:05:03Z"), true), "01:05:03"},
        {DateTimeToString(ParseDate("2019-07-14 18:05:00"), false), "07/14/2019 18:05:00"},
        {DateTimeToString(ParseDate("2019-07-14 18:05:00"), true), "14-07-2019"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(text, expected);

    EXPECT_EQ(TryParseStringToIntArray("3,x,5"), (std::vector{3, 0, 5}));
    EXPECT_EQ(TryParseStringToIntArray("7"), std::vector{7});
    EXPECT_FALSE(TryParseStringToIntArray("x"));
    EXPECT_FALSE(ReadStringAsListOfStrings("one"));
    EXPECT_EQ(ReadStringAsListOfStrings("one,"), (std::vector<std::string>{"one", ""}));
    EXPECT_EQ(GetColorFromHex("ff"), (Color{0, 0, 1}));
    EXPECT_EQ(GetColorForPercentage(0.25f, true), (Color{1, 0.5f, 0}));
}

TEST(Helpers, ShowTheFirstElements) {
    HeadlessGame game;
    Object& root = game.Build("<Panel><Panel id='a'/><Panel id='b'/><Panel id='c'/></Panel>");
    std::vector<Ref<Object>> all;
    for (const auto& child : root.Children())
        all.push_back(child.get());
    root.ById("b")->DestroyNow(); // one that is gone takes its place along
    Helpers::EnableElements(all, 2);
    EXPECT_TRUE(root.ById("a")->IsActive());
    EXPECT_FALSE(root.ById("c")->IsActive());
    Helpers::EnableElements(all, 3, true);
    EXPECT_FALSE(root.IsActive());
    EXPECT_TRUE(root.ById("c")->IsSwitchedOn());
}

} // namespace
} // namespace Kwy

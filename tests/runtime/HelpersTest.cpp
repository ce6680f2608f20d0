#include "runtime/Helpers.h"
#include "HeadlessGame.h"
#include "engine/Object.h"

namespace Kwy {
namespace {

TEST(Helpers, WriteAndReadNumbersAndTimes) {
    HeadlessGame game;
    using namespace Helpers;
    const std::pair<std::string, const char*> cases[] = {
        {FormatFileSize(1023), "1023 B"},
        {FormatFileSize(1'048'575), "1023 KB"},
        {FormatFileSize(1'073'741'824), "1 GB"},
        {DateTimeToString(ParseDate("2019-07-14 18:05:00"), false), "07/14/2019 18:05:00"},
        {DateTimeToString(ParseDate("2019-07-14 18:05:00"), true), "14-07-2019"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(text, expected);

    EXPECT_EQ(TryParseStringToIntArray("3,x,5"), (std::vector{3, 0, 5}));
    EXPECT_EQ(TryParseStringToIntArray("7"), std::vector{7});
    EXPECT_FALSE(TryParseStringToIntArray("x"));
    EXPECT_EQ(ParseStringToIntArray("3, -4"), (std::vector{3, -4}));
    EXPECT_THROW(ParseStringToIntArray("3,"), FormatError);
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
    root.ById("b")->DestroyNow(); // a destroyed one still counts
    Helpers::EnableElements(all, 2);
    EXPECT_TRUE(root.ById("a")->IsActive());
    EXPECT_FALSE(root.ById("c")->IsActive());
    Helpers::EnableElements(all, 3, true);
    EXPECT_FALSE(root.IsActive());
    EXPECT_TRUE(root.ById("c")->IsSwitchedOn());
}

} // namespace
} // namespace Kwy

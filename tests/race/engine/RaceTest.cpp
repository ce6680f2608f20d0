#include "race/engine/Race.h"

#include "content/ShippedGame.h"
#include "race/engine/RaceReport.h"
#include "race/engine/SampleRace.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace Kwy {
namespace {

constexpr std::string_view TODAY = "2026-06-15 12:00:00Z";

std::vector<std::string> StoryOf(RaceSetup setup) {
    std::vector<std::string> lines;
    TellRace(std::move(setup), [&](const std::string& line) { lines.push_back(line); });
    return lines;
}

TEST(Race, IsTheSameForEachSeed) {
    ShippedGame game(TODAY);
    game.Load();
    const std::vector<std::string> story = StoryOf(SampleRace(100101, 1, 7));
    EXPECT_EQ(story.size(), 10 + 1 + 60 + 1); // tenths of the way, heads, riders, checksum
    EXPECT_EQ(story, StoryOf(SampleRace(100101, 1, 7)));
    EXPECT_NE(story.back(), StoryOf(SampleRace(100101, 1, 8)).back());
}

} // namespace
} // namespace Kwy

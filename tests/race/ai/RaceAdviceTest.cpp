#include "race/ai/RaceAdvice.h"

#include "content/ShippedGame.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

TEST(RaceAdvice, NamesTheCardThatWouldHaveHelped) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    RaceSetup setup = SampleRace(100101, 1, 7);
    setup.Autoplay = false;
    Race race(std::move(setup));
    RideAgain(race, {}); // he only looks on
    const auto advice = AdviseAfter(race, {});
    ASSERT_TRUE(advice);
    EXPECT_LE(advice->place, 10);
    EXPECT_GT(advice->kilometres, 0);
    std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    ranking.insert(ranking.begin(), race.PlayerLeader->AssignedId);
    EXPECT_FALSE(AdviseAfter(race, {})) << "whoever has won needs none";
}

} // namespace
} // namespace Kwy

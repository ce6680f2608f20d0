#include "race/ai/RaceAdvice.h"

#include "content/ShippedGame.h"
#include "engine/App.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

std::optional<RaceAdvice> Advise(Race& race, int& frames) {
    std::optional<RaceAdvice> advice;
    App& app = App::Current();
    const TaskHandle advising = app.Runner().Start(AdviseAfter(race, {}, advice));
    for (frames = 0; advising.IsRunning(); ++frames)
        app.Frame(1.0 / 60);
    return advice;
}

// He only looks on, or does not even do that.
TEST(RaceAdvice, NamesTheCardThatWouldHaveHelped) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    for (const bool isAutoplayOn : {false, true}) {
        SCOPED_TRACE(isAutoplayOn);
        RaceSetup setup = SampleRace(100101, 1, 7);
        setup.Autoplay = isAutoplayOn;
        Race race(std::move(setup));
        RideAgain(race, {});
        int frames = 0;
        const auto advice = Advise(race, frames);
        ASSERT_TRUE(advice);
        EXPECT_LE(advice->place, 10);
        EXPECT_GT(advice->kilometres, 0);
        EXPECT_GT(frames, 3) << "a piece in each";
        std::vector<int>& ranking = race.Map.LastGateData().Ranking;
        ranking.insert(ranking.begin(), race.PlayerLeader->AssignedId);
        EXPECT_FALSE(Advise(race, frames)) << "whoever has won needs none";
    }
}

} // namespace
} // namespace Kwy

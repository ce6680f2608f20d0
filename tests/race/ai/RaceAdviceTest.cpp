#include "race/ai/RaceAdvice.h"

#include "content/ShippedGame.h"
#include "engine/App.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kwy {
namespace {

std::optional<RaceAdvice> Advise(Race& race, int& frames, std::vector<RaceOrder> orders = {}) {
    std::optional<RaceAdvice> advice;
    App& app = App::Current();
    const auto advise = [&]() -> Task { advice = co_await AdviseAfter(race, std::move(orders)); };
    const TaskHandle advising = app.Runner().Start(advise());
    for (frames = 0; advising.IsRunning(); ++frames)
        app.Frame(1.0 / 60);
    return advice;
}

// The player gives no orders, without AUTO and with it.
TEST(RaceAdvice, NamesTheCardThatWouldHaveHelped) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    for (const bool isAutoplayOn : {false, true}) {
        SCOPED_TRACE(isAutoplayOn);
        RaceSetup setup = SampleRace(100101, 1, 9);
        setup.Autoplay = isAutoplayOn;
        Race race(std::move(setup));
        RideAgain(race, {});
        int frames = 0;
        const auto advice = Advise(race, frames);
        ASSERT_TRUE(advice);
        EXPECT_LE(advice->place, 10);
        EXPECT_GT(advice->kilometres, 0);
        EXPECT_GT(frames, 2) << "a piece in each";
        std::vector<int>& ranking = race.Map.LastGateData().Ranking;
        ranking.insert(ranking.begin(), race.PlayerLeader->AssignedId);
        EXPECT_FALSE(Advise(race, frames)) << "whoever has won needs none";
    }
}

// He plays the card at the advised distance, and does not get the same advice again.
TEST(RaceAdvice, ComesTrueWhenThePlayerFollowsIt) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    for (const std::uint64_t seed : {7, 9}) {
        SCOPED_TRACE(seed);
        RaceSetup setup = SampleRace(100101, 1, seed);
        setup.Autoplay = false;
        Race race(std::move(setup));
        RideAgain(race, {});
        int frames = 0;
        const auto advice = Advise(race, frames);
        ASSERT_TRUE(advice);

        Race again(race.Setup);
        const auto kilometresLeft = [&again] {
            const float front = again.PlayerLeader->Group()->GroupBegining();
            return again.Map.SceneDistanceInKm(again.Map.FinishingLine->Position.x - front);
        };
        while (kilometresLeft() > advice->kilometres)
            again.Step();
        RaceOrder tap{RaceOrder::Kind::ACTION, again.StepsDone(), again.PlayerLeader->AssignedId,
                      advice->card};
        tap.CarryOut(again);
        while (!again.Finished)
            again.Step();
        const int there = again.Map.LastGateData().Ranking[std::size_t(advice->place) - 1];
        EXPECT_TRUE(again.GetCyclistById(there).IsPlayerCyclist);

        ++tap.step; // just after the advised moment
        const auto other = Advise(race, frames, {tap});
        EXPECT_TRUE(!other || other->card != advice->card ||
                    std::abs(other->kilometres - advice->kilometres) > 1);
    }
}

} // namespace
} // namespace Kwy

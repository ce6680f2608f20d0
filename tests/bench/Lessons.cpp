#include "Figure.h"

#include "StartedGame.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "player/PlayerProfile.h"
#include "race/view/GameplayController.h"
#include "tutorial/LessonsWalk.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace Kwy {

using enum GlobalTutorialStep;

// `./bench lessons 1-100` plays with so many disturbed players, and prints a line for each who ends
// up with other things than an undisturbed one. Gives their mean time.
static double WalkSeeds(const std::string& seeds) {
    const std::size_t dash = seeds.find('-');
    const int first = std::max(1, std::atoi(seeds.c_str()));
    const int last = dash == std::string::npos ? first : std::atoi(seeds.c_str() + dash + 1);
    const Learnt expected = WalkLessons(0);
    int different = 0;
    double minutes = 0;
    for (int seed = first; seed <= last; ++seed) {
        std::string end;
        try {
            const Learnt learnt = WalkLessons(seed);
            minutes += learnt.minutes;
            if (!learnt.IsFairTo(expected))
                end = learnt.Text();
        } catch (const std::exception& error) {
            end = error.what();
        }
        if (!end.empty())
            fmt::print("seed {}: {}\n", seed, end);
        different += !end.empty();
        std::fflush(stdout);
    }
    const int all = last - first + 1;
    fmt::print("{} of {} players end with {}\n", all - different, all, expected.Text());
    if (different > 0)
        throw std::runtime_error("some lessons were disturbed");
    return minutes / all;
}

// The time from the first start to the end of the lessons, for a player who reads as fast as
// NewPlayer. `./bench lessons` prints what each lesson takes and brings.
FIGURE("first lessons", "min") {
    const bool isAsked = FigureWord() == "lessons";
    if (isAsked && !FigureArgument().empty())
        return WalkSeeds(std::string(FigureArgument()));
    // A race is over once its reward is taken.
    constexpr std::pair<GlobalTutorialStep, const char*> ENDS[] = {
        {OUTGAME_I, "race I"}, {INGAME_II, "team"},       {OUTGAME_II, "race II"},
        {INGAME_III, "stage"}, {OUTGAME_III, "race III"}, {OUTGAME_IV, "camp"}};
    StartedGame game({.hasLessons = true});
    NewPlayer player(game);
    const auto& profile = Player::PlayerProfile::Instance();
    const double begin = game.TheApp().RealTime();
    double lessonBegin = begin;
    int tapsBefore = 0;
    Learnt before = WhatIsOwned();
    if (isAsked)
        fmt::print("{:8} {:>5} {:>8} {:>6} {:>5} {:>11} {:>6}\n", "lesson", "taps", "seconds",
                   "coins", "cash", "experience", "parts");
    for (const auto& [end, name] : ENDS) {
        player.PlayUntil([&] { return profile.GetTutorialStep() >= int(end); });
        game.Step(1); // what it pays arrives
        const Learnt now = WhatIsOwned();
        const double time = game.TheApp().RealTime();
        if (isAsked)
            fmt::print("{:8} {:5} {:8.0f} {:+6} {:+5} {:+11} {:+6}\n", name,
                       player.taps - tapsBefore, time - lessonBegin, now.coins - before.coins,
                       now.cash - before.cash, now.experience - before.experience,
                       now.parts - before.parts);
        before = now;
        lessonBegin = time;
        tapsBefore = player.taps;
    }
    fmt::print("first lessons, taps: {}\n", player.taps);
    return (game.TheApp().RealTime() - begin) / 60;
}

// From the player's answer until his riders roll. Tables and pictures are not loaded yet.
FIGURE("first race after the question", "ms") {
    StartedGame game({.scene = "StartScene", .hasLessons = true});
    game.PlayStartUntil([&] {
        const Object* decline = game.TheApp().ById("declineButton");
        return decline && decline->IsActive();
    });
    game.Step(1);
    const double begin = CpuMilliseconds();
    game.Tap("declineButton");
    game.PlayStartUntil([] {
        const GameplayController* race = GameplayController::Instance();
        return race && race->IsStarted();
    });
    return CpuMilliseconds() - begin;
}

} // namespace Kwy

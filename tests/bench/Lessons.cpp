#include "Figure.h"

#include "StartedGame.h"
#include "engine/App.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "tutorial/LessonsWalk.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace Kwy {

// `./bench lessons 1-100` sends players on their way who are disturbed in all ways, and prints a
// line for each who ends with something else than an undisturbed one. Gives their mean time.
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
            if (learnt.Text() != expected.Text())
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

// How long a new player is led, from the icon to the free hub, when he reads each sentence for as
// long as NewPlayer does. `./bench lessons` prints where he stands after each step.
FIGURE("lessons", "min") {
    if (FigureWord() == "lessons" && !FigureArgument().empty())
        return WalkSeeds(std::string(FigureArgument()));
    StartedGame game({.hasLessons = true});
    NewPlayer player(game);
    const double begin = game.TheApp().RealTime();
    const auto& profile = Player::PlayerProfile::Instance();
    while (profile.GetTutorialStep() < int(GlobalTutorialStep::OUTGAME_IV)) {
        player.PlayUntil(
            [&, step = profile.GetTutorialStep()] { return profile.GetTutorialStep() > step; });
        if (FigureWord() != "lessons")
            continue;
        const PlayerInventory& inventory = PlayerInventory::Instance();
        fmt::print("step {:2}: {:4.0f} s, {:3} taps, {:4} coins, {:3} cash, {:2} experience\n",
                   profile.GetTutorialStep(), game.TheApp().RealTime() - begin, player.taps,
                   inventory.SoftCurrencyAmount(), inventory.HardCurrencyAmount(),
                   Player::PlayerProfile::Instance().PlayerStateData().XP());
        std::fflush(stdout);
    }
    return (game.TheApp().RealTime() - begin) / 60;
}

} // namespace Kwy

#include "Figure.h"

#include "StartedGame.h"
#include "engine/App.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

#include <cstdio>

namespace Kwy {

// How long a new player is led, from the icon to the free hub, when he reads each sentence for as
// long as NewPlayer does. `./bench lessons` prints where he stands after each step.
FIGURE("lessons", "min") {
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

#include "career/CareerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/TutorialController.h"

namespace Kwy {
namespace {

int Step() {
    return Player::PlayerProfile::Instance().GetTutorialStep();
}

TEST(FirstHour, LeadsANewPlayerToTheFreeHub) {
    StartedGame game({.hasLessons = true});
    NewPlayer player(game);
    for (int step = 2; step <= int(GlobalTutorialStep::OUTGAME_IV); ++step) {
        player.PlayUntil([&] { return Step() >= step; });
        printf("step %d after %.0f s, %d taps, %d coins, %d xp\n", Step(), game.TheApp().RealTime(),
               player.taps, PlayerInventory::Instance().SoftCurrencyAmount(),
               Player::PlayerProfile::Instance().PlayerStateData().XP());
        fflush(stdout);
    }
}

} // namespace
} // namespace Kwy

#include "StartedGame.h"
#include "app/hub/KWYScreenManager.h"
#include "career/CareerStateData.h"
#include "career/OpenResults.h"
#include "career/StagesScreen.h"
#include "data/GameDataManager.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

void TapWhenThere(StartedGame& game, const std::string& id) {
    game.Step(1);
    game.Tap(id);
}

TEST(CareerScreens, LeadFromTheHubToTheStartInFourTaps) {
    StartedGame game;
    Player::PlayerStateData& player = GameDataManager::Instance().PlayerStateData();
    const int stamina = player.TourTickets();
    for (const char* button : {"careerButton", "mainParent", "startButton"})
        TapWhenThere(game, button);
    const auto screen =
        dynamic_cast<StagesScreen*>(KWYScreenManager::Instance()->currentScreen.Get());
    ASSERT_TRUE(screen && screen->CareerTeamController);
    EXPECT_EQ(player.TourTickets(), stamina);
    TapWhenThere(game, "startButton");
    game.WaitForScene("Gameplay");
    EXPECT_LT(player.TourTickets(), stamina);
}

} // namespace
} // namespace Kwy

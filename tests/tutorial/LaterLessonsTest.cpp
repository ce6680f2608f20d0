#include "StartedGame.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "shop/boosters/BoostersManager.h"
#include "team/ActionsLevelingManager.h"
#include "tutorial/NewPlayer.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/TutorialController.h"

namespace Kwy {
namespace {

// The game does not start these lessons yet, so the test does.
void Begin(GlobalTutorialStep lesson) {
    TutorialController& road = *TutorialController::InMenu();
    road.EnabledTutorial = true;
    ASSERT_TRUE(road.UpdateTutorial(int(lesson)));
}

TEST(LaterLessons, ImproveAnActionAndLeadToARace) {
    StartedGame game;
    Begin(GlobalTutorialStep::OUTGAME_V);
    NewPlayer(game).PlayUntil([] {
        const GameplayController* race = GameplayController::Instance();
        return race && race->TheRace();
    });
    EXPECT_TRUE(ActionsLevelingManager::Instance().AnyUpgradeDone());
}

TEST(LaterLessons, GiveBoosters) {
    StartedGame game;
    constexpr BoosterType GIVEN = BoosterType::BOOSTER_TYPE_1_CANNONBALL;
    const int before = BoostersManager::Instance().HowMany(GIVEN);
    Begin(GlobalTutorialStep::OUTGAME_VI);
    NewPlayer player(game);
    player.PlayUntil([&] { return BoostersManager::Instance().HowMany(GIVEN) > before; });
    player.PlayUntil([&] { return !game.TheApp().Find<AbstractOutgameTutorialScenario>(false); });
}

} // namespace
} // namespace Kwy

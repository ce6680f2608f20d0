#include "QuietHub.h"
#include "engine/App.h"
#include "engine/Tour.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameCamera.h"

// One race over a mountain, in five pictures.

using namespace Kwy;

namespace {

constexpr std::int64_t STAGE = 100205;

Task RideTo(Tour& tour, float share) {
    GameplayController& controller = Need(GameplayController::Instance());
    SetTimeScale(FAST);
    co_await tour.Wait([&controller, share] {
        const Race& race = *controller.TheRace();
        return race.CameraFollowedCyclist->Position().x >= share * race.Map.LengthInSceneValue;
    });
    SetTimeScale(1);
    co_await tour.Frames(60);
}

} // namespace

TOUR_STEP("race-loader", 40) {
    RaceSetup setup = SampleRace(STAGE, 1, 1);
    setup.Boosters = {BoosterType::BOOSTER_TYPE_2_TEAM_MORALE,
                      BoosterType::BOOSTER_TYPE_1_CANNONBALL};
    GameplayController::Enter(std::move(setup));
    co_await tour.Wait([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->TheRace();
    });
    co_await tour.Frames(60);
}

TOUR_STEP("race-start", 40) {
    co_await tour.Tap("StartButton");
    co_await tour.Wait([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->IsStarted();
    });
    co_await tour.Frames(120);
}

TOUR_STEP("race-mountain", 41) {
    co_await RideTo(tour, 0.21f);
}

TOUR_STEP("race-sprint", 42) {
    co_await RideTo(tour, 0.52f);
}

// The finish, whoever wins.
TOUR_STEP("race-finish", 43) {
    GameplayController& controller = Need(GameplayController::Instance());
    const Race& race = *controller.TheRace();
    SetTimeScale(12);
    co_await tour.Wait([&race] {
        return race.Cyclists.front()->Position().x >= race.Map.FinishingLine->Position.x - 3;
    });
    SetTimeScale(1);
    controller.GameCamera().TemporaryFollowedGroup = race.GroupManager.Groups.front().get();
    co_await tour.Frames(60);
    controller.GameCamera().TemporaryFollowedGroup = nullptr;
}

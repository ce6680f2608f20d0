#include "base/Ids.h"
#include "engine/App.h"
#include "engine/Tour.h"
#include "integration/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "runtime/Answer.h"
#include "team/TeamManagmentScreen.h"
#include "ui/ScreenManager.h"

// Team management with its pages, and the team's drawer.

using namespace Kwy;

TOUR_STEP("team", 54) {
    co_await tour.Scene("TeamRoom");
    co_await tour.Frames(90);
}

TOUR_STEP("team-bikes", 55) {
    co_await tour.Tap("bikeTab");
    co_await tour.Frames(90);
}

TOUR_STEP("team-actions", 56) {
    co_await tour.Tap("actionsTab");
    co_await tour.Frames(90);
}

TOUR_STEP("upgrade-popup", 57) {
    TeamManagmentScreen::TryToUpgradeAction(CyclistActionType::GROUP_SLIPSTREAM);
    co_await tour.Frames(60);
}

TOUR_STEP("team-drawer", 58) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(40);
    co_await tour.Tap("teamButton");
    co_await tour.Frames(150);
}

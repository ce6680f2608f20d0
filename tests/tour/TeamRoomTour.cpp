#include "engine/App.h"
#include "engine/Tour.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "online/OrbituneManager.h"
#include "runtime/Answer.h"
#include "team/CyclistCardView.h"
#include "team/CyclistData.h"
#include "team/ReplacementController.h"
#include "team/TeamController.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "ui/AbstractModalController.h"

// Team management with its pages, and the team's drawer, for a player with many riders.

using namespace Kwy;

static Task Collect(std::vector<int> riders) {
    for (const int id : riders) {
        Answer<> given;
        const int training = id % 7 * 3 + 1, bike = id % 4 + 1;
        OrbituneManager::Instance().GiveCyclist(id, training, bike, given, given);
        co_await given;
    }
}

static Task Train(int rider) {
    Answer<> started;
    TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(rider), false, started, started);
    co_await started;
}

TOUR_STEP("team", 54) {
    co_await Collect(
        {9, 14, 20, 49, 51, 56, 60, 89, 92, 95, 101, 129, 131, 136, 161, 164, 185, 191});
    co_await Train(3);
    co_await tour.Scene("TeamRoom");
    co_await tour.Frames(150);
}

TOUR_STEP("team-bronze", 55) {
    co_await tour.Tap("bronzeFilterButton");
    co_await tour.Frames(90);
}

TOUR_STEP("team-bikes", 56) {
    co_await tour.Tap("bikeTab");
    co_await tour.Frames(90);
}

TOUR_STEP("team-actions", 57) {
    co_await tour.Tap("actionsTab");
    co_await tour.Frames(90);
}

TOUR_STEP("team-action-upgrade", 58) {
    TeamManagmentScreen::TryToUpgradeAction(CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON);
    co_await tour.Frames(60);
}

TOUR_STEP("team-action-running", 59) {
    co_await tour.Tap("upgradeButton");
    co_await tour.Wait([] { return !TeamManagmentScreen::IsWaitingForServer(); });
    co_await tour.Frames(90);
}

TOUR_STEP("team-slots", 60) {
    ShowNotEnoughUpgradeSlotsPopup(UpgradeSlotType::ACTION);
    co_await tour.Frames(60);
}

TOUR_STEP("team-drawer", 61) {
    Need(App::Current().Find<AbstractModalController>()).Close();
    co_await tour.Frames(40);
    co_await tour.Tap("teamButton");
    co_await tour.Frames(150);
}

TOUR_STEP("team-drawer-next-team", 61) {
    Need(App::Current().Find<TeamController>()).changeTeam(1);
    co_await tour.Frames(90);
}

TOUR_STEP("team-replacement", 62) {
    Need(App::Current().Find<TeamController>()).changeTeam(0);
    Need(App::Current().Find<TeamController>()).selectCard(1);
    co_await tour.Frames(120);
}

TOUR_STEP("team-change", 63) {
    const ReplacementController& list = Need(App::Current().Find<ReplacementController>());
    list.cardList.front()->tapButton->Click();
    co_await tour.Frames(60);
}

TOUR_STEP("team-flags", 64) {
    Need(App::Current().Find<AbstractModalController>()).Close();
    co_await tour.Frames(40);
    Need(App::Current().Find<TeamController>()).ToFlagSelection();
    co_await tour.Frames(120);
}

TOUR_STEP("menu-team", 68) {
    co_await tour.Scene("MainMenu");
    KWYScreenManager::Instance()->ToTeam(int(TeamPage::TRAINING));
    co_await tour.Frames(90);
}

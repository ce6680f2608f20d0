#include "app/hub/KWYScreenManager.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/EventWindows.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

// Special events: before, during and after.

using namespace Kwy;

namespace {

constexpr int LEVEL_OF_EVENTS_XP = 400;

MultiplayerStateData& State() {
    return GameDataManager::Instance().MultiplayerStateData();
}

Task OpenWindow(Tour& tour, const PerRun<bool>& window) {
    *window = true;
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(90);
}

EventOutcome Race(int place) {
    return {.won = place == 1,
            .bestPlace = place,
            .sprintPoints = 14,
            .teams = {{"Tailwind Lynx", 1}, {"Team Solvane", place + 1}, {"Sunday Spokes", 9}}};
}

} // namespace

TOUR_STEP("events-new", 139) {
    GameDataManager::Instance().PlayerStateData().SetXP(LEVEL_OF_EVENTS_XP);
    co_await tour.Scene("MainMenu");
    co_await tour.Wait([] {
        const auto popup = ModalManager::Find<AbstractModalController>("NewEventStartedInfoModal");
        return popup && popup->object->IsSwitchedOn();
    });
    co_await tour.Frames(60);
}

TOUR_STEP("events-hunt", 140) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(120);
}

TOUR_STEP("events-hunt-result", 141) {
    for (int race = 0; race < 6; ++race)
        FinishEventRace(MultiplayerStateData::PACK_EVENT, Race(2));
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}

TOUR_STEP("events-workshop", 142) {
    for (int race = 0; race < 4; ++race)
        FinishEventRace(MultiplayerStateData::BIKE_PARTS_EVENT, Race(1));
    co_await OpenWindow(tour, EventsScreens::ScrollToBikePartsEventWindow);
}

TOUR_STEP("events-rider", 143) {
    FinishEventRace(MultiplayerStateData::CYCLIST_EVENT, Race(1));
    co_await OpenWindow(tour, EventsScreens::ScrollToCyclistEventWindow);
}

TOUR_STEP("events-rider-claim", 144) {
    co_await tour.Tap("claimTap");
    co_await tour.Frames(30);
}

TOUR_STEP("events-rider-stages", 145) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::CyclistEventScreen);
    co_await tour.Frames(90);
}

TOUR_STEP("events-cup-window", 146) {
    *EventsScreens::CURRENT_CONTENT = 0;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(90);
}

TOUR_STEP("events-cup", 147) {
    State().IsPlayingCompetitionEventSecondSlot = !State().CompetitionEventIsOngoing(false);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    co_await tour.Frames(180);
}

TOUR_STEP("events-hub", 148) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(150);
}

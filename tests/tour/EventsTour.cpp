#include "app/hub/HubFeatures.h"
#include "app/hub/KWYScreenManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/EventWindows.h"
#include "events/EventsScreen.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"

// Special events: before, during and after.

using namespace Kwy;

namespace {

constexpr int LEVEL_OF_EVENTS_XP = 400;

MultiplayerStateData& State() {
    return GameDataManager::Instance().MultiplayerStateData();
}

// Whatever else greets the player that day.
Task ClosePopups(Tour& tour) {
    for (int frame = 0; frame < 200; ++frame) {
        const auto popups =
            KWYScreenManager::Instance()->object->InScene().Root().FindAll<AbstractModalController>(
                false);
        for (AbstractModalController* popup : popups)
            popup->Close();
        co_await tour.Frames(1);
    }
}

Task OpenWindow(Tour& tour, const PerRun<bool>& window) {
    *window = true;
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    co_await ClosePopups(tour);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(90);
}

EventOutcome Outcome(int place) {
    return {.won = place == 1,
            .bestPlace = place,
            .sprintPoints = 14,
            .teams = {
                {"Tailwind Lynx", 1},
                {GameDataManager::Instance().PlayerStateData().PlayerDefinedTeamName(), place + 1},
                {"Sunday Spokes", 9}}};
}

} // namespace

TOUR_STEP("events-cup-news", 260) {
    GameDataManager::Instance().PlayerStateData().SetXP(LEVEL_OF_EVENTS_XP);
    co_await tour.Frames(200);
}

TOUR_STEP("events-new", 261) {
    co_await tour.Scene("MainMenu");
    co_await ClosePopups(tour);
    Hub::FindOpening(KWYScreenManager::Turn::NEW_EVENTS)(); // it comes last, and not each day
    co_await tour.Frames(60);
}

TOUR_STEP("events-hunt", 262) {
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}

TOUR_STEP("events-hunt-result", 263) {
    for (int race = 0; race < 6; ++race)
        FinishEventRace(MultiplayerStateData::PACK_EVENT, Outcome(2));
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}

TOUR_STEP("events-workshop", 264) {
    for (int race = 0; race < 4; ++race)
        FinishEventRace(MultiplayerStateData::BIKE_PARTS_EVENT, Outcome(1));
    co_await OpenWindow(tour, EventsScreens::ScrollToBikePartsEventWindow);
}

TOUR_STEP("events-rider", 265) {
    FinishEventRace(MultiplayerStateData::CYCLIST_EVENT, Outcome(1));
    co_await OpenWindow(tour, EventsScreens::ScrollToCyclistEventWindow);
}

TOUR_STEP("events-rider-claim", 266) {
    co_await tour.Tap("claimTap");
    co_await tour.Frames(30);
}

TOUR_STEP("events-rider-stages", 267) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::CyclistEventScreen);
    co_await tour.Frames(90);
}

TOUR_STEP("events-cup-window", 268) {
    *EventsScreens::CURRENT_CONTENT = 0;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(400);
}

TOUR_STEP("events-cup", 269) {
    State().IsPlayingCompetitionEventSecondSlot = !State().CompetitionEventIsOngoing(false);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    co_await tour.Frames(360);
}

TOUR_STEP("events-hub", 270) {
    co_await tour.Scene("MainMenu");
    co_await ClosePopups(tour);
    co_await tour.Frames(60);
}

TOUR_STEP("events-german", 271) {
    LocalizationManager::Instance().ChangeLanguage(Language::GERMAN, true);
    co_await OpenWindow(tour, EventsScreens::ScrollToBikePartsEventWindow);
}

TOUR_STEP("events-german-stages", 272) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::CyclistEventScreen);
    co_await tour.Frames(90);
}

TOUR_STEP("events-german-cup", 273) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    co_await tour.Frames(200);
    LocalizationManager::Instance().ChangeLanguage(Language::ENGLISH, true);
}

// A whole race of the hunt, and what it brings.
TOUR_STEP("events-line", 274) {
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
    co_await tour.Tap("resultsRead");
    co_await tour.Tap("goThere");
    co_await tour.Wait([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->object->InScene().Root().ById("StartButton");
    });
    co_await tour.Frames(200);
}

TOUR_STEP("events-back", 275) {
    co_await tour.Tap("StartButton");
    co_await tour.Frames(60);
    SetTimeScale(60);
    co_await tour.Wait([] {
        const auto menu = KWYScreenManager::Instance();
        return menu && !menu->object->InScene().Root().FindAll<EventsScreen>(false).empty();
    });
    SetTimeScale(1);
    co_await tour.Frames(150);
}

// A week later.
TOUR_STEP("events-over", 276) {
    ServerTime::SetTime(ServerTime::UtcNow() + TimeSpan::FromDays(7));
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}

TOUR_STEP("events-claimed", 277) {
    co_await tour.Tap("claimButton");
    co_await tour.Frames(300);
    ServerTime::SetTime(ServerTime::UtcNow() - TimeSpan::FromDays(7));
}

// A race that ends after its stage of the cup.
TOUR_STEP("events-cup-late", 278) {
    const bool second = !State().CompetitionEventIsOngoing(false);
    State().UpdateCompetitionEventData(second);
    const auto cup = State().CurrentCompetitionEventData<CompetitionEventData>(second);
    cup->IsStarted = true;
    const DateTime now = ServerTime::UtcNow();
    ServerTime::SetTime(cup->EventDates()->end + TimeSpan::FromMinutes(1));
    FinishEventRace(cup->Section(), Outcome(2));
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    co_await ClosePopups(tour);
    State().IsPlayingCompetitionEventSecondSlot = second;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SpecialEventsScreen);
    co_await tour.Frames(360);
    ServerTime::SetTime(now);
}

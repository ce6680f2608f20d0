#include "QuietHub.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/EventsScreen.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "runtime/ServerTime.h"

// Special events: before, during and after.

using namespace Kwy;

namespace {

constexpr int LEVEL_OF_EVENTS_XP = 400;

Task OpenScreen(Tour& tour, const char* screen) {
    co_await QuietHub(tour);
    KWYScreenManager::Instance()->GoTo(screen);
    co_await tour.Frames(120);
}

Task OpenWindow(Tour& tour, const PerRun<bool>& window) {
    co_await QuietHub(tour);
    *window = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(120);
}

Task RankingIsThere(Tour& tour) {
    co_await tour.Frames(60);
    co_await tour.Wait([] {
        const auto cup = KWYScreenManager::Instance()->getScreen("SpecialEventsScreen");
        return !Need(cup->object->ById("waitingWheel")).IsActive();
    });
}

// On some days one cup runs, on others the other one or both.
bool IsSecondCup() {
    return !MultiplayerState().CompetitionEventIsOngoing(false);
}

Task OpenCup(Tour& tour) {
    MultiplayerState().IsPlayingCompetitionEventSecondSlot = IsSecondCup();
    co_await OpenScreen(tour, KWYScreenManager::SpecialEventsScreen);
    co_await tour.Frames(200); // a new player in a cup gets his place after a moment
    co_await RankingIsThere(tour);
}

std::shared_ptr<CompetitionEventData> Cup() {
    return MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>(IsSecondCup());
}

EventOutcome Outcome(int place) {
    return {.won = place == 1,
            .bestPlace = place,
            .sprintPoints = 14,
            .teams = {{"Tailwind Lynx", 1},
                      {PlayerState().PlayerDefinedTeamName(), place + 1},
                      {"Sunday Spokes", 9}}};
}

} // namespace

// The hub, with the news of the cup and then with its button alone.
TOUR_STEP("events-cup-news", 260) {
    PlayerState().SetXP(LEVEL_OF_EVENTS_XP);
    co_await tour.Frames(300); // until the picture is sharp
    co_await HearOfLeague(tour);
}
TOUR_STEP("events-hub", 261) {
    co_await QuietHub(tour);
}
TOUR_STEP("events-new", 263) {
    Hub::FindOpening(KWYScreenManager::Turn::NEW_EVENTS)(); // it comes last, and not every day
    co_await tour.Frames(60);
}

// A hunt
TOUR_STEP("events-hunt", 264) {
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}
TOUR_STEP("events-hunt-result", 265) {
    for (int race = 0; race < 6; ++race)
        FinishEventRace(MultiplayerStateData::PACK_EVENT, Outcome(2));
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}

// A workshop
TOUR_STEP("events-workshop", 266) {
    for (int race = 0; race < 4; ++race)
        FinishEventRace(MultiplayerStateData::BIKE_PARTS_EVENT, Outcome(1));
    co_await OpenWindow(tour, EventsScreens::ScrollToBikePartsEventWindow);
}

// A star rides along
TOUR_STEP("events-rider-stages", 267) {
    MultiplayerState().UpdateCyclistEventData();
    co_await OpenScreen(tour, KWYScreenManager::CyclistEventScreen);
}
TOUR_STEP("events-rider-team", 268) {
    co_await tour.Tap("startButton");
    co_await tour.Frames(60);
}
TOUR_STEP("events-rider", 269) {
    FinishEventRace(MultiplayerStateData::CYCLIST_EVENT, Outcome(1));
    co_await OpenWindow(tour, EventsScreens::ScrollToCyclistEventWindow);
}
TOUR_STEP("events-rider-claim", 270) {
    co_await tour.Tap("claimTap");
    co_await tour.Frames(30);
}
TOUR_STEP("events-rider-next", 271) {
    co_await OpenScreen(tour, KWYScreenManager::CyclistEventScreen);
}

// A cup
TOUR_STEP("events-cup-window", 272) {
    *EventsScreens::CURRENT_CONTENT = 0;
    co_await OpenScreen(tour, KWYScreenManager::EventsScreen);
}
TOUR_STEP("events-cup", 273) {
    co_await OpenCup(tour);
}
TOUR_STEP("events-cup-sprints", 274) {
    co_await tour.Tap("sprintTab");
    co_await RankingIsThere(tour);
}
TOUR_STEP("events-cup-climbs", 275) {
    co_await tour.Tap("mountainTab");
    co_await RankingIsThere(tour);
}
TOUR_STEP("events-cup-rider", 276) {
    co_await tour.Tap("timeTab");
    co_await RankingIsThere(tour);
    co_await tour.Tap("riderEmblem");
    co_await tour.Frames(60);
}
TOUR_STEP("events-cup-goal", 277) {
    for (int race = 0; race < 4; ++race)
        FinishEventRace(Cup()->Section(), Outcome(1));
    co_await OpenCup(tour);
}

static Language languageOfTour = Language::ENGLISH;

TOUR_STEP("events-german", 278) {
    languageOfTour = LocalizationManager::Instance().CurrentLanguage();
    LocalizationManager::Instance().ChangeLanguage(Language::GERMAN, true);
    co_await OpenWindow(tour, EventsScreens::ScrollToBikePartsEventWindow);
}
TOUR_STEP("events-german-stages", 279) {
    co_await OpenScreen(tour, KWYScreenManager::CyclistEventScreen);
}
TOUR_STEP("events-german-cup", 280) {
    co_await OpenCup(tour);
    LocalizationManager::Instance().ChangeLanguage(languageOfTour, true);
}

// A whole race of the hunt, and what it brings.
TOUR_STEP("events-line", 281) {
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
    co_await tour.Tap("resultsRead");
    co_await tour.Tap("goThere");
    co_await tour.Wait([] {
        const GameplayController* controller = GameplayController::Instance();
        return controller && controller->object->InScene().Root().ById("StartButton");
    });
    co_await tour.Frames(200);
}
TOUR_STEP("events-back", 282) {
    co_await tour.Tap("StartButton");
    co_await tour.Frames(60);
    co_await RideOn(tour, [] {
        const auto menu = KWYScreenManager::Instance();
        return menu && !menu->object->InScene().Root().FindAll<EventsScreen>(false).empty();
    });
    co_await tour.Frames(150);
}

// A race that ends after the cup is over, while the results of others still arrive.
TOUR_STEP("events-cup-late", 283) {
    const auto cup = Cup();
    ServerTime::SetTime(cup->EndOfCompetition() + TimeSpan::FromMinutes(1));
    FinishEventRace(cup->Section(), Outcome(2));
    MultiplayerState().IsPlayingCompetitionEventSecondSlot = cup->IsForSecondSlot;
    co_await OpenScreen(tour, KWYScreenManager::SpecialEventsScreen);
    co_await RankingIsThere(tour);
}

// A fortnight later all of it is over.
TOUR_STEP("events-cup-over", 284) {
    ServerTime::SetTime(ServerTime::UtcNow() + TimeSpan::FromDays(14));
    co_await OpenScreen(tour, KWYScreenManager::SpecialEventsScreen);
    co_await RankingIsThere(tour);
}
TOUR_STEP("events-rider-over", 285) {
    co_await OpenWindow(tour, EventsScreens::ScrollToCyclistEventWindow);
}
TOUR_STEP("events-workshop-over", 286) {
    co_await OpenWindow(tour, EventsScreens::ScrollToBikePartsEventWindow);
}
TOUR_STEP("events-workshop-claimed", 287) {
    co_await tour.Tap("claimButton");
    co_await tour.Frames(120);
}
TOUR_STEP("events-hunt-over", 288) {
    co_await OpenWindow(tour, EventsScreens::ScrollToPackEventWindow);
}
TOUR_STEP("events-hunt-claimed", 289) {
    co_await tour.Tap("claimButton");
    co_await tour.Frames(300);
}

#include "QuietHub.h"
#include "app/startup/DaysAhead.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "engine/Widgets.h"
#include "events/ContestWindow.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"
#include "multiplayer/DuelsOverModal.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/LeagueRewardsModal.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/ResultPopup.h"
#include "online/OrbituneManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/ResultScreen.h"
#include "runtime/Answer.h"
#include "runtime/ServerTime.h"
#include "ui/AbstractModalController.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <algorithm>

// Races against others: leagues, duels, the daily challenge and the weekly event.

using namespace Kwy;

using Tab = HeadToHeadLeaguesScreen::HeadToHeadScreenType;

static void Show(Tab tab) {
    Need(App::Current().Find<HeadToHeadLeaguesScreen>()).FocusOnScreen(tab);
}

// Closes all popups but the result of a duel.
static Task ClosePopups(Tour& tour) {
    for (int look = 0; look < 8; ++look) {
        co_await tour.Frames(30);
        for (AbstractModalController* popup :
             KWYScreenManager::Instance()->object->Parent()->FindAll<AbstractModalController>())
            if (popup->object->IsActive() && !dynamic_cast<ResultPopup*>(popup))
                popup->onConfirm();
    }
}

TOUR_STEP("rivals-hub", 230) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    PlayerState().GrantXP(4000); // opens events and duels
    co_await ClosePopups(tour);
    co_await tour.Wait([] { return OrbituneManager::Instance().AllLeaguesDataInitialized(); });
    co_await QuietHub(tour); // his first league comes with them, or a little later
    const auto isUnfolded = [] {
        const Object* leagues = App::Current().ById("leaguesButton");
        return leagues && leagues->IsActive();
    };
    for (int tries = 0; tries < 3 && !isUnfolded(); ++tries) { // news may fold it again
        co_await tour.Tap("raceButton");
        co_await tour.Frames(240);
        co_await ClosePopups(tour);
    }
}

TOUR_STEP("rivals-duel", 230) {
    co_await tour.Tap("leaguesButton");
    co_await tour.Frames(30);
}

TOUR_STEP("rivals-found", 230) {
    co_await tour.Wait([] {
        Object* play =
            KWYScreenManager::Instance()->getScreen("LeaguesScreen")->object->ById("playButton");
        return play && play->Get<Button>()->interactable;
    });
    co_await tour.Frames(10);
}

TOUR_STEP("rivals-scouting", 230) {
    co_await tour.Tap("scoutButton");
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-scouted", 230) {
    co_await ClosePopups(tour);
}

TOUR_STEP("rivals-coach", 230) {
    *Hub::IS_QUIET = false;
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-duels", 230) {
    *Hub::IS_QUIET = true;
    Show(Tab::RIVALS);
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-group", 230) {
    Show(Tab::LEAGUE_GROUP_RANKING);
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-leagues", 230) {
    Show(Tab::LEAGUES_INFO);
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-best", 230) {
    Show(Tab::LEAGUES_BEST_RANKING);
    co_await tour.Frames(60);
}

static Task BoardIsRead(Tour& tour) {
    co_await WaitForBackend([] {
        const Object* message =
            KWYScreenManager::Instance()->currentScreen->object->ById("emptyMessage");
        return message && !message->IsActive();
    });
    co_await tour.Frames(30);
}

TOUR_STEP("rivals-daily", 231) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::DailyChallengeScreen);
    co_await tour.Frames(60);
    co_await BoardIsRead(tour);
}

TOUR_STEP("rivals-weekly", 231) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WeeklyEventScreen);
    co_await tour.Frames(180);
}

TOUR_STEP("rivals-weekly-rankings", 231) {
    co_await tour.Tap("nextButton");
    co_await tour.Frames(60);
    co_await BoardIsRead(tour);
}

TOUR_STEP("rivals-daily-window", 231) {
    *EventsScreens::ScrollToDailyChallengeWindow = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(120);
}

TOUR_STEP("rivals-weekly-window", 231) {
    co_await tour.Tap("LeftArrow");
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-duel-loader", 231) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    co_await tour.Frames(60);
    co_await ClosePopups(tour);
    co_await tour.Tap("playButton");
    co_await tour.Wait([] { return GameplayController::Instance() != nullptr; });
    co_await tour.Frames(40);
}

TOUR_STEP("rivals-duel-ride", 231) {
    co_await tour.Tap("StartButton");
    co_await tour.Wait([] { return Need(GameplayController::Instance()).IsStarted(); });
    co_await tour.Frames(300);
}

TOUR_STEP("rivals-duel-over", 231) {
    co_await RideOn(tour, [] { return KWYScreenManager::Instance() != nullptr; });
    co_await tour.Frames(200);
    co_await ClosePopups(tour);
    co_await tour.Frames(60);
}

static bool IsResultOpen() {
    const auto result = ModalManager::Find<ResultPopup>();
    return result && result->object->IsActive();
}

static Task CloseResults(Tour& tour) {
    while (IsResultOpen()) {
        ModalManager::Find<ResultPopup>()->onConfirm();
        co_await tour.Wait([] { return !IsResultOpen(); });
        co_await tour.Frames(90);
    }
}

static void LiveDaysAhead(int days) {
    DaysAhead::Set(days);
    ServerTime::SetTime(DaysAhead::UtcNow());
}

// The next day, when somebody else has begun a duel as well.
TOUR_STEP("rivals-answered", 232) {
    co_await CloseResults(tour);
    MultiplayerStateData& state = MultiplayerState();
    const auto day = state.CurrentDailyChallengeData<DailyChallengeData>();
    const auto week = state.GetMultiEventData(TournamentType::STANDARD);
    day->Participations = week->StageParticipations = 5;
    day->SubmitScores(3);
    week->SubmitScores(4, 180, 12);
    KWYScreenManager::Instance()->ToMainHub();
    co_await tour.Frames(120);
    LiveDaysAhead(1);
    OrbituneManager::Instance().SetupHeadToHead();
    co_await tour.Wait([] {
        const auto message = KWYScreenManager::Instance()->DisappearingMessageModal();
        return message && message->object->IsActive();
    });
    co_await tour.Frames(30);
}

TOUR_STEP("rivals-answer", 232) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    co_await tour.Wait(&IsResultOpen);
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-your-turn", 232) {
    co_await CloseResults(tour);
    Show(Tab::RIVALS);
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-opponents", 232) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WeeklyEventScreen);
    co_await tour.Frames(120);
    co_await tour.Tap("RideButton");
    co_await tour.Wait([] { return GameplayController::Instance() != nullptr; });
    co_await tour.Frames(40);
}

TOUR_STEP("rivals-weekly-over", 232) {
    co_await tour.Tap("StartButton");
    co_await RideOn(tour, [] {
        const GameplayUI* race = GameplayUI::Instance();
        const ResultScreen* result = race ? race->ResultScreen.Get() : nullptr;
        return result && Need(result->object->ById("ContinueButton")).IsActive();
    });
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-weekly-after", 232) {
    co_await tour.Tap("ContinueButton");
    co_await tour.Wait([] { return KWYScreenManager::Instance() != nullptr; });
    co_await ClosePopups(tour);
}

// A week later.
TOUR_STEP("rivals-daily-claim", 232) {
    PlayerProfile& profile = PlayerProfile::Instance();
    Answer<> arrived; // his new league depends on his fans
    profile.SetLeagueScore(750, false);
    profile.UpdateProfile(arrived, arrived);
    co_await arrived;
    LiveDaysAhead(8);
    *EventsScreens::ScrollToDailyChallengeWindow = true;
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::EventsScreen);
    co_await tour.Frames(400); // his session has ended meanwhile
}

TOUR_STEP("rivals-weekly-claim", 232) {
    co_await tour.Tap("LeftArrow");
    co_await tour.Frames(60);
    co_await WaitForBackend([] {
        const auto prizes =
            KWYScreenManager::Instance()->currentScreen->object->FindAll<ContestPrize>();
        return std::any_of(prizes.begin(), prizes.end(),
                           [](const ContestPrize* prize) { return prize->IsActive(); });
    });
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-new-league", 232) {
    KWYScreenManager::Instance()->ToMainHub();
    co_await tour.Wait([] {
        const auto popup = ModalManager::Find<LeagueRewardsModal>();
        return popup && popup->object->IsActive();
    });
    co_await tour.Frames(60);
}

// He did not look at his duels until they had run out.
TOUR_STEP("rivals-run-out", 232) {
    co_await ClosePopups(tour);
    OrbituneHeadToHeadManager& duels = OrbituneHeadToHeadManager::Current();
    for (const int team : {3, 7, 12, 20}) {
        duels.PlayRivalFinished(HeadToHeadRivalData::FromInvented(team), team % 3 != 0);
        co_await tour.Frames(60);
    }
    LiveDaysAhead(12);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    co_await tour.Wait([] {
        const auto list = ModalManager::Find<DuelsOverModal>();
        return list && list->object->IsActive();
    });
    co_await tour.Frames(60);
}

TOUR_STEP("rivals-time-back", 232) {
    co_await ClosePopups(tour);
    LiveDaysAhead(0);
    KWYScreenManager::Instance()->ToMainHub();
    co_await tour.Frames(60);
}

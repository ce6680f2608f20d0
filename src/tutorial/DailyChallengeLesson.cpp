#include "menu/DailyChallengeTutorialScenario.h"

#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Template.h"
#include "engine/Wiring.h"
#include "hub/MainScreen.h"
#include "menu/EventsScreens.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "multiplayer/DailyChallengeData.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "ui/ModalManager.h"

namespace Kwy {

using Road = DailyChallengeTutorialScenario;
using Player::PlayerProfile;

constexpr const char* DIALY_CHALLENGE_PLAYED_KEY = "DailyChPlay";
constexpr const char* DIALY_CHALLENGE_TUTORIAL_DONE_KEY = "DailyChTut";
constexpr int RIDE_STEP = 4, AFTER_GAMEPLAY_STEP = 7;

static const PerRun<bool> isPutOff; // the lesson waits until the next start of the game

void Road::SendAnalyticsEvent(int step) {
    constexpr std::pair<int, const char*> NAMES[] = {{1, "event_tap"},
                                                     {2, "daily_go_tap"},
                                                     {4, "daily_text1"},
                                                     {RIDE_TAPPED, "daily_lets_ride_tap"},
                                                     {8, "daily_text2"},
                                                     {AFTER_LOADING, "start_after_loading"},
                                                     {RACE_CONTINUED, "daily_continue"}};
    for (const auto& [named, name] : NAMES)
        if (*TutorialStarted && named == step)
            Phone::Current().analytics->Design(std::string("Tut:Daily:") + name);
}

class DailyChallengeLesson : public AbstractOutgameTutorialScenario {
public:
    void SendAnalyticsEvent(bool finished) override {
        Road::SendAnalyticsEvent(CurrentStep());
        if (!finished)
            return;
        *Road::TutorialStarted = false;
        PlayerProfile& profile = PlayerProfile::Instance();
        profile.SetProperty(DIALY_CHALLENGE_TUTORIAL_DONE_KEY, 1);
        profile.UpdateProfile();
        object->SetActive(false);
    }

    // The button's neighbours are so near that a tap may hit one of them. So the lesson opens the
    // right screen itself.
    void Next() override {
        if (wayToEvents == CurrentPart() &&
            screenManager()->IsCurrent(KWYScreenManager::MainScreen))
            ChangeTo(KWYScreenManager::EventsScreen);
        AbstractOutgameTutorialScenario::Next();
    }

protected:
    void Wire(Wiring& w) override {
        AbstractOutgameTutorialScenario::Wire(w);
        WIRE(wayToEvents, wayToChallenge, isMissed, end);
    }

    void UpdatePart() override {
        if (!IsOngoing() || !HasTurnedBack())
            AbstractOutgameTutorialScenario::UpdatePart();
    }

private:
    static bool IsOngoing() { return MultiplayerState().DailyChallengeIsOngoing(); }
    static bool IsIn(const char* screen) { return screenManager()->IsCurrent(screen); }

    DOES(LeadToEvents) {
        *EventsScreens::ScrollToDailyChallengeWindow = true;
        if (IsIn(KWYScreenManager::MainScreen) && !Hub()->IsRacesButtonsOpened())
            Hub()->TappedRaceButton();
        if (IsIn(KWYScreenManager::EventsScreen))
            Next();
    }

    DOES(LeadToChallenge) {
        if (IsIn(KWYScreenManager::DailyChallengeScreen) || !IsOngoing())
            Next();
    }

    DOES(AwaitRide) {
        *Road::WentToGameplay = true; // the player himself touches the button
        if (!IsOngoing())
            Next();
    }

    // The challenge has ended meanwhile, so there is no race.
    DOES(GoBackToHub) {
        ChangeTo(KWYScreenManager::MainScreen);
        GoTo(end);
    }

    DOES(LeaveRanking) {
        if (!IsIn(KWYScreenManager::DailyChallengeScreen))
            Next(); // the sentence is about the ranking, which he has left
    }

    // The back key works during the lesson. If the player uses it, the lesson shows him the way
    // once more. If he goes back to the hub a second time, he wants to do something else, and the
    // lesson ends.
    bool HasTurnedBack() {
        const bool isInHub = IsIn(KWYScreenManager::MainScreen);
        const bool isInEvents =
            IsIn(KWYScreenManager::EventsScreen) && wayToChallenge != CurrentPart();
        if (!HasReached(wayToChallenge) || HasReached(isMissed) || !(isInHub || isInEvents))
            return false;
        *Road::WentToGameplay = false;
        if (isInHub && std::exchange(hasComeBack, true)) {
            *Road::TutorialStarted = false;
            *isPutOff = true;
            DeactiveTutorial();
        } else {
            GoTo(isInHub ? wayToEvents : wayToChallenge);
        }
        return true;
    }

    Ref<OutgameTutorialPart> wayToEvents, wayToChallenge, isMissed, end;
    bool hasComeBack = false; // he was on the hub before he has ridden
};
REGISTER_COMPONENT(DailyChallengeLesson);

// Changes the race that belongs to the lesson.
class DailyChallengeRaceLesson : public Component {
protected:
    void OnStart() override {
        Race& race = *GameplayController::Instance()->TheRace();
        race.DailyChallengeTutorialStarted =
            *Road::TutorialStarted && race.Setup.Mode == RaceMode::DAILY_CHALLENGE;
    }
};
REGISTER_COMPONENT(DailyChallengeRaceLesson);

// In the menu: begins the lesson when it is time, and its second half after the race.
class DailyChallengeLessonStart : public Component {
protected:
    void OnUpdate() override {
        if (!TimeIsUp(timer, 1))
            return;
        if (IsBack()) {
            const bool hasRidden = *Road::WentToGameplay; // otherwise he has turned back before it
            *Road::SecondPartOfTutorialStarted = hasRidden;
            Begin()->GoToStep(hasRidden ? AFTER_GAMEPLAY_STEP : RIDE_STEP);
        } else if (IsDue()) {
            *Road::TutorialStarted = true;
            Begin()->Next();
        }
    }

private:
    static bool IsBack() {
        return *Road::TutorialStarted && !*Road::SecondPartOfTutorialStarted && !LessonRuns() &&
               KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::DailyChallengeScreen);
    }

    static bool LessonRuns() { return App::Current().Find<DailyChallengeLesson>(true) != nullptr; }

    static bool IsDue() {
        const PlayerProfile* profile = PlayerProfile::InstanceOrNone();
        GameDataManager& data = GameDataManager::Instance();
        if (*Road::TutorialStarted || *isPutOff || !profile || !data.isDynamicDataLoaded ||
            *Hub::IS_QUIET || !KWYScreenManager::ArePopupsAllowed() ||
            ModalManager::WasAnyShown() ||
            !KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen) ||
            profile->GetPropertyAsInt(DIALY_CHALLENGE_TUTORIAL_DONE_KEY) == 1 ||
            profile->GetPropertyAsInt(DIALY_CHALLENGE_PLAYED_KEY) == 1)
            return false;
        const int level = data.GetSimpleDataInt("daily_challenge_tutorial_xp_level_to_trigger", 3);
        return PlayerState().Level() >= level && PlayerInventory::Instance().AreEventsAvailable() &&
               MultiplayerState().DailyChallengeIsOngoing();
    }

    AbstractOutgameTutorialScenario* Begin() {
        auto* lesson = Template::Named("DailyChallengeTutorialScenario")
                           .Make(*object)
                           .Find<AbstractOutgameTutorialScenario>();
        lesson->ActiveTutorial();
        return lesson;
    }

    float timer = 1; // seconds until the next check
};
REGISTER_COMPONENT(DailyChallengeLessonStart);

} // namespace Kwy

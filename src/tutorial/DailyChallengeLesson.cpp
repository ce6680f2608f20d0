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

static const PerRun<bool> isPutOff; // until the next start of the game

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
        profile.UpdateProfile({}, {});
        object->SetActive(false);
    }

    // The button's neighbours are near, and lead to other lessons.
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

    // Without a race: the challenge has ended meanwhile.
    DOES(GoBackToHub) {
        ChangeTo(KWYScreenManager::MainScreen);
        GoTo(end);
    }

    DOES(LeaveRanking) {
        if (!IsIn(KWYScreenManager::DailyChallengeScreen))
            Next(); // he has left the places that it speaks of
    }

    // The back key works meanwhile. Wherever he goes, he is shown the way once more. If he goes
    // back to the hub again, he wants something else there.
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
    bool hasComeBack = false; // to the hub, without his race
};
REGISTER_COMPONENT(DailyChallengeLesson);

// In the race of the lesson.
class DailyChallengeRaceLesson : public Component {
protected:
    void OnStart() override {
        Race& race = *GameplayController::Instance()->TheRace();
        race.DailyChallengeTutorialStarted =
            *Road::TutorialStarted && race.Setup.Mode == RaceMode::DAILY_CHALLENGE;
    }
};
REGISTER_COMPONENT(DailyChallengeRaceLesson);

// Looks in the menu whether it is time for the lesson or for its second half.
class DailyChallengeLessonStart : public Component {
protected:
    void OnUpdate() override {
        if (!TimeIsUp(timer, 1))
            return;
        if (IsBack()) {
            const bool hasRidden = *Road::WentToGameplay; // else he has left the card before it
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

    float timer = 1; // seconds until the next look
};
REGISTER_COMPONENT(DailyChallengeLessonStart);

} // namespace Kwy

#include "data/CyclistActions.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "menu/ContextTutorials.h"
#include "menu/FeatureLessons.h"
#include "menu/HubFeatures.h"
#include "multiplayer/HeadToHeadLeaguesScreen.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "race/view/InGameActionButton.h"
#include "tutorial/TutorialController.h"
#include "tutorial/TutorialTextBox.h"

#include <algorithm>
#include <limits>
#include <utility>

// The coach goes along with the first duel: on the leagues screen, before the race, in it, over its
// result, and once through all tabs.
namespace Kwy {

namespace {

constexpr TutorialType DUEL = TutorialType::ONE_ON_ONE;
// How far it has come, for the next start: 1 once its race has begun, later the sentence.
constexpr const char* REACHED_KEY = "DuelTut";
// The sentences, as the table of tutorials has them.
enum Sentence {
    RIVAL = 2,
    GOAL,
    SPRINT,
    ENERGY,
    SPEED,
    RESULT,
    GROUP,
    FANS,
    LEAGUES,
    RIVALS,
    BEST
};

int Reached() {
    return Player::PlayerProfile::Instance().GetPropertyAsInt(REACHED_KEY);
}

bool HasRidden() {
    return Reached() > 0;
}

void Remember(int reached) {
    Player::PlayerProfile& profile = Player::PlayerProfile::Instance();
    profile.SetProperty(REACHED_KEY, reached);
    profile.UpdateProfile({}, {});
}

void BeCurrent(TutorialData* lesson) {
    Tutorial::TutorialController::Instance().SetCurrentTutorial(lesson);
}

} // namespace

TutorialData* FeatureLessons::Unfinished(TutorialType type) {
    if (*Hub::IS_QUIET || TutorialController::IsMandatoryTutorialInProgress() ||
        !GameDataManager::Instance().isDynamicDataLoaded)
        return nullptr;
    return Tutorial::TutorialStateData::Instance().GetTutorialOfTypeIfNotFinished(type);
}

void FeatureLessons::KeepBetween(TutorialData& lesson, int first, int last) {
    while (lesson.currentTutorialStep < first && !lesson.IsFinished())
        lesson.NextStep();
    while (lesson.currentTutorialStep > last)
        lesson.PreviousStep();
}

bool FeatureLessons::IsFirstDuel() {
    const TutorialData* lesson = Unfinished(DUEL);
    return lesson && lesson->currentTutorialStep < RESULT && !HasRidden();
}

bool FeatureLessons::IsFirstDuelRunning() {
    const GameplayController* race = GameplayController::Instance();
    return race && race->TheRace() && race->TheRace()->Setup.Mode == RaceMode::HEAD_TO_HEAD &&
           Tutorial::TutorialController::Instance().CurrentTutorialType() == DUEL;
}

// Whether this sentence is still to be said, or is being said right now.
static bool IsToCome(int sentence) {
    const TutorialData* lesson = Tutorial::TutorialController::Instance().CurrentTutorialData();
    return FeatureLessons::IsFirstDuelRunning() && lesson->currentTutorialStep <= sentence;
}

// A friend's challenge may lead over a long road, where nobody wins who sprints from its start.
bool FeatureLessons::IsFirstSprintToCome() {
    constexpr int TILES_OF_SPRINT = 85;
    if (!IsToCome(SPRINT))
        return false;
    const Race& race = *GameplayController::Instance()->TheRace();
    return race.Map.LengthInTiles - race.PlayerLeader->GetCurrentTile() <= TILES_OF_SPRINT;
}

bool FeatureLessons::IsSpeedToCome() {
    return IsToCome(ENERGY); // the next one asks for it
}

// On the leagues screen. A sentence that asks for a tab goes on when that tab is open.
class DuelLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    void OnEnable() override {
        TutorialData* lesson = FeatureLessons::Unfinished(DUEL);
        if (lesson && (lesson->currentTutorialStep >= GOAL || HasRidden())) // back from the race
            FeatureLessons::KeepBetween(*lesson, std::max<int>(RESULT, Reached()),
                                        std::numeric_limits<int>::max());
        else if (lesson) // or from its card, without having ridden
            FeatureLessons::KeepBetween(*lesson, 0, RIVAL - 1);
    }

    void OnDisable() override { BeCurrent(nullptr); }

    void OnUpdate() override {
        using Tab = HeadToHeadLeaguesScreen::HeadToHeadScreenType;
        constexpr std::pair<int, Tab> WANTED[] = {{GROUP, Tab::PLAY},
                                                  {LEAGUES, Tab::LEAGUES_INFO},
                                                  {RIVALS, Tab::RIVALS},
                                                  {BEST, Tab::LEAGUES_BEST_RANKING}};
        TutorialData* lesson = FeatureLessons::Unfinished(DUEL);
        if (lesson)
            for (const auto& [sentence, tab] : WANTED)
                if (lesson->currentTutorialStep == sentence &&
                    object->FindAbove<HeadToHeadLeaguesScreen>()->ShownTab() == tab) {
                    lesson->NextStep();
                    break;
                }
        if (lesson && lesson->currentTutorialStep > std::max<int>(RESULT, Reached()))
            Remember(lesson->currentTutorialStep);
        BeCurrent(lesson);
        const bool isNeeded = lesson && lesson->IsNeededNowForScreen("one_on_one");
        // A result that is still to be shown may wait for the leagues.
        box->Say(isNeeded ? lesson : nullptr, !OrbituneHeadToHeadManager::Current().NextToShow());
    }

private:
    Ref<TutorialTextBox> box;
};
REGISTER_COMPONENT(DuelLesson);

// While the race is prepared.
class DuelLoadingLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    void OnStart() override {
        if (!FeatureLessons::IsFirstDuel())
            return;
        TutorialData& lesson = *FeatureLessons::Unfinished(DUEL);
        FeatureLessons::KeepBetween(lesson, RIVAL, RIVAL);
        BeCurrent(&lesson);
        box->Setup(lesson);
    }

private:
    Ref<TutorialTextBox> box;
};
REGISTER_COMPONENT(DuelLoadingLesson);

class DuelRaceLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    void OnStart() override {
        const auto& state = MultiplayerState();
        Race& race = *GameplayController::Instance()->TheRace();
        isOn = race.Setup.IsMultiplayer() && state.IsPlayingHeadToHeadMode &&
               FeatureLessons::IsFirstDuel();
        if (!isOn)
            return;
        TutorialData& lesson = *FeatureLessons::Unfinished(DUEL);
        FeatureLessons::KeepBetween(lesson, GOAL, SPEED);
        BeCurrent(&lesson);
        race.ComputerRidersMatchPace = true;
        box->Setup(lesson);
    }

    void OnUpdate() override {
        TutorialData* lesson = isOn ? FeatureLessons::Unfinished(DUEL) : nullptr;
        if (!lesson)
            return;
        if (GameplayController::Instance()->IsStarted() && !HasRidden())
            Remember(1); // however it ends, the next one costs what duels cost
        if (lesson->currentTutorialStep == SPRINT) {
            if (IsSprinting())
                lesson->NextStep();
            else
                WaitForSprint();
        } else if (lesson->currentTutorialStep == SPEED &&
                   GameplayController::Instance()->GetFastForwardingSpeed() > 1) {
            lesson->NextStep();
        }
    }

private:
    // Until then the race simply runs, and on a long road it runs faster: he has nothing to do.
    void WaitForSprint() {
        box->Hide(IsSprintOffered());
        if (!FeatureLessons::IsFirstSprintToCome())
            GameplayController::Instance()->SetFastForwardingSpeed(4);
    }
    static bool IsSprinting() {
        const auto& riders = GameplayController::Instance()->TheRace()->PlayerCyclists;
        return std::ranges::any_of(
            riders, [](const Cyclist* rider) { return ActionSets::SPRINTS.Has(rider->Action()); });
    }
    static bool IsSprintOffered() {
        const auto cards = App::Current().FindAll<InGameActionButton>();
        return std::ranges::any_of(cards, [](const InGameActionButton* card) {
            return card->IsVisible() &&
                   card->Action() == CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE;
        });
    }

    Ref<TutorialTextBox> box;
    bool isOn = false;
};
REGISTER_COMPONENT(DuelRaceLesson);

// Over the result of the first race.
class DuelResultLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    // Not when it is enabled: so is each popup for an instant while it is made.
    void OnUpdate() override {
        TutorialData* lesson = isOn ? nullptr : FeatureLessons::Unfinished(DUEL);
        if (!lesson || lesson->currentTutorialStep != RESULT)
            return;
        isOn = true;
        box->Setup(*lesson);
    }

    void OnDisable() override {
        TutorialData* lesson =
            std::exchange(isOn, false) ? FeatureLessons::Unfinished(DUEL) : nullptr;
        if (lesson && lesson->currentTutorialStep == RESULT)
            lesson->NextStep();
    }

private:
    Ref<TutorialTextBox> box;
    bool isOn = false;
};
REGISTER_COMPONENT(DuelResultLesson);

} // namespace Kwy

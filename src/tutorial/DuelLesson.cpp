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

// The coach explains the first duel: on the leagues screen, before the race, during it, above its
// result, and afterwards on all tabs.
namespace Kwy {

namespace {

constexpr TutorialType DUEL = TutorialType::ONE_ON_ONE;
// The player's progress in this lesson, saved for the next start: 1 once the race has begun, later
// the number of the sentence.
constexpr const char* REACHED_KEY = "DuelTut";
// The sentences by their numbers in the table of tutorials.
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
    profile.UpdateProfile();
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

// Whether this sentence has not been closed yet.
static bool IsToCome(int sentence) {
    const TutorialData* lesson = Tutorial::TutorialController::Instance().CurrentTutorialData();
    return FeatureLessons::IsFirstDuelRunning() && lesson->currentTutorialStep <= sentence;
}

// A friend's challenge may be a long stage. A sprint from the start would lose it, so the lesson
// waits until the finish is near.
bool FeatureLessons::IsFirstSprintToCome() {
    constexpr int TILES_OF_SPRINT = 85;
    if (!IsToCome(SPRINT))
        return false;
    const Race& race = *GameplayController::Instance()->TheRace();
    return race.Map.LengthInTiles - race.PlayerLeader->GetCurrentTile() <= TILES_OF_SPRINT;
}

bool FeatureLessons::IsSpeedToCome() {
    return IsToCome(ENERGY); // the sentence after this one asks the player to speed up
}

// On the leagues screen. If a sentence asks the player to open a tab, the lesson goes on once that
// tab is open.
class DuelLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    void OnEnable() override {
        TutorialData* lesson = FeatureLessons::Unfinished(DUEL);
        if (lesson && (lesson->currentTutorialStep >= GOAL || HasRidden())) // after the race
            FeatureLessons::KeepBetween(*lesson, std::max<int>(RESULT, Reached()),
                                        std::numeric_limits<int>::max());
        else if (lesson) // he comes here for the first time, or has turned back before the start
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
        // Results that the player has not seen are shown first.
        box->Say(isNeeded ? lesson : nullptr, !OrbituneHeadToHeadManager::Current().NextToShow());
    }

private:
    Ref<TutorialTextBox> box;
};
REGISTER_COMPONENT(DuelLesson);

// Explains the screen on which the race is prepared.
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
            Remember(1); // only the first duel is free, however its race ends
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
    // The player has nothing to do before the sprint, so a long stage runs faster until then.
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

// Above the result of the first race.
class DuelResultLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    // Begins here and not in OnEnable(), since each popup is enabled for a moment while it is
    // created.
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

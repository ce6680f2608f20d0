#include "clans/events/ClanEventHistoryData.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "menu/ContextTutorials.h"
#include "menu/FeatureLessons.h"
#include "player/MultiplayerStateData.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "tutorial/TutorialTextBox.h"

#include <optional>
#include <utility>

// The coach explains the first event of the clan, and later the first race that is lost there.
namespace Kwy {

using enum TutorialType;

bool FeatureLessons::IsFirstClanRace() {
    return Unfinished(CLAN_EVENT_WIN) != nullptr;
}

static const PerRun<bool> isFirstRaceLaunched;

static TutorialData* LessonOfEvent() {
    if (TutorialData* first = FeatureLessons::Unfinished(CLAN_EVENT_WIN))
        return first;
    TutorialData* lost = FeatureLessons::Unfinished(CLAN_EVENT_FAIL);
    return lost && lost->currentTutorialStep > 0 ? lost : nullptr; // it starts on the result
}

// These lessons only ask the player to start a race, so with the start they are over.
void FeatureLessons::ClanRaceStarted() {
    *isFirstRaceLaunched = IsFirstClanRace();
    TutorialData* lesson = LessonOfEvent();
    while (lesson && !lesson->IsFinished())
        lesson->NextStep();
}

void FeatureLessons::ClanRaceTakenBack() {
    *isFirstRaceLaunched = false;
    if (TutorialData* lesson =
            Tutorial::TutorialStateData::Instance().GetTutorialOfType(CLAN_EVENT_WIN))
        lesson->Reset();
}

// In the first clan race the opponents only keep the pace of their group.
class ClanRaceLesson : public Component {
protected:
    void OnStart() override {
        if (MultiplayerState().IsPlayingClanEvent && std::exchange(*isFirstRaceLaunched, false))
            GameplayController::Instance()->TheRace()->ComputerRidersMatchPace = true;
    }
};
REGISTER_COMPONENT(ClanRaceLesson);

class ClanEventLesson : public Component {
protected:
    void Wire(Wiring& w) override {
        w("tutorialTextBox", box);
        WIRE(event, assign, pick, before);
    }

    void OnUpdate() override {
        TutorialData* lesson = LessonOfEvent();
        const auto said =
            lesson ? SaidHere(lesson->TutorialType() == CLAN_EVENT_FAIL) : std::nullopt;
        if (said) {
            FeatureLessons::KeepBetween(*lesson, said->first, said->second);
            Tutorial::TutorialController::Instance().SetCurrentTutorial(lesson);
        }
        box->Say(said ? lesson : nullptr);
    }

    void OnDisable() override {
        Tutorial::TutorialController::Instance().SetCurrentTutorial(nullptr);
    }

private:
    using Sentences = std::pair<int, int>; // the numbers of the first and the last one

    std::optional<Sentences> SaidHere(bool hasLost) const {
        const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
        if (hasLost)
            return event->IsActive()  ? std::optional(Sentences(1, 1))
                   : pick->IsActive() ? std::optional(Sentences(2, 2))
                                      : std::nullopt;
        if (event->IsActive())
            return player.AssignedCyclistsIds.empty() ? Sentences(0, 1) : Sentences(4, 4);
        if (assign->IsActive())
            return Sentences(2, 3);
        if (pick->IsActive())
            return player.CurrentlySelectedTeamCyclistsIds.empty() ? Sentences(5, 5)
                                                                   : Sentences(6, 6);
        return before->IsActive() ? std::optional(Sentences(7, 7)) : std::nullopt;
    }

    Ref<TutorialTextBox> box;
    Ref<Object> event, assign, pick, before; // views of the event
};
REGISTER_COMPONENT(ClanEventLesson);

// Explains the first lost race, above its result, if the player may try again today.
class ClanResultLesson : public Component {
protected:
    void Wire(Wiring& w) override { w("tutorialTextBox", box); }

    // Begins here and not in OnEnable(), since each popup is enabled for a moment while it is
    // created.
    void OnUpdate() override {
        const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
        TutorialData* lesson = isOn ? nullptr : FeatureLessons::Unfinished(CLAN_EVENT_FAIL);
        if (!lesson || lesson->currentTutorialStep > 0 || !player.Result || player.Result->Won ||
            !player.IsPlayPossible() || !player.AreCyclistsAvailable())
            return;
        isOn = true;
        box->Setup(*lesson);
    }

    void OnDisable() override {
        TutorialData* lesson =
            std::exchange(isOn, false) ? FeatureLessons::Unfinished(CLAN_EVENT_FAIL) : nullptr;
        if (lesson && lesson->currentTutorialStep == 0)
            lesson->NextStep();
    }

private:
    Ref<TutorialTextBox> box;
    bool isOn = false;
};
REGISTER_COMPONENT(ClanResultLesson);

} // namespace Kwy

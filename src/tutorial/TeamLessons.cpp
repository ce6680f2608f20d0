#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/StagesScreen.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "hub/MainScreen.h"
#include "menu/KWYScreenManager.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "team/TeamData.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/TeamPodium.h"
#include "tutorial/TutorialResultsPopup.h"
#include "ui/ModalManager.h"

#include <algorithm>

// The lessons after the first two races. Both begin with the team on a podium, and end with the
// start of the next race.
namespace Kwy {

class TeamLesson : public AbstractOutgameTutorialScenario {
protected:
    void Wire(Wiring& w) override {
        AbstractOutgameTutorialScenario::Wire(w);
        WIRE(podium);
    }

    // The riders' cards appear once the player has claimed his reward.
    DOES(PresentTeam) {
        const auto results = ModalManager::Find<TutorialResultsPopup>();
        if (!teamAnimated && !(results && results->object->IsActive())) {
            teamAnimated = true;
            podium->ShowCards();
        }
    }

    void LeavePodium() { podium->object->SetActive(false); }

    static StagesScreen* Stages() {
        const Ref<KWYScreenManager> menu = screenManager();
        return menu->IsCurrent(KWYScreenManager::StageScreen)
                   ? dynamic_cast<StagesScreen*>(menu->currentScreen.Get())
                   : nullptr;
    }

private:
    Ref<TeamPodium> podium;
    bool teamAnimated = false;
};

// Who rides for the player, and which race comes next.
class FirstOutgameTutorialScenario : public TeamLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_I; }

private:
    DOES(ShowStage) {
        LeavePodium();
        if (!Stages())
            MoveToStage();
    }
};
REGISTER_COMPONENT(FirstOutgameTutorialScenario);

// How to open a stage, and the riders that it wants.
class SecondOutgameTutorialScenario : public TeamLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_II; }

protected:
    void Wire(Wiring& w) override {
        TeamLesson::Wire(w);
        WIRE(teamIsReady, tutorialOverlay);
    }

private:
    DOES(GoToHub) {
        LeavePodium();
        Next();
    }

    DOES(ShowWaysToRace) {
        if (!raceButtonPressed)
            Hub()->TappedRaceButton();
        raceButtonPressed = true;
        if (screenManager()->IsCurrent(KWYScreenManager::CareerScreen))
            Next(); // no other race is open yet, so RACE has opened the career
    }

    DOES(ShowCareer) { ChangeTo(KWYScreenManager::CareerScreen); }

    DOES(ShowStage) {
        if (!std::exchange(transitionToStagesScreenStarted, true) && !Stages())
            MoveToStage();
    }

    DOES(ShowTeamOfStage) {
        if (StagesScreen* stages = Stages(); stages && !TeamPanel())
            stages->ShowTeam();
    }

    DOES(FindSprinter) {
        const CompetitionStatePtr race = Career().GetCurrentCompetition();
        const auto isSprinter = [](const CyclistDataPtr& rider) {
            return rider->CyclistId() == Globals::CYCLIST_ID_ASSIGNED_IN_TUTORIAL;
        };
        if (CareerTeamController* panel = TeamPanel();
            panel && race && race->PlayerTeam &&
            std::ranges::none_of(race->PlayerTeam->Cyclists, isSprinter))
            panel->AutofindTapped(0);
        GoTo(teamIsReady);
    }

    // A second to look back, then the next race.
    DOES(FadeOut) {
        constexpr float SECONDS = 1;
        tutorialOverlay->visible = true;
        tutorialOverlay->color.a =
            std::min(1.0f, tutorialOverlay->color.a + FrameSeconds() / SECONDS);
        CurrentPart()->object->opacity = 1 - tutorialOverlay->color.a;
        if (tutorialOverlay->color.a >= 1)
            Next();
    }

    static CareerTeamController* TeamPanel() {
        StagesScreen* stages = Stages();
        CareerTeamController* panel =
            stages ? stages->object->Find<CareerTeamController>() : nullptr;
        return panel && panel->object->IsActive() ? panel : nullptr;
    }

    Ref<OutgameTutorialPart> teamIsReady;
    Ref<Image> tutorialOverlay;
    bool raceButtonPressed = false, transitionToStagesScreenStarted = false;
};
REGISTER_COMPONENT(SecondOutgameTutorialScenario);

} // namespace Kwy

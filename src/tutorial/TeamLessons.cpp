#include "app/hub/MainScreen.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/StagesScreen.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "menu/KWYScreenManager.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "team/TeamData.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/TeamPodium.h"
#include "tutorial/TutorialResultsPopup.h"
#include "ui/ModalManager.h"

#include <algorithm>

// The lessons after the first two races. Both begin with the team on its podium and end at the
// start of the next race.
namespace Kwy {

class TeamLesson : public AbstractOutgameTutorialScenario {
protected:
    void Wire(Wiring& w) override {
        AbstractOutgameTutorialScenario::Wire(w);
        WIRE(podium);
    }

    // Its cards come once the player has taken his reward.
    void PresentTeam(int lastPart) {
        podium->object->SetActive(CurrentStep() <= lastPart);
        const auto results = ModalManager::Find<TutorialResultsPopup>("TutorialResultsPopup");
        if (!teamAnimated && !(results && results->object->IsActive())) {
            teamAnimated = true;
            podium->ShowCards();
        }
    }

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

// Who rides for the player, and where the road goes next.
class FirstOutgameTutorialScenario : public TeamLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_I; }

protected:
    void UpdatePart() override {
        PresentTeam(1);
        if (CurrentStep() == 2 && !Stages())
            MoveToStage();
    }
};
REGISTER_COMPONENT(FirstOutgameTutorialScenario);

// The way to a stage, and the riders that it wants.
class SecondOutgameTutorialScenario : public TeamLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_II; }

protected:
    void Wire(Wiring& w) override {
        TeamLesson::Wire(w);
        WIRE(tutorialOverlay);
    }

    void UpdatePart() override {
        PresentTeam(0);
        switch (CurrentStep()) {
        case 1:
        case 17:
        case 19:
            Next();
            break;
        case 2:
            if (!raceButtonPressed)
                Hub()->TappedRaceButton();
            raceButtonPressed = true;
            if (screenManager()->IsCurrent(KWYScreenManager::CareerScreen))
                Next(); // there is no other way to race yet
            break;
        case 3:
            ChangeTo(KWYScreenManager::CareerScreen);
            break;
        case 4:
            if (!std::exchange(transitionToStagesScreenStarted, true) && !Stages())
                MoveToStage();
            break;
        case 5:
            if (StagesScreen* stages = Stages(); stages && !TeamPanel())
                stages->ShowTeam();
            break;
        case 6:
            FindSprinter();
            GoToStep(16);
            break;
        case 18:
            FadeOut();
            break;
        default:
            break;
        }
    }

private:
    static CareerTeamController* TeamPanel() {
        StagesScreen* stages = Stages();
        CareerTeamController* panel =
            stages ? stages->object->Find<CareerTeamController>() : nullptr;
        return panel && panel->object->IsActive() ? panel : nullptr;
    }

    static void FindSprinter() {
        const CompetitionStatePtr race = Career().GetCurrentCompetition();
        if (!race || !race->PlayerTeam)
            return;
        const auto& riders = race->PlayerTeam->Cyclists;
        const bool isThere = std::ranges::any_of(riders, [](const CyclistDataPtr& rider) {
            return rider->CyclistId() == Globals::CYCLIST_ID_ASSIGNED_IN_TUTORIAL;
        });
        if (CareerTeamController* panel = TeamPanel(); panel && !isThere)
            panel->AutofindTapped(0);
    }

    // A second to look back, then the road.
    void FadeOut() {
        constexpr float SECONDS = 1;
        tutorialOverlay->visible = true;
        tutorialOverlay->color.a =
            std::min(1.0f, tutorialOverlay->color.a + FrameSeconds() / SECONDS);
        CurrentPart()->object->opacity = 1 - tutorialOverlay->color.a;
        if (tutorialOverlay->color.a >= 1)
            Next();
    }

    Ref<Image> tutorialOverlay;
    bool raceButtonPressed = false, transitionToStagesScreenStarted = false;
};
REGISTER_COMPONENT(SecondOutgameTutorialScenario);

} // namespace Kwy

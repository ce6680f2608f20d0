#include "career/CareerStateData.h"
#include "career/StagesScreen.h"
#include "engine/Wiring.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "team/ActionsLevelingManager.h"
#include "team/TeamManagmentScreen.h"
#include "team/UpgradePopup.h"
#include "tutorial/ImprovementLesson.h"
#include "ui/ModalManager.h"

// Two lessons for a longer road than the game takes today: nothing leads to them, and whoever wants
// them calls TutorialController::UpdateTutorial with their steps.
namespace Kwy {

// The challenge of the day, a better action, and the way to the next race.
class FifthOutgameTutorialScenario : public ImprovementLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_V; }

protected:
    void UpdatePart() override {
        switch (CurrentStep()) {
        case 0:
            OpenChallenge();
            break;
        case 1:
            if (!IsChallengeOngoing())
                Next();
            break;
        case 2:
            ChangeTo(KWYScreenManager::TeamManagment);
            break;
        case 3:
        case 5:
            ShowTeam(&TeamManagmentScreen::GoToActionsTab);
            LightSprint();
            if (ActionPopup())
                Next();
            break;
        case 4:
            if (ActionPopup())
                break;
            PretendToImproveSprint();
            Next();
            break;
        case 6:
            if (ActionPopup())
                break;
            Start(ImproveSprint());
            ChangeTo(KWYScreenManager::MainScreen);
            Next();
            break;
        case 7:
            if (!screenManager()->IsCurrent(KWYScreenManager::TeamManagment))
                Next();
            break;
        case 8: // through the career
            if (screenManager()->IsCurrent(KWYScreenManager::CareerScreen)) {
                MoveToStage();
                Next();
            } else {
                ChangeTo(KWYScreenManager::MainScreen);
            }
            break;
        case 9:
            ChangeTo(KWYScreenManager::StageScreen);
            Next();
            break;
        case 10:
            ChangeTo(KWYScreenManager::StageScreen);
            break;
        case 11:
            screenManager()
                ->Screen<StagesScreen>(KWYScreenManager::StageScreen)
                ->toGame(Career().GetSelectedStage()->StaticData->EtapeNumber, false);
            Next();
            break;
        default:
            break;
        }
    }

private:
    static bool IsChallengeOngoing() { return MultiplayerState().DailyChallengeIsOngoing(); }

    void OpenChallenge() {
        const ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
        if (actions.AnyUpgradeDone() || actions.AnyUpgradeInProgress())
            GoToStep(7);
        else if (!IsChallengeOngoing())
            Next();
        else if (isNew && !screenManager()->IsCurrent(KWYScreenManager::DailyChallengeScreen))
            EventsScreens::GoToDailyChallenge();
    }
};
REGISTER_COMPONENT(FifthOutgameTutorialScenario);

// How a booster is bought, and the first ones as a present.
class SixthOutgameTutorialScenario : public ImprovementLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_VI; }

protected:
    void Wire(Wiring& w) override {
        ImprovementLesson::Wire(w);
        WIRE_OPTIONAL(shownWithBooster);
    }

    void UpdatePart() override {
        switch (CurrentStep()) {
        case 0:
            if (BoostersManager::Instance().HowMany(BOOSTER) >= 2) {
                boosterGiven = true;
                GoToStep(2);
            } else {
                Next();
            }
            break;
        case 1:
            if (const BoosterStaticData* booster = Booster(); !booster)
                Next();
            else if (const auto popup = ModalManager::Find<BuyBoosterPopup>("BuyBoosterPopup");
                     popup && !popup->object->IsActive())
                popup->Setup(*booster);
            break;
        case 3:
            if (!std::exchange(boosterGiven, true))
                GiveBooster("LaterBooster");
            break;
        default:
            break;
        }
        for (const Ref<Object>& each : shownWithBooster)
            each->SetActive(CurrentStep() == 3);
    }

private:
    std::vector<Ref<Object>> shownWithBooster;
    bool boosterGiven = false;
};
REGISTER_COMPONENT(SixthOutgameTutorialScenario);

} // namespace Kwy

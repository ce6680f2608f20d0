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

// Two lessons for a longer tutorial than today's: the game does not start them. To show them, call
// TutorialController::UpdateTutorial with their steps.
namespace Kwy {

// The daily challenge, an upgraded action, and how to open the next race.
class FifthOutgameTutorialScenario : public ImprovementLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_V; }

protected:
    void Wire(Wiring& w) override {
        ImprovementLesson::Wire(w);
        WIRE(hasPractised);
    }

private:
    static bool IsChallengeOngoing() { return MultiplayerState().DailyChallengeIsOngoing(); }

    DOES(OpenChallenge) {
        const ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
        if (actions.AnyUpgradeDone() || actions.AnyUpgradeInProgress())
            GoTo(hasPractised);
        else if (!IsChallengeOngoing())
            Next();
        else if (isNew && !screenManager()->IsCurrent(KWYScreenManager::DailyChallengeScreen))
            EventsScreens::GoToDailyChallenge();
    }

    DOES(LeaveChallenge) {
        if (!IsChallengeOngoing())
            Next();
    }

    DOES(ShowRiders) { ChangeTo(KWYScreenManager::TeamManagment); }

    DOES(ChooseSprint) {
        ShowTeam(&TeamManagmentScreen::GoToActionsTab);
        LightSprint();
        if (ActionPopup())
            Next();
    }

    DOES(PretendToPractise) {
        if (ActionPopup())
            return;
        PretendToImproveSprint();
        Next();
    }

    DOES(Practise) {
        if (ActionPopup())
            return;
        Start(ImproveSprint());
        ChangeTo(KWYScreenManager::MainScreen);
        Next();
    }

    DOES(LeaveTeam) {
        if (!screenManager()->IsCurrent(KWYScreenManager::TeamManagment))
            Next();
    }

    // Opens the stage by way of the career.
    DOES(LeadToStage) {
        if (screenManager()->IsCurrent(KWYScreenManager::CareerScreen)) {
            MoveToStage();
            Next();
        } else {
            ChangeTo(KWYScreenManager::MainScreen);
        }
    }

    DOES(GoToStage) {
        ShowStage();
        Next();
    }

    DOES(ShowStage) { ChangeTo(KWYScreenManager::StageScreen); }

    DOES(StartRace) {
        screenManager()
            ->Screen<StagesScreen>(KWYScreenManager::StageScreen)
            ->toGame(Career().GetSelectedStage()->StaticData->EtapeNumber, false);
        Next();
    }

    Ref<OutgameTutorialPart> hasPractised;
};
REGISTER_COMPONENT(FifthOutgameTutorialScenario);

// How to buy boosters. The first ones are a present.
class SixthOutgameTutorialScenario : public ImprovementLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_VI; }

protected:
    void Wire(Wiring& w) override {
        ImprovementLesson::Wire(w);
        WIRE(ownsBoosters, present);
        WIRE_OPTIONAL(shownWithBooster);
    }

    void UpdatePart() override {
        ImprovementLesson::UpdatePart();
        for (const Ref<Object>& each : shownWithBooster)
            each->SetActive(HasReached(present));
    }

private:
    DOES(CountBoosters) {
        if (BoostersManager::Instance().HowMany(BOOSTER) < 2)
            return Next();
        boosterGiven = true;
        GoTo(ownsBoosters);
    }

    DOES(OfferBooster) {
        const BoosterStaticData* booster = Booster();
        const auto popup = ModalManager::Find<BuyBoosterPopup>();
        if (!booster)
            Next();
        else if (popup && !popup->object->IsActive())
            popup->Setup(*booster);
    }

    DOES(GiveBoosters) {
        if (!std::exchange(boosterGiven, true))
            GiveBooster("LaterBooster");
    }

    Ref<OutgameTutorialPart> ownsBoosters, present;
    std::vector<Ref<Object>> shownWithBooster;
    bool boosterGiven = false;
};
REGISTER_COMPONENT(SixthOutgameTutorialScenario);

} // namespace Kwy

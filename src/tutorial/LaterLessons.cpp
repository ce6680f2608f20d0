#include "career/CareerStateData.h"
#include "career/StagesScreen.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "menu/EventsScreens.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/MultiplayerStateData.h"
#include "player/OwedRewards.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "team/ActionCards.h"
#include "team/ActionsLevelingManager.h"
#include "team/TeamData.h"
#include "team/TeamManagmentScreen.h"
#include "team/UpgradePopup.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "ui/ModalManager.h"

// Two lessons for a longer road than the game takes today: nothing leads to them, and whoever wants
// them calls TutorialController::UpdateTutorial with their steps.
namespace Kwy {

// The challenge of the day, a better action, and the way to the next race.
class FifthOutgameTutorialScenario : public AbstractOutgameTutorialScenario {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_V; }

protected:
    void UpdatePart() override {
        const bool isNew = std::exchange(previousStep, CurrentStep()) != CurrentStep();
        ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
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
            ShowActions(isNew);
            if (IsPopupOpen())
                Next();
            break;
        case 4:
            if (IsPopupOpen())
                break;
            actions.AddFakeUpgrade();
            if (const auto top = App::Current().Find<MainHUD>())
                top->AnimateSoftCurrencyBy(-PriceOfSprint(), 1, 0);
            TeamManagmentScreen::Made()->Refresh();
            Next();
            break;
        case 5:
            ShowActions(false);
            if (IsPopupOpen())
                Next();
            break;
        case 6:
            if (IsPopupOpen())
                break;
            actions.LoadActionsLevelingStaticData();
            if (!actions.AnyUpgradeDone())
                App::Current().Runner().Start(ImproveSprint());
            ChangeTo(KWYScreenManager::MainScreen);
            Next();
            break;
        case 7:
            if (!screenManager()->IsCurrent(KWYScreenManager::TeamManagment))
                Next();
            break;
        case 8:
            OpenStage();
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
                ->toGame(Globals::TUTORIAL_ETAPE_ID, false);
            Next();
            break;
        default:
            break;
        }
    }

private:
    static constexpr CyclistActionType SPRINT_CARD =
        CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE;
    static constexpr int PRICE_WITHOUT_A_LEVEL = 1000;

    static bool IsChallengeOngoing() { return MultiplayerState().DailyChallengeIsOngoing(); }

    void OpenChallenge() {
        const bool isThere = screenManager()->IsCurrent(KWYScreenManager::DailyChallengeScreen);
        const ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
        if (actions.AnyUpgradeDone() || actions.AnyUpgradeInProgress())
            GoToStep(7);
        else if (!IsChallengeOngoing())
            Next();
        else if (!isThere && !std::exchange(step1SetupDone, true))
            EventsScreens::GoToDailyChallenge();
    }

    static bool IsPopupOpen() {
        const auto popup = ModalManager::Find<UpgradePopup>("UpgradePopupModal");
        return popup && popup->object->IsActive();
    }

    void ShowActions(bool goesToTab) {
        ChangeTo(KWYScreenManager::TeamManagment);
        if (const auto team = TeamManagmentScreen::Made(); team && goesToTab)
            team->GoToActionsTab();
        for (const ActionCardView* card : App::Current().FindAll<ActionCardView>())
            if (card->Action() == SPRINT_CARD)
                CurrentPart()->Light(card->object);
    }

    static int PriceOfSprint() {
        const ActionLevelingData* sprint =
            ActionsLevelingManager::Instance().GetActionData_AllowNull(SPRINT_CARD);
        const ActionLevelStaticData* next =
            sprint ? sprint->GetNextLevelStaticDataAllowNull() : nullptr;
        return next ? next->PriceSoft : PRICE_WITHOUT_A_LEVEL;
    }

    static Task ImproveSprint() {
        ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
        Answer<> started;
        actions.UpgradeAction(SPRINT_CARD, started, started, true);
        co_await started;
        actions.SpeedUpAllExistingUpgrades();
    }

    // Through the career, whose first race stands for the lesson's road.
    void OpenStage() {
        const Ref<KWYScreenManager> menu = screenManager();
        if (!menu->IsCurrent(KWYScreenManager::CareerScreen))
            return ChangeTo(KWYScreenManager::MainScreen);
        if (std::exchange(step7SetupDone, true))
            return;
        CareerStateData& career = Career();
        career.InitInside();
        career.SelectedSeason = 1;
        career.SelectedCompetition = Globals::TUTORIAL_COMPETITION_ID;
        career.GetCurrentCompetition()->InitializeWithTeam(TeamData::Create(nullptr, true, false),
                                                           true);
        career.SelectedEtapeId = Globals::TUTORIAL_ETAPE_ID;
        ChangeTo(KWYScreenManager::StageScreen);
        Next();
    }

    int previousStep = -1;
    bool step1SetupDone = false, step7SetupDone = false;
};
REGISTER_COMPONENT(FifthOutgameTutorialScenario);

// How a booster is bought, and the first ones as a present.
class SixthOutgameTutorialScenario : public AbstractOutgameTutorialScenario {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_VI; }

protected:
    void Wire(Wiring& w) override {
        AbstractOutgameTutorialScenario::Wire(w);
        w.Optional("shownWithBooster", shownWithBooster);
    }

    void UpdatePart() override {
        const auto popup = ModalManager::Find<BuyBoosterPopup>("BuyBoosterPopup");
        const bool isOpen = popup && popup->object->IsActive();
        const BoosterStaticData* booster = FindBoosterStaticData(BOOSTER_GIVEN);
        switch (CurrentStep()) {
        case 0:
            if (BoostersManager::Instance().HowMany(BOOSTER_GIVEN) >= 2) {
                boosterGiven = true;
                GoToStep(2);
            }
            break;
        case 1:
            if (!booster || !booster->Active)
                Next();
            else if (popup && !isOpen)
                popup->Setup(*booster);
            break;
        case 3:
            if (isOpen)
                popup->Close();
            if (booster && !std::exchange(boosterGiven, true))
                Give(*booster);
            break;
        default:
            break;
        }
        for (const Ref<Object>& each : shownWithBooster)
            each->SetActive(CurrentStep() == 3);
    }

private:
    static constexpr BoosterType BOOSTER_GIVEN = BoosterType::BOOSTER_TYPE_1_CANNONBALL;

    static void Give(const BoosterStaticData& booster) {
        Player::Owe({"LaterBooster", BoostersManager::GiveBoosters_AddToCollection(
                                         {{BOOSTER_GIVEN, booster.Pack1Quantity}})},
                    App::Current().Runner().Bind([](Player::Payment) {
                        if (const auto menu = screenManager())
                            menu->refreshUI();
                        if (const auto team = TeamManagmentScreen::Made())
                            team->Refresh();
                        BoostersManager::Instance().OnBoosterChanged();
                    }));
    }

    std::vector<Ref<Object>> shownWithBooster;
    bool boosterGiven = false;
};
REGISTER_COMPONENT(SixthOutgameTutorialScenario);

} // namespace Kwy

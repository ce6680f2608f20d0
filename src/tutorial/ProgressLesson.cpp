#include "app/hub/MainScreen.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "modules/camp/CampEntryPoint.h"
#include "player/OwedRewards.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "shop/boosters/BoosterCardView.h"
#include "shop/boosters/BoosterSelectionWidget.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManagementController.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamManagmentScreen.h"
#include "team/TeamSelectionWidget.h"
#include "team/TrainingManager.h"
#include "team/UpgradePopup.h"
#include "tutorial/ImprovementLesson.h"
#include "tutorial/IngameTutorialStepUI.h"
#include "ui/ModalManager.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

constexpr int RIDER = Globals::CYCLIST_ID_ASSIGNED_IN_TUTORIAL;
constexpr int CASH = 15; // so that he can pay for haste once more

// What makes a team better: training, parts, the camp, practice and boosters. What the player
// starts here seems to run for him, and is then done for real at once.
class ThirdOutgameTutorialScenario : public ImprovementLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_III; }

protected:
    void Wire(Wiring& w) override {
        ImprovementLesson::Wire(w);
        WIRE(boosterDragAndDropAnimation);
    }

    void UpdatePart() override {
        *TutorialController::BLOCK_TRAINING_UIS = CurrentStep() > 6;
        *TutorialController::BLOCK_BIKE_UPGRADE_UIS = CurrentStep() > 11;
        *TutorialController::BLOCK_ACTION_UPGRADE_UIS = CurrentStep() > 16;
        if (isNew)
            RefreshTeam();
        if (CurrentStep() < 9)
            UpdateTraining();
        else if (CurrentStep() < 19)
            UpdateBike();
        else if (CurrentStep() < 29)
            UpdateStrategy();
        else
            UpdateRest();
    }

private:
    using Content = CyclistDetailScreen::Content;

    // --- Parts 0 to 8: a rider trains

    void UpdateTraining() {
        switch (CurrentStep()) {
        case 0:
            GoOn();
            break;
        case 1:
            Camp([](CampEntryPoint& camp) { camp.Tutorial_OpenStadium(); });
            Next();
            break;
        case 2:
            ShowTeam(&TeamManagmentScreen::GoToTrainingTab);
            break;
        case 3:
            Next();
            break;
        case 4:
            Light<CyclistCardView>([](const CyclistCardView& card) {
                return card.cyclistModel && card.cyclistModel->CyclistId() == RIDER;
            });
            break;
        case 5:
            if (isNew)
                TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(RIDER);
            else if (const auto details = Details(); details && details->object->IsActive())
                Next();
            break;
        case 6:
            ShowDetails(Content::Training_General);
            break;
        case 7:
            if (isNew) {
                Spend(PriceOfTraining());
                TrainingManager::Instance().AddFakeTutorialTraining();
                ShowDetails(Content::Rider);
            }
            break;
        case 8:
            if (isNew)
                Start(Train());
            break;
        default:
            break;
        }
    }

    // The game may have died in this lesson. He goes on with what he has not learnt yet, and pays
    // for nothing that he does not see.
    void GoOn() {
        const Ref<CampEntryPoint> camp = CampEntryPoint::Instance();
        if (!TrainingManager::Instance().AnyTrainingDone() || !camp || !camp->IsThere())
            return;
        GiveCash();
        if (!BikeManager::Instance().AnyUpgradeDone())
            GoToStep(9);
        else if (camp->Tutorial_IsStrategyUpgrading())
            GoToStep(23);
        else if (!camp->Tutorial_HasUpgradedStrategy())
            GoToStep(19);
        else if (!ActionsLevelingManager::Instance().AnyUpgradeDone())
            GoToStep(25);
        else if (!HasChosenBooster())
            GoToStep(BoostersManager::Instance().HowMany(BOOSTER) > 0 ? 34 : 29);
        else
            GoToStep(38);
    }

    static void GiveCash() {
        ItemsCollection cash;
        cash[Globals::HARD_KEY] = CASH;
        Player::Owe({"LessonCash", cash},
                    App::Current().Runner().Bind([](Player::Payment) { ShowProgress(); }));
    }

    static int PriceOfTraining() {
        const CyclistPtr rider = FindCyclistStaticData(RIDER);
        const TrainingStaticData* next =
            rider ? TrainingManager::Instance().NextTraining(RIDER, rider->LeagueLevel, false)
                  : nullptr;
        return next ? int(next->SoftCurrencyPrice()) : 0;
    }

    // Whatever fails, the lesson goes on.
    static Task Train() {
        TrainingManager& trainings = TrainingManager::Instance();
        const CyclistPtr rider = FindCyclistStaticData(RIDER);
        trainings.ClearAllFakeTrainings();
        if (!rider || trainings.AnyTrainingDone())
            co_return;
        try {
            Answer<> started, ended;
            trainings.TrainCyclist(rider, false, started, started, true);
            co_await started;
            trainings.SpeedUpTraining(RIDER, ended, ended, true);
            co_await ended;
            GiveCash();
        } catch (const FailedAnswer&) {
        }
        ShowProgress();
    }

    // --- Parts 9 to 18: his bike gets new pedals

    void UpdateBike() {
        switch (CurrentStep()) {
        case 9:
            ShowHub();
            Next();
            break;
        case 10:
            if (isNew)
                Camp([](CampEntryPoint& camp) {
                    camp.Tutorial_OpenHangar(); // which brings it into view
                    camp.Tutorial_HideOpenedBuildings();
                });
            break;
        case 11:
            Camp([](CampEntryPoint& camp) { camp.Tutorial_OpenHangar(); });
            Next();
            break;
        case 12:
            Next();
            break;
        case 13:
            ShowTeam(&TeamManagmentScreen::GoToBikeTab);
            Light<CyclistCardView>([](const CyclistCardView& card) {
                return card.BikeData && card.BikeData->PairedCyclistId == RIDER;
            });
            break;
        case 14:
            if (isNew)
                TeamManagmentScreen::ShowCyclistDetailScreen(
                    nullptr, BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(RIDER));
            break;
        case 15:
            if (isNew)
                WithParts([](BikeManagementController& parts) {
                    parts.partSelected(int(BikePartType::PEDAL));
                });
            break;
        case 16:
            if (isNew) {
                WithParts([](BikeManagementController& parts) { parts.closeModal(); });
                BikeManager::Instance().AddFakeUpgrade();
                ShowDetails(Content::Bike);
            }
            break;
        case 17:
            ImproveBike();
            Next();
            break;
        default:
            break;
        }
    }

    void ImproveBike() {
        BikeManager& bikes = BikeManager::Instance();
        bikes.ReloadBikeData();
        if (bikes.AnyUpgradesInProgress())
            bikes.SpeedUpAllExistingUpgrades();
        else if (!bikes.AnyUpgradeDone())
            bikes.DoTutorialUpgrade();
        screenManager()->Start(ShowNewPedals());
    }

    // The screen holds the bike as it was before, with a clock that runs on.
    static Task ShowNewPedals() {
        constexpr float LOOK_AGAIN = 0.1f; // seconds
        while (BikeManager::Instance().AnyUpgradesInProgress())
            co_await RealSeconds(LOOK_AGAIN);
        ShowProgress();
    }

    template <typename Work>
    static void WithParts(Work work) {
        if (BikeManagementController* parts = App::Current().Find<BikeManagementController>(false))
            work(*parts);
    }

    // --- Parts 19 to 28: a better room for plans, and a better sprint

    void UpdateStrategy() {
        switch (CurrentStep()) {
        case 19:
            ShowHub();
            if (isNew)
                Camp([](CampEntryPoint& camp) {
                    camp.Tutorial_OpenStrategy();
                    camp.Tutorial_HideOpenedBuildings();
                });
            break;
        case 21:
        case 23:
            if (isNew)
                Camp([](CampEntryPoint& camp) { camp.Tutorial_OpenStrategyUpgradePopup(); });
            break;
        case 22:
            if (isNew)
                Camp([](CampEntryPoint& camp) {
                    camp.Tutorial_UpgradeStrategy();
                    camp.Tutorial_CloseUpgradePopup();
                });
            if (HaveBuildersBegun())
                Next();
            break;
        case 24:
            Camp([this](CampEntryPoint& camp) {
                if (isNew) {
                    camp.Tutorial_SpeedUpUpgradeStrategy();
                    camp.Tutorial_CloseUpgradePopup();
                }
                camp.Tutorial_OpenStrategy();
            });
            break;
        case 20:
            Camp([](CampEntryPoint& camp) { camp.Tutorial_OpenStrategy(); });
            Next();
            break;
        case 25:
            if (isNew)
                Camp([](CampEntryPoint& camp) { camp.Tutorial_CloseUpgradePopup(); });
            ShowTeam(&TeamManagmentScreen::GoToActionsTab);
            LightSprint();
            break;
        case 26:
            if (isNew)
                TeamManagmentScreen::TryToUpgradeAction(
                    CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE);
            break;
        case 27:
            if (isNew) {
                CloseActionPopup();
                PretendToImproveSprint();
            }
            Next();
            break;
        case 28:
            if (isNew)
                Start(ImproveSprint());
            break;
        default:
            break;
        }
    }

    // Their popup shows the way on from then. Without an answer the lesson goes on as well.
    bool HaveBuildersBegun() {
        constexpr float PATIENCE = 4; // seconds
        const Ref<CampEntryPoint> camp = CampEntryPoint::Instance();
        waitedForBuilders += LessonSeconds();
        return !camp || camp->Tutorial_IsStrategyUpgrading() || waitedForBuilders > PATIENCE;
    }

    static void CloseActionPopup() {
        if (const auto popup = ActionPopup())
            popup->Close();
    }

    // --- Parts 29 to 39: tasks, a booster, and back to the races

    void UpdateRest() {
        switch (CurrentStep()) {
        case 29:
            CloseActionPopup();
            GoToStep(screenManager()->HasScreen(KWYScreenManager::DailyTasksScreen) ? 30 : 31);
            break;
        case 30:
            ChangeTo(KWYScreenManager::DailyTasksScreen);
            break;
        case 31:
            ShowHub();
            Next();
            break;
        case 32:
            if (const BoosterStaticData* booster = Booster(); !booster) {
                GoToStep(38);
            } else {
                if (const auto popup = ModalManager::Find<BuyBoosterPopup>("BuyBoosterPopup"))
                    popup->Setup(*booster);
                Next();
            }
            break;
        case 34:
            if (isNew)
                GiveBooster("LessonBooster");
            break;
        case 35:
            if (isNew)
                Team()->Show(true);
            if (BoosterSelectionWidget::InScene()->IsOpened())
                Next();
            break;
        case 36:
            if (const auto boosters = BoosterSelectionWidget::InScene(); !boosters->IsOpened())
                boosters->Show(true);
            ShowDrag();
            if (HasChosenBooster())
                Next();
            break;
        case 37:
            if (isNew) {
                BoosterSelectionWidget::InScene()->Show(false);
                Team()->Show(false);
            }
            Next();
            break;
        case 38:
            ShowHub();
            if (isNew && !Hub()->IsRacesButtonsOpened())
                Hub()->TappedRaceButton();
            break;
        case 39:
            if (isNew)
                ChangeTo(KWYScreenManager::CareerScreen);
            else if (!screenManager()->IsCurrent(KWYScreenManager::CareerScreen))
                Next(); // he has chosen his race
            break;
        default:
            break;
        }
    }

    static bool HasChosenBooster() {
        const PlayerProfile& profile = PlayerProfile::Instance();
        return profile.GetSelectedBooster(1) != BoosterType::NONE ||
               profile.GetSelectedBooster(2) != BoosterType::NONE;
    }

    // After a while a hand shows how: from the booster's card into the first slot.
    void ShowDrag() {
        constexpr float PATIENCE = 2, ONE_WAY = 1, PAUSE = 0.25f; // seconds
        constexpr Vector2 TIP{25, -39};                           // of the finger
        boosterDragAndDropAnimationShowTimer += RealFrameSeconds();
        const float since = boosterDragAndDropAnimationShowTimer - PATIENCE;
        const auto cards = App::Current().FindAll<BoosterCardView>();
        const Object* slots = App::Current().ById("selectedBoosters");
        const Object* slot = slots ? slots->ById("slots") : nullptr;
        boosterDragAndDropAnimation->SetActive(since > 0 && !cards.empty() && slot);
        if (!boosterDragAndDropAnimation->IsSwitchedOn())
            return;
        const auto middleOf = [](const Object& shown) {
            const auto corners = shown.Corners();
            return (corners[0] + corners[2]) / 2;
        };
        const float share = std::min(1.0f, std::fmod(since, ONE_WAY + PAUSE) / ONE_WAY);
        const Vector2 from = middleOf(*cards.front()->Icon()->object), to = middleOf(*slot);
        const Object& parent = *boosterDragAndDropAnimation->Parent();
        if (const auto place = parent.FromScreen(from + (to - from) * share))
            boosterDragAndDropAnimation->SetPosition(
                *place - Vector2{parent.Area().x, parent.Area().y} - TIP);
    }

    // --- Screens

    template <typename Work>
    void Camp(Work work) {
        if (const Ref<CampEntryPoint> camp = CampEntryPoint::Instance())
            work(*camp);
    }

    void ShowHub() {
        if (isNew)
            Camp([](CampEntryPoint& camp) { camp.Tutorial_HideOpenedBuildings(); });
        ChangeTo(KWYScreenManager::MainScreen);
    }

    static Ref<CyclistDetailScreen> Details() {
        return screenManager()->Screen<CyclistDetailScreen>(KWYScreenManager::CyclistDetailScreen);
    }

    void ShowDetails(Content content) {
        if (const auto details = Details(); details && isNew)
            details->SetCorrectDetailsInfo(content, false);
    }

    Ref<Object> boosterDragAndDropAnimation;
    float boosterDragAndDropAnimationShowTimer = 0; // seconds
    float waitedForBuilders = 0;                    // seconds
};
REGISTER_COMPONENT(ThirdOutgameTutorialScenario);

} // namespace Kwy

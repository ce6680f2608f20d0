#include "camp/CampDataHandler.h"
#include "camp/CampEntryPoint.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "hub/MainScreen.h"
#include "menu/KWYScreenManager.h"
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
constexpr int CASH = 15; // enough to end another upgrade early

// Ways to a better team: training, bike parts, the camp, actions and boosters. What the player
// starts here only seems to run, and is done at once in reality.
class ThirdOutgameTutorialScenario : public ImprovementLesson {
public:
    GlobalTutorialStep tutorialStep() const override { return GlobalTutorialStep::OUTGAME_III; }

protected:
    void Wire(Wiring& w) override {
        ImprovementLesson::Wire(w);
        WIRE(hidesTrainings, hidesPedals, hidesActions, aboutBikes, aboutStrategy, aboutHaste,
             aboutSprint, aboutTasks, afterTasks, ownsBoosters, aboutRaces,
             boosterDragAndDropAnimation);
    }

    void UpdatePart() override {
        *TutorialController::BLOCK_TRAINING_UIS = HasReached(hidesTrainings);
        *TutorialController::BLOCK_BIKE_UPGRADE_UIS = HasReached(hidesPedals);
        *TutorialController::BLOCK_ACTION_UPGRADE_UIS = HasReached(hidesActions);
        if (isNew)
            RefreshTeam();
        ImprovementLesson::UpdatePart();
    }

private:
    using Content = CyclistDetailScreen::Content;

    // --- A rider trains

    // If the game was killed during this lesson, he goes on with what he has not learnt yet. He
    // never pays for something that he does not see.
    DOES(GoOn) {
        const Ref<CampEntryPoint> camp = CampEntryPoint::Instance();
        if (!TrainingManager::Instance().AnyTrainingDone() || !camp || !camp->IsThere())
            return;
        GiveCash();
        if (!BikeManager::Instance().AnyUpgradeDone())
            GoTo(aboutBikes);
        else if (camp->Tutorial_IsStrategyUpgrading())
            GoTo(aboutHaste);
        else if (!camp->Tutorial_HasUpgradedStrategy())
            GoTo(aboutStrategy);
        else if (!ActionsLevelingManager::Instance().AnyUpgradeDone())
            GoTo(aboutSprint);
        else if (!HasChosenBooster())
            GoTo(BoostersManager::Instance().HowMany(BOOSTER) > 0 ? ownsBoosters : aboutTasks);
        else
            GoTo(aboutRaces);
    }

    static void GiveCash() {
        ItemsCollection cash;
        cash[Globals::HARD_KEY] = CASH;
        Player::Owe({"LessonCash", cash},
                    App::Current().Runner().Bind([](Player::Payment) { ShowProgress(); }));
    }

    DOES(OpenStadium) {
        Camp(&CampEntryPoint::Tutorial_OpenStadium);
        Next();
    }

    DOES(ShowTrainings) { ShowTeam(&TeamManagmentScreen::GoToTrainingTab); }

    DOES(LightRider) {
        Light<CyclistCardView>([](const CyclistCardView& card) {
            return card.cyclistModel && card.cyclistModel->CyclistId() == RIDER;
        });
    }

    DOES(OpenRider) {
        if (isNew)
            TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(RIDER);
        else if (const auto details = Details(); details && details->object->IsActive())
            Next();
    }

    DOES(ShowGeneralTraining) { ShowDetails(Content::Training_General); }

    DOES(PretendToTrain) {
        if (!isNew)
            return;
        Spend(PriceOfTraining());
        TrainingManager::Instance().AddFakeTutorialTraining();
        ShowDetails(Content::Rider);
    }

    static int PriceOfTraining() {
        const CyclistPtr rider = FindCyclistStaticData(RIDER);
        const TrainingStaticData* next =
            rider ? TrainingManager::Instance().NextTraining(RIDER, rider->LeagueLevel, false)
                  : nullptr;
        return next ? int(next->SoftCurrencyPrice()) : 0;
    }

    DOES(TrainAtOnce) {
        if (isNew)
            Start(Train());
    }

    // If the training fails, the lesson goes on.
    static Task Train() {
        TrainingManager& trainings = TrainingManager::Instance();
        const CyclistPtr rider = FindCyclistStaticData(RIDER);
        trainings.ClearAllFakeTrainings();
        if (!rider || trainings.AnyTrainingDone())
            co_return;
        GiveCash(); // it arrives by itself, even if the lesson ends before the backend answers
        try {
            Answer<> started, ended;
            trainings.TrainCyclist(rider, false, started, started, true);
            co_await started;
            trainings.SpeedUpTraining(RIDER, ended, ended, true);
            co_await ended;
        } catch (const FailedAnswer&) {
        }
        ShowProgress();
    }

    DOES(GoBackToCamp) {
        ShowHub();
        Next();
    }

    // --- His bike gets a new part

    DOES(ShowHangar) {
        if (!isNew)
            return;
        Camp(&CampEntryPoint::Tutorial_OpenHangar); // the street moves until it is visible
        Camp(&CampEntryPoint::Tutorial_HideOpenedBuildings);
    }

    DOES(OpenHangar) {
        Camp(&CampEntryPoint::Tutorial_OpenHangar);
        Next();
    }

    DOES(LightBike) {
        ShowTeam(&TeamManagmentScreen::GoToBikeTab);
        Light<CyclistCardView>([](const CyclistCardView& card) {
            return card.BikeData && card.BikeData->PairedCyclistId == RIDER;
        });
    }

    DOES(OpenBike) {
        if (isNew)
            TeamManagmentScreen::ShowCyclistDetailScreen(
                nullptr, BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(RIDER));
    }

    DOES(ChoosePedals) {
        if (BikeManagementController* parts = isNew ? Parts() : nullptr)
            parts->partSelected(int(BikePartType::PEDAL));
    }

    DOES(PretendToImproveBike) {
        if (!isNew)
            return;
        if (BikeManagementController* parts = Parts())
            parts->closeModal();
        BikeManager::Instance().AddFakeUpgrade();
        ShowDetails(Content::Bike);
    }

    static BikeManagementController* Parts() {
        return App::Current().Find<BikeManagementController>(false);
    }

    DOES(ImproveBike) {
        BikeManager& bikes = BikeManager::Instance();
        bikes.ReloadBikeData();
        if (bikes.AnyUpgradesInProgress())
            bikes.SpeedUpAllExistingUpgrades();
        else if (!bikes.AnyUpgradeDone())
            bikes.DoTutorialUpgrade();
        screenManager()->Start(ShowNewPedals());
        Next();
    }

    // The open screen still shows the running upgrade, so it is updated at its end.
    static Task ShowNewPedals() {
        constexpr float LOOK_AGAIN = 0.1f; // seconds between two checks
        while (BikeManager::Instance().AnyUpgradesInProgress())
            co_await RealSeconds(LOOK_AGAIN);
        ShowProgress();
    }

    // --- The strategy room, and a better sprint

    DOES(ShowStrategyRoom) {
        ShowHub();
        if (!isNew)
            return;
        Camp(&CampEntryPoint::Tutorial_OpenStrategy);
        Camp(&CampEntryPoint::Tutorial_HideOpenedBuildings);
    }

    DOES(OpenStrategyRoom) {
        Camp(&CampEntryPoint::Tutorial_OpenStrategy);
        Next();
    }

    DOES(ShowBuilders) {
        if (AreBuildersDone())
            Next(); // they have finished, so there is nothing to speed up
        else if (isNew)
            Camp(&CampEntryPoint::Tutorial_OpenStrategyUpgradePopup);
    }

    static bool AreBuildersDone() {
        const auto camp = CampBuilder::TheCamp();
        const auto room = camp ? camp->GetBuilding(CampBuilder::CAMP_STRATEGY_TYPE) : nullptr;
        return room && room->IsWaitingForClaim();
    }

    DOES(SendBuilders) {
        if (isNew) {
            Camp(&CampEntryPoint::Tutorial_UpgradeStrategy);
            Camp(&CampEntryPoint::Tutorial_CloseUpgradePopup);
        }
        if (HaveBuildersBegun())
            Next();
    }

    // Once the builders have begun, their popup shows the next step. Without an answer the lesson
    // goes on after a while.
    bool HaveBuildersBegun() {
        constexpr float PATIENCE = 4; // seconds
        const Ref<CampEntryPoint> camp = CampEntryPoint::Instance();
        waitedForBuilders += LessonSeconds();
        return !camp || camp->Tutorial_IsStrategyUpgrading() || waitedForBuilders > PATIENCE;
    }

    DOES(HurryBuilders) {
        if (isNew) {
            Camp(&CampEntryPoint::Tutorial_SpeedUpUpgradeStrategy);
            Camp(&CampEntryPoint::Tutorial_CloseUpgradePopup);
        }
        Camp(&CampEntryPoint::Tutorial_OpenStrategy);
    }

    DOES(ShowActions) {
        if (isNew)
            Camp(&CampEntryPoint::Tutorial_CloseUpgradePopup);
        ShowTeam(&TeamManagmentScreen::GoToActionsTab);
        LightSprint();
    }

    DOES(OpenSprint) {
        if (isNew)
            TeamManagmentScreen::TryToUpgradeAction(
                CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE);
    }

    DOES(PretendToPractise) {
        CloseActionPopup();
        PretendToImproveSprint();
        Next();
    }

    static void CloseActionPopup() {
        if (const auto popup = ActionPopup())
            popup->Close();
    }

    DOES(PractiseAtOnce) {
        if (isNew)
            App::Current().Runner().Start(ImproveSprint()); // goes on if the lesson ends
    }

    // --- Tasks, a booster, and back to the races

    DOES(LeaveSprint) {
        CloseActionPopup();
        if (screenManager()->HasScreen(KWYScreenManager::DailyTasksScreen))
            Next();
        else
            GoTo(afterTasks);
    }

    DOES(ShowTasks) { ChangeTo(KWYScreenManager::DailyTasksScreen); }

    DOES(OfferBooster) {
        const BoosterStaticData* booster = Booster();
        if (!booster)
            return GoTo(aboutRaces);
        if (const auto popup = ModalManager::Find<BuyBoosterPopup>())
            popup->Setup(*booster);
        Next();
    }

    DOES(GiveBoosters) {
        if (isNew)
            GiveBooster("LessonBooster");
    }

    DOES(ShowTeamOfHub) {
        if (isNew)
            Team()->Show(true);
        if (BoosterSelectionWidget::InScene()->IsOpened())
            Next();
    }

    DOES(WaitForBooster) {
        if (const auto boosters = BoosterSelectionWidget::InScene(); !boosters->IsOpened())
            boosters->Show(true);
        ShowDrag();
        if (HasChosenBooster())
            Next();
    }

    static bool HasChosenBooster() {
        const PlayerProfile& profile = PlayerProfile::Instance();
        return profile.GetSelectedBooster(1) != BoosterType::NONE ||
               profile.GetSelectedBooster(2) != BoosterType::NONE;
    }

    // After a while a hand shows the drag from the booster's card into the first slot.
    void ShowDrag() {
        constexpr float PATIENCE = 2, ONE_WAY = 1, PAUSE = 0.25f; // seconds
        constexpr Vector2 TIP{25, -39}; // the position of the finger in the hand's picture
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

    DOES(CloseTeamOfHub) {
        BoosterSelectionWidget::InScene()->Show(false);
        Team()->Show(false);
        Next();
    }

    DOES(ShowWaysToRace) {
        ShowHub();
        if (isNew && !Hub()->IsRacesButtonsOpened())
            Hub()->TappedRaceButton();
    }

    DOES(LeadToCareer) {
        if (isNew)
            ChangeTo(KWYScreenManager::CareerScreen);
        else if (!screenManager()->IsCurrent(KWYScreenManager::CareerScreen))
            Next(); // he has chosen a race
    }

    // --- Screens

    template <typename Work>
    static void Camp(Work work) {
        if (const Ref<CampEntryPoint> camp = CampEntryPoint::Instance())
            (camp.Get()->*work)();
    }

    void ShowHub() {
        if (isNew)
            Camp(&CampEntryPoint::Tutorial_HideOpenedBuildings);
        ChangeTo(KWYScreenManager::MainScreen);
    }

    static Ref<CyclistDetailScreen> Details() {
        return screenManager()->Screen<CyclistDetailScreen>(KWYScreenManager::CyclistDetailScreen);
    }

    void ShowDetails(Content content) {
        if (const auto details = Details(); details && isNew)
            details->SetCorrectDetailsInfo(content);
    }

    Ref<OutgameTutorialPart> hidesTrainings, hidesPedals, hidesActions; // from these parts on
    Ref<OutgameTutorialPart> aboutBikes, aboutStrategy, aboutHaste, aboutSprint, aboutTasks,
        afterTasks, ownsBoosters, aboutRaces;
    Ref<Object> boosterDragAndDropAnimation;
    float boosterDragAndDropAnimationShowTimer = 0; // seconds
    float waitedForBuilders = 0;                    // seconds
};
REGISTER_COMPONENT(ThirdOutgameTutorialScenario);

} // namespace Kwy

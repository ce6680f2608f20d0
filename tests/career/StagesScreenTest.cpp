#include "career/StagesScreen.h"
#include "ReachedStage.h"
#include "StartedGame.h"
#include "TapTwice.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/SingleObjectiveController.h"
#include "career/StageContainerController.h"
#include "career/StageDetailController.h"
#include "career/StageResults.h"
#include "career/StageWishes.h"
#include "career/StagesList.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/PlayerDailyTasks.h"
#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "shop/ui/ShopScreen.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "team/Wording.h"
#include "ui/GenericPopups.h"

namespace Kwy {
namespace {

int Tickets() {
    return PlayerState().TourTickets();
}

bool IsShown(const Ref<AbstractModalController>& popup) {
    return popup && popup->WasShown();
}

bool IsResultOpen() {
    return IsShown(ModalManager::Find<CareerResultsPopup>().Get());
}

struct StagesGame : StartedGame {
    StagesGame(int competition, int stage, int stars) {
        race = ReachStage(1, competition, stage, stars);
        KWYScreenManager::Instance()->ToStage();
        Step(1);
    }
    CompetitionStatePtr race;
};

TEST(StagesScreen, WinsAStageAgainForItsStaminaAndTheSmallerPay) {
    StagesGame game(1001, 2, 3);
    const int before = Tickets();
    EtapeObjectivesData& record = *game.race->StageObjectives.front();
    record.BeTopXRank = 12; // from when its stars asked for less
    game.Tap("autowinButton");
    game.Step(1);
    EXPECT_TRUE(IsResultOpen()) << "at once, on the same screen";
    EXPECT_EQ(Tickets(), before - record.EtapeDataReference->StaticData->StaminaCost);
    EXPECT_EQ(record.AchievedEarlier, 3) << "each star was held before, so it pays less";
    int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const auto& rewards = record.EtapeDataReference->StaticData->ObjectivesStaticData;
    for (std::size_t star = 1; star <= 3; ++star)
        coins += rewards.RepeatTryRewardsTiers[star]->RewardSoftCurrencyDefault;
    game.Step(2);
    game.Tap("button");
    game.Step(10);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
    EXPECT_FALSE(IsResultOpen());
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::StageScreen));
    EXPECT_EQ(Career().GetSelectedStage(), game.race->GetLastUnlockedEtapeData());
}

TEST(StagesScreen, TicksTheStarsThatHeHolds) {
    StagesGame game(1001, 2, 2);
    game.race->StageObjectives.front()->BeTopXRank = 90; // from when they asked for less
    for (StageContainerController* stage : game.TheApp().FindAll<StageContainerController>())
        stage->Refresh();
    const auto wishes = game.TheApp().FindAll<SingleObjectiveController>();
    EXPECT_EQ(std::ranges::count_if(
                  wishes, [](const auto* wish) { return wish->object->ById("check")->IsActive(); }),
              2);
}

// A lesson's race has one goal and one reward.
TEST(StagesScreen, ShowsOneGoalInALesson) {
    for (const bool isLesson : {false, true}) {
        StagesGame game(1001, 1, 0);
        *RunningLesson::OUTGAME_TUTORIAL_I = isLesson;
        StageContainerController& stage = *game.TheApp().Find<StageContainerController>();
        stage.Refresh();
        EXPECT_EQ(stage.object->ById("rewardsHint")->IsActive(), !isLesson);
    }
}

TEST(StagesScreen, TellsOnTheBackOfACardWhereEachGateStands) {
    StagesGame game(1001, 1, 0);
    EtapeStaticData& stage = *game.race->EtapesDataList.front()->StaticData;
    stage.DistanceKM = 161; // 100 miles
    stage.EtapeGatesStaticData[1]->TilePosition = stage.LastGateStaticData->TilePosition / 4;
    game.Tap("topology");
    game.Step(1);
    std::vector<std::string> distances;
    for (const auto* gate : game.TheApp().FindAll<StageDetailController>())
        distances.push_back(gate->object->ById("distance")->Get<Text>()->text);
    EXPECT_EQ(distances, (std::vector<std::string>{"0 mi", "25 mi", "100 mi"}));
}

// "Alba needs a bike" opens her page, and "A new pack helps most" the shop.
TEST(StagesScreen, OpensTheTeamAgainAfterHelp) {
    StagesGame game(1001, 1, 0);
    const int rider = game.race->PlayerTeam->Cyclists.front()->CyclistId();
    game.Tap("startButton"); // opens the team's page
    game.Step(1);
    for (const bool isShop : {false, true}) {
        SCOPED_TRACE(isShop);
        isShop ? ShopScreen::Open(ShopScreen::RIDER_PACKS)
               : TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(rider);
        game.Step(1);
        ASSERT_TRUE(KWYScreenManager::Instance()->IsCurrent(
            isShop ? KWYScreenManager::ShopScreen : KWYScreenManager::CyclistDetailScreen));
        game.Back();
        game.Step(1);
        EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::StageScreen));
        EXPECT_TRUE(game.Find("stageRiders").IsActive());
    }
}

// With a team that hardly fits, the game asks first; BACK neither starts the race nor changes
// anything.
TEST(StagesScreen, CalculatesATimeTrialAfterAWarning) {
    StagesGame game(1002, 3, 3);
    const int before = Tickets();
    for (const EtapeDataPtr& stage : game.race->EtapesDataList)
        stage->StaticData->RecommendedCompatibilityBoostThreshold1 = 2; // so high that no team fits
    game.Tap("startButton");
    game.Step(1);
    game.Tap("startButton");
    game.Step(0.5);
    const Ref<GenericConfirmationPopup> warning = KWYScreenManager::Instance()->ConfirmModal();
    EXPECT_TRUE(IsShown(warning.Get()));
    game.Back();
    game.Step(0.5);
    EXPECT_FALSE(IsShown(warning.Get()));
    EXPECT_EQ(Tickets(), before);

    const EtapeObjectivesData& record = *game.race->StageObjectives[2];
    record.EtapeDataReference->StaticData->ObjectivesStaticData.Objectives[1].BeTopX = 1000;
    std::vector<DailyTaskData>& goals = PlayerDailyTasks::Current().CurrentDailyTasks;
    goals = {{DailyTaskType::WIN_X_CAREER_STAGES, 1, 1}};
    game.Tap("startButton");
    game.Step(0.5);
    game.Tap("buttonClose"); // LET'S RIDE
    game.WaitUntil(IsResultOpen);
    EXPECT_LT(Tickets(), before);
    EXPECT_GT(record.BeTopXRank, 1);
    EXPECT_TRUE(goals.front().IsAchieved()) << "a star is enough, as in a race";
    EXPECT_EQ(game.race->GetLastUnlockedEtapeData()->StaticData->EtapeNumber, 4);
}

// Going back right after a race must not cost the player its result.
TEST(StagesScreen, ShowsTheResultEvenIfHeLeavesAtOnce) {
    StartedGame game;
    ReachStage(1, 1001, 5, 3);
    FinishStage(8);
    game.TheApp().LoadScene("MainMenu");
    game.WaitUntil([] {
        const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
        return menu && menu->IsCurrent(KWYScreenManager::StageScreen);
    });
    game.Step(0.5);
    EXPECT_FALSE(IsResultOpen());
    game.Back();
    game.Step(0.5);
    EXPECT_TRUE(IsResultOpen());
}

// BACK leads to where he came from: the stages, or the team with the button that starts the race.
TEST(StagesScreen, LeadsBackToWhereItsRankingsWereOpened) {
    StagesGame game(1001, 3, 3);
    const auto screen =
        dynamic_cast<StagesScreen*>(KWYScreenManager::Instance()->currentScreen.Get());
    for (const auto from :
         {StagesScreen::StageScreen::StagesList, StagesScreen::StageScreen::Team}) {
        screen->ShowScreen(from);
        screen->ShowRankingsFromTeamScreen();
        game.Back();
        game.Step(0.5);
        EXPECT_EQ(screen->stagesList->object->IsActive(),
                  from == StagesScreen::StageScreen::StagesList);
    }
}

// A stage that he still has to win counts neither for the button nor for its rankings.
TEST(StagesScreen, SaysHowHisTourStands) {
    StagesGame game(1001, 3, 3);
    const std::vector<CyclistDataPtr>& riders = game.race->PlayerTeam->Cyclists;
    AddRankingValues(*game.race->EtapesDataList[0], *riders.back(), -100000, 0, 0);
    for (const CyclistDataPtr& rider : riders)
        AddRankingValues(*game.race->EtapesDataList[2], *rider, 1000000, 0, 0);
    KWYScreenManager::Instance()->ToStage();
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("placeLabel").text, "RANKINGS 1st");
}

// He wanted to win the first stage again and lacked the stamina. The rankings still count the whole
// race.
TEST(StagesScreen, RanksHisWholeTourAfterATryWithoutStamina) {
    StagesGame game(1001, 2, 3);
    PlayerState().ConsumeTourTicket(Tickets(), true);
    game.Tap("autowinButton");
    game.Step(1);
    EXPECT_TRUE(IsShown(ModalManager::Find<NotEnoughStaminaModalController>().Get()));
    game.Back();
    game.Step(1);
    game.Tap("rankingsButton");
    game.Step(1);
    EXPECT_NE(game.Find("DetailList").Children().front()->ById("labelTime")->Get<Text>()->text,
              "0h00m00s");
}

TEST(StagesScreen, ForgetsWhomHeWantedToReplaceWhenHeLeaves) {
    StagesGame game(1001, 1, 3);
    game.Tap("startButton");
    game.Step(1);
    const auto screen =
        dynamic_cast<StagesScreen*>(KWYScreenManager::Instance()->currentScreen.Get());
    CareerTeamController& riders = *screen->CareerTeamController;
    riders.setCurrentCyclistSelected(riders.GetCurrentCyclists().front());
    EXPECT_TRUE(riders.inReplace);
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(1);
    EXPECT_FALSE(riders.inReplace);
}

// Advice to choose suitable riders is useless if they have just ridden or he has no better ones.
// With a star he knows how to move up.
TEST(StagesScreen, AdvisesAPlayerWithoutAStar) {
    struct Case {
        bool suits, hasBetter;
        const char* advice;
        std::uint32_t coins = 0;
        EtapeType type = EtapeType::ETAPE_NORMAL;
        int place = 90;
    };
    constexpr Case CASES[] = {
        {true, false, "ID_RESULT_HELP_POSITION"},
        {false, true, "ID_RESULT_HELP"},
        {false, false, "ID_RESULT_HELP_TRAINING"},
        {false, false, ""}, // they are fully trained
        {false, false, "ID_PACK_HELPS_MOST", 5000},
        {false, true, "ID_RESULT_HELP_STRENGTH", 0, EtapeType::ETAPE_TEAM_TIME_TRIAL},
        {false, false, "ID_TEAM_TIME_TRIAL_HINT", 0, EtapeType::ETAPE_TEAM_TIME_TRIAL},
        {true, false, "ID_RESULT_HELP_TRAINING", 0, EtapeType::ETAPE_NORMAL, 8}};
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.advice);
        StagesGame game(1001, 1, 3);
        for (const EtapeDataPtr& stage : game.race->EtapesDataList)
            stage->StaticData->RecommendedCompatibilityBoostThreshold1 = c.suits ? 0 : 2;
        EtapeStaticData& stage = *game.race->EtapesDataList.front()->StaticData;
        stage.Type = c.type;
        if (IsTimeTrial(c.type)) { // only a stronger rider helps in a time trial
            const StageWishes::Riders& team = game.race->PlayerTeam->Cyclists;
            const CyclistDataPtr rider = c.hasBetter ? RidersOutside(team).front() : team.front();
            for (CyclistSkillsSetStaticData* skill : rider->StaticData->All())
                skill->FlatMainEffect *= 2;
            rider->OverrideParameters(*rider->StaticData);
        }
        if (!c.hasBetter) { // the five have the right specialities but are too weak
            stage.RecommendedRiderValueSeason1 = 60; // only riders of the next class reach that
            stage.RecommendedRiderSpecialities.clear();
            for (const CyclistDataPtr& rider : game.race->PlayerTeam->Cyclists)
                stage.RecommendedRiderSpecialities.push_back(rider->StaticData->Type);
        }
        PlayerInventory::Instance().AddItems_ImmediateOnlyLocal({{"C_SOFT", c.coins}});
        if (std::string_view(c.advice).empty())
            for (auto& levels : TrainingManager::Instance().TrainingStaticDataList)
                levels.resize(1);
        FinishStage(c.place, 1);
        ModalManager::Find<CareerResultsPopup>()->ShowNext();
        game.Step(0.5);
        ASSERT_TRUE(IsResultOpen());
        const std::string value = std::to_string(StageWishes(stage, 1).Value);
        EXPECT_EQ(game.Find<Text>("helpLabel").text, *c.advice ? Localized(c.advice, {value}) : "");
    }
}

// LET'S RIDE on the team's page appears where RIDE of the last stage was.
TEST(StagesScreen, ShowsHisTeamAfterADoubleTap) {
    StagesGame game(1001, 5, 2);
    const int before = Tickets();
    const Vector2 ride = game.MiddleOf("startButton");
    TapTwice(game, ride);
    game.Step(2);
    EXPECT_EQ(Tickets(), before);
    EXPECT_EQ(game.TheApp().ActiveScene(), "MainMenu");
    ASSERT_TRUE(game.TheApp().Find<CareerTeamController>());
    const auto corners = game.Find("startButton").Corners();
    EXPECT_TRUE(
        Rect(corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y)
            .Contains(ride));
}

TEST(StagesScreen, StartsNothingWithoutStamina) {
    StagesGame game(1001, 1, 3);
    PlayerState().ConsumeTourTicket(Tickets(), true);
    game.Tap("startButton");
    game.Step(1);
    game.Tap("startButton");
    game.Step(0.5);
    EXPECT_TRUE(IsShown(ModalManager::Find<AbstractModalController>("NotEnoughStaminaModal")));
    EXPECT_EQ(game.TheApp().ActiveScene(), "MainMenu");
    // Stamina comes back on this page as well as on the hub.
    EXPECT_EQ(Tickets(), 0);
    game.SetDate(ServerTime::UtcNow() + TimeSpan::FromMinutes(30));
    game.Step(2);
    EXPECT_GT(Tickets(), 0);
}

} // namespace
} // namespace Kwy

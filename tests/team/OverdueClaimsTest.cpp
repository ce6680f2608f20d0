#include "team/OverdueClaims.h"
#include "career/ReachedStage.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/TeamGame.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"

#include <algorithm>

namespace Kwy {
namespace {

// Whoever goes from race to race never sees his riders' own pages.
TEST(OverdueClaims, AreMadeBeforeEachRace) {
    constexpr int RIDER = 1, BIKE = 1;
    constexpr BikePartType PART = BikePartType::PEDAL;
    struct Case {
        const char* race;
        void (*open)(TeamGame&);
    };
    const Case cases[] = {
        {"a stage",
         [](TeamGame& game) {
             ReachStage(1, 1001, 1);
             KWYScreenManager::Instance()->ToStage();
             game.Step(1);
             game.Tap("startButton");
         }},
        {"a star's",
         [](TeamGame& game) {
             MultiplayerState().UpdateCyclistEventData();
             KWYScreenManager::Instance()->GoTo(KWYScreenManager::CyclistEventScreen);
             game.Step(1);
             game.Tap("startButton");
         }},
        {"a duel",
         [](TeamGame&) { KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen); }}};
    for (const auto& [race, open] : cases) {
        SCOPED_TRACE(race);
        TeamGame game;
        PlayerState().SetXP(400); // from there on there are events
        TrainingManager& trainings = TrainingManager::Instance();
        BikeManager& bikes = BikeManager::Instance();
        game.Give(
            GetUpgradePriceItemsCollection(*bikes.GetNextUpgrade(bikes.GetBikeData(BIKE), PART)));
        game.Give({{"C_SOFT", 5000}});
        ASSERT_TRUE(game.Do([&](auto done, auto failed) {
            trainings.TrainCyclist(FindCyclistStaticData(RIDER), true, done, failed);
        }));
        ASSERT_TRUE(game.Do([&](auto done, auto failed) {
            bikes.UpgradeBike(bikes.GetBikeData(BIKE), PART, done, failed);
        }));
        const int value =
            CyclistData(FindCyclistStaticData(RIDER)).GetOverallValue_RiderOnlyAsInt();

        game.Wait(DAY);
        open(game);
        game.Step(2);
        EXPECT_GT(trainings.GetCurrentBenefitsForCyclist(RIDER)->CardLevel, 2);
        EXPECT_EQ(bikes.GetBikeData(BIKE)->GetCurrentUpgradeLevelOfPart(PART), 2);
        for (const CyclistCardView* card : game.TheApp().FindAll<CyclistCardView>())
            if (card->cyclistModel && card->cyclistModel->CyclistId() == RIDER)
                EXPECT_GT(std::stoi(card->object->ById("valueLabel")->Get<Text>()->text), value);
    }
}

// Whoever goes on to his rider before the backend has answered.
TEST(OverdueClaims, ArriveOnTheRidersOwnPage) {
    constexpr int RIDER = 1;
    TeamGame game;
    ASSERT_TRUE(game.Do([](auto done, auto failed) {
        TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(RIDER), false, done, failed);
    }));
    game.Wait(DAY);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/upgrades/finish", 2});
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    game.Step(0.3);
    TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(RIDER);
    game.Step(0.5);
    const Object& running = game.Find("running");
    EXPECT_TRUE(running.IsActive());
    game.Step(4);
    EXPECT_FALSE(running.IsActive()) << game.Find<Text>("freeCostLabel").text;
}

} // namespace
} // namespace Kwy

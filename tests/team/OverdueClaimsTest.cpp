#include "career/ReachedStage.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/ItemSums.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/TeamGame.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"

namespace Kwy {
namespace {

// A player who goes from race to race never opens his riders' pages.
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
        PlayerState().SetXP(400); // events open at this level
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

// He opens the rider's page before the backend has answered.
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

// As far as this phone knows, the part is finished. But the tablet has claimed it and begun
// another.
TEST(OverdueClaims, PayForNoPartOfAnotherPhone) {
    constexpr int BIKE = 1;
    TeamGame phone;
    ItemsCollection purse{{"C_HARD", 100}};
    for (const BikePartType part : {BikePartType::PEDAL, BikePartType::WHEEL})
        AddItemsToItemCollection(
            purse, GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
                       BikeManager::Instance().GetBikeData(BIKE), part)));
    phone.Give(purse);
    const auto improve = [](BikePartType part) {
        return [part](auto done, auto failed) {
            BikeManager& bikes = BikeManager::Instance();
            bikes.UpgradeBike(bikes.GetBikeData(BIKE), part, done, failed);
        };
    };
    ASSERT_TRUE(phone.Do(improve(BikePartType::PEDAL)));
    phone.Wait(DAY);
    {
        TeamGame tablet(phone);
        tablet.Wait(DAY);
        ASSERT_TRUE(tablet.Do([](auto done, auto failed) {
            BikeManager& bikes = BikeManager::Instance();
            bikes.FinishBikeUpgrade(bikes.GetBikeData(BIKE), done, failed);
        }));
        ASSERT_TRUE(tablet.Do(improve(BikePartType::WHEEL)));
    }
    const RunScope scope = phone.Scope();
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    phone.Sleep(61); // after a minute in the background it reads changes of other phones
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    phone.Step(5);
    const BikeDataPtr bike = BikeManager::Instance().GetBikeData(BIKE);
    EXPECT_EQ(bike->GetCurrentUpgradeLevelOfPart(BikePartType::PEDAL), 2);
    EXPECT_TRUE(bike->UpgradeData.IsCurrentlyBeingUpgraded);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash);
}

} // namespace
} // namespace Kwy

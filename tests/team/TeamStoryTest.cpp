#include "backend/TestClient.h"
#include "data/GameDataManager.h"
#include "events/EventStar.h"
#include "menu/KWYScreenManager.h"
#include "menu/TeamPage.h"
#include "online/OrbituneManager.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/CyclistCardView.h"
#include "team/CyclistDetailScreen.h"
#include "team/SellingRules.h"
#include "team/TeamController.h"
#include "team/TeamData.h"
#include "team/TeamFreshness.h"
#include "team/TeamGame.h"
#include "team/TeamManagmentScreen.h"
#include "team/TrainingManager.h"
#include "team/UpgradeSlots.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>

namespace Kwy {

TEST(TeamStory, ARiderTrainsWhileThePhoneIsAway) {
    TeamGame game;
    TrainingManager* trainings = &TrainingManager::Instance();
    const CyclistPtr rider = FindCyclistStaticData(1);
    const CyclistData before(rider);
    const float value = before.GetOverallValue();
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const int price =
        int(trainings->NextTraining(1, rider->LeagueLevel, false)->SoftCurrencyPrice());
    ASSERT_GT(price, 0);
    const auto& selling = GameDataManager::Instance().SellingCyclistsRewards.front();
    const auto worth = OrbituneManager::Instance().GetSellingCyclistReward(1) +
                       std::uint32_t(selling.RewardAsCostPercentage * float(price));

    EXPECT_TRUE(game.Do(
        [&](auto done, auto failed) { trainings->TrainCyclist(rider, false, done, failed); }));
    ASSERT_TRUE(trainings->IsCyclistInTraining(1));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins - price);
    EXPECT_EQ(CyclistData(rider).GetOverallValue(), value);

    game.Wait(3 * 3600);
    game.KillAndStart();
    trainings = &TrainingManager::Instance();
    ASSERT_TRUE(trainings->IsCyclistInTraining(1));
    EXPECT_EQ(trainings->HowManyRidersFinishedTrainingAndAwaitingClaim(), 1);
    EXPECT_TRUE(
        game.Do([&](auto done, auto failed) { trainings->FinishTraining(1, done, failed); }));
    EXPECT_FALSE(trainings->IsCyclistInTraining(1));
    EXPECT_EQ(trainings->GetCurrentBenefitsForCyclist(1)->CardLevel, 2);
    EXPECT_GT(CyclistData(FindCyclistStaticData(1)).GetOverallValue(), value);
    EXPECT_GE(OrbituneManager::Instance().GetSellingCyclistReward(1), worth);
}

// An event raises the level of a star whom the player is training. The paid training goes on.
TEST(TeamStory, AStarKeepsTheTrainingThatLeadsFurther) {
    TeamGame game;
    TrainingManager& trainings = TrainingManager::Instance();
    const CyclistPtr rider = FindCyclistStaticData(1);
    const auto& levels = trainings.TrainingStaticDataList[std::size_t(rider->LeagueLevel) - 1];
    game.Give({{"C_SOFT", 10000}});
    ASSERT_TRUE(game.Do([&](auto done, auto failed) {
        TrainingManager::Instance().TrainCyclist(rider, true, done, failed);
    }));
    const int target = trainings.GetNextLevelBenefitsForCyclist(1, true)->CardLevel;
    const auto lift = [&](int level) {
        return game.Do([&](auto done, auto failed) {
            TrainingManager::Instance().SetHigherTrainingLevelAsDefaultForCyclist(
                1, level, *levels[std::size_t(level) - 1].Item, done, failed);
        });
    };
    EXPECT_TRUE(lift(target - 1));
    EXPECT_EQ(trainings.GetCurrentBenefitsForCyclist(1)->CardLevel, target - 1);
    EXPECT_TRUE(trainings.IsCyclistInTraining(1));
    game.Wait(7 * 24 * 3600);
    EXPECT_TRUE(game.Do([](auto done, auto failed) {
        TrainingManager::Instance().FinishTraining(1, done, failed);
    }));
    EXPECT_EQ(trainings.GetCurrentBenefitsForCyclist(1)->CardLevel, target);
}

// A training that leads no further than the event has become useless: its coins come back, once,
// and what is left of it on the backend affects no other training.
TEST(TeamStory, ATrainingThatAStarNoLongerNeedsIsPaidBack) {
    for (const int more : {0, 1}) { // how much further than his training the event leads
        SCOPED_TRACE(more);
        TeamGame game;
        const CyclistPtr rider = FindCyclistStaticData(1);
        const auto train = [](int id) {
            return [id](auto done, auto failed) {
                TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(id), false, done,
                                                         failed);
            };
        };
        EXPECT_TRUE(game.Do(train(3))); // a rider of the same league trains for the same level
        ASSERT_EQ(FindCyclistStaticData(3)->LeagueLevel, rider->LeagueLevel);
        const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
        game.Step(2);
        EXPECT_TRUE(game.Do(train(1)));
        EXPECT_LT(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
        const int level = 2 + more;
        for (int times = 0; times < 2; ++times) {
            const auto& levels = TrainingManager::Instance()
                                     .TrainingStaticDataList[std::size_t(rider->LeagueLevel) - 1];
            EXPECT_TRUE(game.Do([&](auto done, auto failed) {
                TrainingManager::Instance().SetHigherTrainingLevelAsDefaultForCyclist(
                    1, level, *levels[std::size_t(level) - 1].Item, done, failed);
            }));
            game.KillAndStart();
            game.Step(5);
            const TrainingManager& trainings = TrainingManager::Instance();
            EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
            EXPECT_FALSE(trainings.IsCyclistInTraining(1));
            EXPECT_TRUE(trainings.IsCyclistInTraining(3));
            EXPECT_EQ(trainings.GetCurrentTrainings().size(), 1u);
            EXPECT_EQ(TrainingManager::Instance().GetCurrentBenefitsForCyclist(1)->CardLevel,
                      level);
        }
    }
}

// A sold rider must not be in the team that the next level brings.
TEST(TeamStory, ASoldRiderLeavesAllTeams) {
    TeamGame game;
    const auto& teams = PlayerState().TeamDataList;
    constexpr int SOLD = 2;
    teams[1]->Reset(std::vector{1, SOLD, 3, 4, 5});
    EXPECT_TRUE(game.Do([](auto done, auto failed) {
        OrbituneManager::Instance().SellCyclist(SOLD, done, failed, true);
    }));
    game.Step(5);
    for (const TeamDataPtr& team : teams)
        EXPECT_THAT(team->GetCyclistIdsArray(), testing::Not(testing::Contains(SOLD)));
}

// The phone dies while he is paid, and at the next start the bikes load late.
TEST(TeamStory, ASoldBikeGoesInAnyCase) {
    constexpr int RIDER = 2;
    TeamGame game;
    EXPECT_TRUE(game.Do(
        [](auto done, auto failed) { BikeManager::Instance().TakeBike(RIDER, done, failed); }));
    const std::size_t bikes = BikeManager::Instance().BikesDataList().size();
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    bool isDead = false;
    game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
        if (isDead)
            return LocalBackend::Response();
        const LocalBackend::Response answer = game.Backend()->Handle(request);
        isDead = request.target == "/inventory/modify";
        return answer;
    });
    OrbituneManager::Instance().SellBike(BikeManager::Instance().GetBikeData(RIDER), {}, {}, true);
    game.WaitUntil([&] { return isDead; });
    const std::string place =
        "/relations/" + PlayerProfile::Instance().GetRelationId("Bikes").value_or("");
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, place, 6});
    game.KillAndStart();
    game.Step(20);
    EXPECT_GT(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
    EXPECT_EQ(BikeManager::Instance().BikesDataList().size(), bikes - 1);
}

// The coins are still on their way, and what he has sold still shows. It can't be given to anybody
// any more, and he is told why.
TEST(TeamStory, WhatIsSoldGoesToNobody) {
    constexpr int RIDER = 1, SOLD = 2;
    struct Case {
        const char* name;
        void (*sell)();
        void (*use)(TeamGame& game);
    };
    const Case cases[] = {
        {"bike",
         [] {
             const BikeDataPtr bike = BikeManager::Instance().GetBikeData(SOLD);
             OrbituneManager::Instance().SellBike(bike, {}, {}, true);
         },
         [](TeamGame& game) {
             BikeManager::Instance().ChangeBike(RIDER, SOLD, {}, {});
             TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(RIDER);
             game.Step(1);
             game.TheApp().Find<CyclistDetailScreen>()->ChangeBike_SelectedBikeId(SOLD);
         }},
        {"rider", [] { OrbituneManager::Instance().SellCyclist(SOLD, {}, {}, true); },
         [](TeamGame& game) {
             game.Tap("teamButton");
             game.Step(1);
             const auto rider = std::make_shared<CyclistData>(FindCyclistStaticData(SOLD));
             game.TheApp().Find<TeamController>()->replaceCyclistOnSlot(0, rider, false);
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        TeamGame game;
        PlayerState().TeamDataList[0]->Reset(std::vector{RIDER, 3, 4, 5, 6});
        EXPECT_TRUE(game.Do(
            [](auto done, auto failed) { BikeManager::Instance().TakeBike(SOLD, done, failed); }));
        game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/inventory/modify", 15});
        c.sell();
        game.Step(2);
        c.use(game);
        game.Step(0.5);
        const auto message = ModalManager::Find<DisappearingMessageModal>();
        EXPECT_TRUE(message && message->object->IsActive());
        game.Step(20);
        EXPECT_TRUE(BikeManager::Instance().GetCurrentBikeForCyclistAllowNull(RIDER));
        EXPECT_EQ(PlayerState().TeamDataList[0]->Cyclists[0]->CyclistId(), RIDER);
    }
}

// Another change of the same bike or rider is still running.
TEST(TeamStory, WhatFollowsAPaymentWaitsForItsTurn) {
    constexpr int RIDER = 2;
    struct Case {
        const char* name;
        std::function<void()> wishes;
        std::function<bool()> isThere;
    };
    const auto bike = [] { return BikeManager::Instance().GetBikeData(RIDER); };
    const Case cases[] = {
        {"a sold bike",
         [&] {
             bike()->PairedCyclistId = -1;
             OrbituneManager::Instance().SellBike(bike(), {}, {}, true);
             BikeManager::Instance().ChangeBike(1, RIDER, {}, {});
         },
         [&] { return !bike(); }},
        {"the bike of a sold rider",
         [&] {
             OrbituneManager::Instance().SellCyclist(RIDER, {}, {}, true);
             BikeManager::Instance().UpgradeBike(bike(), BikePartType::PEDAL, {}, {});
         },
         [&] { return bike()->PairedCyclistId < 1; }},
        {"a star's training",
         [] {
             TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(RIDER), false, {}, {});
             BikeManager::Instance().Start(EventStar::Give(RIDER, 5, 1, RIDER));
         },
         [] {
             const auto now = TrainingManager::Instance().GetCurrentBenefitsForCyclist(RIDER);
             return now->CardLevel == 5;
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        TeamGame game;
        game.Give(GetUpgradePriceItemsCollection(
            *BikeManager::Instance().GetNextUpgrade(bike(), BikePartType::PEDAL)));
        PlayerState().TeamDataList[0]->Reset(std::vector{1, 3, 4, 5, 6});
        game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/relations", 5});
        c.wishes();
        game.Step(20);
        EXPECT_TRUE(c.isThere());
    }
}

// The answer to an earlier request arrives after they have been stored, or while that happens.
TEST(TeamStory, NewBikesStayWhenAnOldAnswerComes) {
    constexpr int NUMBER = 77;
    for (const double storing : {0, 4}) {
        SCOPED_TRACE(storing);
        TeamGame game;
        BikeManager& bikes = BikeManager::Instance();
        for (const double seconds : {2.0, storing})
            game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/relations", seconds});
        bikes.LoadData();
        bikes.CreateNewBikesData({{bikes.GetBikeData(1)->StaticData, NUMBER}}, {}, {});
        game.Step(10);
        EXPECT_TRUE(bikes.GetBikeData(NUMBER));
    }
}

// Each try tells the player that something is wrong, so they become rare. The bikes come without
// his doing.
TEST(TeamStory, BikesComeOnceTheNetworkIsBack) {
    TeamGame game;
    KWYScreenManager::Instance()->ToTeam(int(TeamPage::BIKE));
    game.Step(2);
    const auto shown = [&game] {
        return std::ranges::count_if(game.Find("bikeList").FindAll<CyclistCardView>(false),
                                     [](const auto& card) { return card->IsActive(); });
    };
    ASSERT_EQ(shown(), 6);
    game.BreakNetwork(0, LocalBackend::FaultKind::HTML_PAGE);
    BikeManager::Instance().Begin();
    KWYScreenManager::Instance()->ToTeam(int(TeamPage::TRAINING));
    game.Step(1);
    KWYScreenManager::Instance()->ToTeam(int(TeamPage::BIKE));
    const auto tries = [&game] {
        return std::ranges::count_if(
            static_cast<DirectHttp&>(*game.Phone().http).sent,
            [](const std::string& request) { return request.starts_with("GET /relations"); });
    };
    game.Step(200);
    EXPECT_EQ(shown(), 0);
    const auto before = tries();
    game.Step(100);
    EXPECT_LE(tries() - before, 10); // each attempt sends up to five requests
    game.MendNetwork();
    game.Step(320);
    EXPECT_EQ(shown(), 6);
}

// His other phone has won a bike and paid for a part of it. Here the game only restarts, and the
// bikes load late.
TEST(TeamStory, APartIsMadeForABikeThatANewStartBrings) {
    constexpr int NUMBER = 77;
    TeamGame game;
    {
        TeamGame other(game);
        const RunScope scope = other.Scope();
        EXPECT_TRUE(other.Do([](auto done, auto failed) {
            const BikePtr row = GameDataManager::Instance().BikesStaticDataList.front();
            BikeManager::Instance().CreateNewBikesData({{row, NUMBER}}, done, failed);
        }));
        PlayerState().Owed.entries.push_back(
            {"BikePart_77_0_2",
             {},
             {},
             "BikePart",
             Value::Object({{"Bike", NUMBER}, {"Part", int(BikePartType::PEDAL)}, {"Level", 2}})});
        PlayerProfile::Instance().SavePlayerStateData();
        other.Step(10);
    }
    const RunScope scope = game.Scope();
    const std::string place =
        "/relations/" + PlayerProfile::Instance().GetRelationId("Bikes").value_or("");
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, place, 6});
    game.TheApp().LoadScene(Globals::START_SCENE_NAME);
    game.Step(1);
    game.WaitForScene("MainMenu");
    game.Step(20);
    const BikeDataPtr bike = BikeManager::Instance().GetBikeData(NUMBER);
    ASSERT_TRUE(bike);
    EXPECT_TRUE(bike->UpgradeData.IsCurrentlyBeingUpgraded);
}

// The answer comes after his records have been loaded again: the one to the look that comes first,
// or the one to the payment.
TEST(TeamStory, AnActionMayRiseForATeamThatHasGone) {
    constexpr CyclistActionType ACTION = CyclistActionType::GROUP_SLIPSTREAM;
    for (const char* request : {"/profiles", "/inventory/modify"}) {
        SCOPED_TRACE(request);
        TeamGame game;
        TeamFreshness::Instance().SetInDoubt();
        game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, request, 2});
        ActionsLevelingManager::Instance().UpgradeAction(ACTION, {}, {});
        game.Step(1);
        PlayerProfile::Instance().LoadRecord(PlayerProfile::UPGRADE_ACTIONS_SAVE_TAG); // a new one
        ActionsLevelingManager::Instance().Init();
        game.Step(5);
        EXPECT_FALSE(ActionsLevelingManager::Instance().HasOngoingRequest(ACTION));
        EXPECT_EQ(ActionsLevelingManager::Instance().GetActionData_AllowNull(ACTION)->TargetLevel,
                  2);
    }
}

// Each rider of a new player has a bike. Taking the bikes off does not bring new ones.
TEST(TeamStory, TheFirstBikesAreGivenOnce) {
    TeamGame game;
    const std::size_t bikes = BikeManager::Instance().BikesDataList().size();
    for (const int rider : PlayerInventory::Instance().BoughtCyclistsIds())
        EXPECT_TRUE(game.Do([rider](auto done, auto failed) {
            BikeManager::Instance().TakeBike(rider, done, failed);
        }));
    game.KillAndStart();
    game.Step(5);
    EXPECT_EQ(BikeManager::Instance().BikesDataList().size(), bikes);
}

TEST(TeamStory, ABikeGetsBetterPartsAndChangesItsRider) {
    TeamGame game;
    BikeManager& bikes = BikeManager::Instance();
    ASSERT_EQ(bikes.BikesDataList().size(), 6u);
    const BikeDataPtr bike = bikes.GetCurrentBikeForCyclistAllowNull(3);
    const BikeUpgradeStaticData& next = *bikes.GetNextUpgrade(bike, BikePartType::WHEEL);
    const auto upgrade = [&](auto done, auto failed) {
        BikeManager::Instance().UpgradeBike(bike, BikePartType::WHEEL, done, failed);
    };
    EXPECT_FALSE(bikes.IsUpgradePurchasable(bike, BikePartType::WHEEL)); // he lacks the parts
    EXPECT_TRUE(game.Do(upgrade));
    EXPECT_EQ(bikes.HowManyPlayerRidersBikesUpgrading(), 0);

    game.Give(GetUpgradePriceItemsCollection(next));
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const float value = bike->GetOverallValue(false);
    const auto& selling = GameDataManager::Instance().SellingBikesRewards.front();
    const auto worth =
        OrbituneManager::Instance().GetSellingBikeReward(bike) +
        std::uint32_t(selling.RewardAsCostPercentage * float(next.Price_SoftCurrency));
    EXPECT_TRUE(game.Do(upgrade));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins - next.Price_SoftCurrency);
    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(next.Price_BikePart), 0);
    EXPECT_GT(bikes.GetBikeData(bike->GeneratedBikeId)->SpeedUpPrice(), 0);

    game.Wait(next.TimeInSeconds + 1);
    game.KillAndStart();
    BikeManager& later = BikeManager::Instance();
    BikeDataPtr same = later.GetBikeData(bike->GeneratedBikeId);
    EXPECT_EQ(same->SpeedUpPrice(), 0);
    EXPECT_TRUE(
        game.Do([&](auto done, auto failed) { later.FinishBikeUpgrade(same, done, failed); }));
    EXPECT_EQ(same->GetCurrentUpgradeLevelOfPart(BikePartType::WHEEL), 2);
    EXPECT_GT(same->GetOverallValue(false), value);
    EXPECT_GE(OrbituneManager::Instance().GetSellingBikeReward(same), worth);

    // Riders 3 and 4 swap their bikes.
    const int other = later.GetCurrentBikeForCyclistAllowNull(4)->GeneratedBikeId;
    EXPECT_TRUE(game.Do([&](auto done, auto failed) { later.ChangeBike(3, other, done, failed); }));
    EXPECT_EQ(later.GetCurrentBikeForCyclistAllowNull(4), same);
    EXPECT_EQ(later.GetBikeData(other)->PairedCyclistId, 3);
}

// So a new player sees what improvements are good for.
TEST(TeamStory, TheFirstImprovementsShowOnTheCards) {
    TeamGame game;
    TrainingManager& trainings = TrainingManager::Instance();
    BikeManager& bikes = BikeManager::Instance();
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds()) {
        SCOPED_TRACE(id);
        const CyclistPtr rider = FindCyclistStaticData(id);
        const auto& levels = trainings.TrainingStaticDataList[std::size_t(rider->LeagueLevel) - 1];
        const int strength = CyclistData(rider).GetOverallValue_RiderOnlyAsInt();
        EXPECT_TRUE(game.Do([&](auto done, auto failed) {
            trainings.SetHigherTrainingLevelAsDefaultForCyclist(id, 2, *levels[1].Item, done,
                                                                failed);
        }));
        EXPECT_GT(CyclistData(rider).GetOverallValue_RiderOnlyAsInt(), strength);

        const BikeDataPtr bike = bikes.GetCurrentBikeForCyclistAllowNull(id);
        const BikeUpgradeStaticData& next = *bikes.GetNextUpgrade(bike, BikePartType::PEDAL);
        const int value = bike->GetOverallValueFor(id);
        game.Give(GetUpgradePriceItemsCollection(next));
        EXPECT_TRUE(game.Do([&](auto done, auto failed) {
            bikes.UpgradeBike(bike, BikePartType::PEDAL, done, failed);
        }));
        game.Wait(next.TimeInSeconds + 1);
        EXPECT_TRUE(
            game.Do([&](auto done, auto failed) { bikes.FinishBikeUpgrade(bike, done, failed); }));
        EXPECT_GT(bike->GetOverallValueFor(id), value);
    }
}

TEST(TeamStory, AnActionRisesAndACardBecomesCoins) {
    TeamGame game;
    ActionsLevelingManager& actions = ActionsLevelingManager::Instance();
    const CyclistActionType slipstream = CyclistActionType::GROUP_SLIPSTREAM;
    ActionLevelingData& data = *actions.GetActionData_AllowNull(slipstream);
    const int effect = data.GetCurrentEffect(4);
    int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    const int price = data.GetNextLevelStaticDataAllowNull()->PriceSoft;
    EXPECT_TRUE(
        game.Do([&](auto done, auto failed) { actions.UpgradeAction(slipstream, done, failed); }));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins - price);
    EXPECT_GT(data.GetSpeedUpCost(), 0);
    game.Wait(7 * 24 * 3600);
    EXPECT_EQ(actions.HowManyUpgradesToClaim(), 1);
    EXPECT_TRUE(
        game.Do([&](auto done, auto failed) { actions.FinishUpgrade(slipstream, done, failed); }));
    EXPECT_EQ(data.Level, 2);
    EXPECT_GT(data.GetCurrentEffect(4), effect);
}

// Whatever happens to a request, the player gets what he pays for, and pays once.
TEST(TeamStory, NothingIsPaidTwiceOrLostOnTheWay) {
    struct Case {
        const char* name;
        std::function<void(Callback<>, ErrorCallback)> operation;
        std::function<int()> done; // counts how often it has worked
    };
    const auto level = [] {
        return TrainingManager::Instance().GetCurrentBenefitsForCyclist(1)->CardLevel;
    };
    const Case cases[] = {
        {"train",
         [](auto done, auto failed) {
             TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(1), false, done,
                                                      failed);
         },
         [] { return int(TrainingManager::Instance().IsCyclistInTraining(1)); }},
        {"speed up",
         [](auto done, auto failed) {
             TrainingManager::Instance().SpeedUpTraining(1, done, failed);
         },
         [level] { return level() - 1; }},
        {"improve pedals",
         [](auto done, auto failed) {
             BikeManager& bikes = BikeManager::Instance();
             bikes.UpgradeBike(bikes.GetBikeData(1), BikePartType::PEDAL, done, failed);
         },
         [] { return BikeManager::Instance().HowManyPlayerRidersBikesUpgrading(); }},
        {"change bikes",
         [](auto done, auto failed) { BikeManager::Instance().ChangeBike(3, 4, done, failed); },
         [] {
             const BikeManager& bikes = BikeManager::Instance();
             return int(bikes.GetBikeData(4)->PairedCyclistId == 3 &&
                        bikes.GetBikeData(3)->PairedCyclistId == 4);
         }},
        {"buy a slot",
         [](auto done, auto failed) {
             const auto next = UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType::TRAINING, 2);
             UpgradeSlotsService::UnlockWithHardCurrency(*next, done, failed);
         },
         [] {
             const int price = UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType::TRAINING, 2)
                                   ->HardCurrencyPrice();
             const int cash = PlayerInventory::Instance().HardCurrencyAmount();
             EXPECT_GE(cash, 50 - price - 3); // ending the training early has cost up to 3
             EXPECT_LE(cash, 50 - price);
             return UpgradeSlotsService::GetAmountOfUnlockedSlots(UpgradeSlotType::TRAINING) - 1;
         }},
        {"sell a rider",
         [](auto done, auto failed) {
             const auto riders = PlayerInventory::Instance().BoughtCyclistsIds();
             const auto spare = std::find_if(riders.begin(), riders.end(), [](int id) {
                 return CanSellCyclist(id) == SellingCyclistsBlockers::NONE;
             });
             if (spare == riders.end())
                 done(); // the rider is sold
             else
                 OrbituneManager::Instance().SellCyclist(*spare, done, failed, false);
         },
         [] { return 6 - int(PlayerInventory::Instance().BoughtCyclistsIds().size()); }},
    };
    using LocalBackend::FaultKind;
    for (const FaultKind kind : {FaultKind::REQUEST_LOST, FaultKind::ANSWER_LOST, FaultKind::BUSY})
        for (int request = 0; request < 6; ++request) {
            TeamGame game;
            const auto& pedals = *BikeManager::Instance().GetNextUpgrade(
                BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL);
            game.Give(GetUpgradePriceItemsCollection(pedals));
            for (const Case& c : cases) {
                SCOPED_TRACE(std::string(c.name) + ", fault " + std::to_string(int(kind)) +
                             " at request " + std::to_string(request));
                game.BreakNetwork(request, kind);
                const bool succeeded = game.Do(c.operation);
                game.MendNetwork();
                if (!succeeded) {
                    EXPECT_TRUE(game.Do(c.operation));
                }
                game.Do([](auto done, auto failed) {
                    PlayerInventory::Instance().LoadPlayerInventory(done, failed);
                });
                EXPECT_EQ(c.done(), 1);
            }
            const PlayerInventory& inventory = PlayerInventory::Instance();
            const int training =
                int(TrainingManager::Instance().TrainingStaticDataList[0][1].SoftCurrencyPrice());
            EXPECT_EQ(inventory.GetAmountOfItems(pedals.Price_BikePart), 0);
            EXPECT_EQ(inventory.SoftCurrencyAmount(), 500 - training);
        }
}

// The first order has no answer yet when he taps the next thing of the same price. That is an order
// of its own: it comes, and is paid.
TEST(TeamStory, TheNextOfTheSamePriceIsPaidToo) {
    struct Case {
        const char* name;
        std::function<void(int, Callback<>, ErrorCallback)> order; // for this rider
        std::function<bool(int)> isRunning;
    };
    const Case cases[] = {
        {"training",
         [](int rider, auto done, auto failed) {
             TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(rider), false, done,
                                                      failed);
         },
         [](int rider) { return TrainingManager::Instance().IsCyclistInTraining(rider); }},
        {"pedals",
         [](int rider, auto done, auto failed) {
             BikeManager& bikes = BikeManager::Instance();
             bikes.UpgradeBike(bikes.GetBikeData(rider), BikePartType::PEDAL, done, failed);
         },
         [](int rider) {
             const BikeDataPtr bike = BikeManager::Instance().GetBikeData(rider);
             return bike->UpgradeData.IsCurrentlyBeingUpgraded;
         }},
    };
    const auto coins = [](TeamGame& game) {
        Player::PayOwed();
        game.Step(5);
        game.Do([](auto done, auto failed) {
            PlayerInventory::Instance().LoadPlayerInventory(done, failed);
        });
        return PlayerInventory::Instance().SoftCurrencyAmount();
    };
    for (const Case& c : cases) {
        int price = 0; // what the first order costs if nothing fails
        for (int request = 6; request >= 0; --request) {
            SCOPED_TRACE(std::string(c.name) + ", no answer from request " +
                         std::to_string(request));
            TeamGame game;
            const BikeDataPtr bike = BikeManager::Instance().GetBikeData(1);
            ItemsCollection parts = GetUpgradePriceItemsCollection(
                *BikeManager::Instance().GetNextUpgrade(bike, BikePartType::PEDAL));
            for (auto& [label, amount] : parts)
                amount *= 3; // for three riders
            parts["C_SOFT"] += 5000;
            game.Give(parts);
            const auto order = [&](int rider) {
                return game.Do([&](auto done, auto failed) { c.order(rider, done, failed); });
            };
            if (price == 0) {
                const int before = coins(game);
                EXPECT_TRUE(order(3));
                price = before - coins(game);
                ASSERT_GT(price, 0);
            }
            game.BreakNetwork(request, LocalBackend::FaultKind::ANSWER_LOST);
            order(1);
            game.MendNetwork();
            const int before = coins(game);
            EXPECT_TRUE(order(2));
            EXPECT_TRUE(c.isRunning(2));
            EXPECT_EQ(coins(game), before - price);
        }
    }
}

// Whichever of the two got no answer: if the part was paid, he still has its bike.
TEST(TeamStory, NoPartIsPaidForABikeThatIsSold) {
    using Deed = std::function<void(Callback<>, ErrorCallback)>;
    const Deed improve = [](auto done, auto failed) {
        BikeManager& bikes = BikeManager::Instance();
        if (const BikeDataPtr bike = bikes.GetBikeData(1))
            bikes.UpgradeBike(bike, BikePartType::PEDAL, done, failed);
        else
            done();
    };
    const Deed sell = [](auto done, auto failed) {
        OrbituneManager::Instance().SellBike(BikeManager::Instance().GetBikeData(1), done, failed,
                                             true);
    };
    for (const auto& [first, second] : {std::pair(improve, sell), std::pair(sell, improve)})
        for (int request = 0; request < 6; ++request) {
            SCOPED_TRACE(request);
            TeamGame game;
            const ItemsCollection price =
                GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
                    BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL));
            game.Give(price);
            ASSERT_TRUE(game.Do(
                [](auto done, auto failed) { BikeManager::Instance().TakeBike(1, done, failed); }));
            game.BreakNetwork(request, LocalBackend::FaultKind::ANSWER_LOST);
            game.Do(first);
            game.MendNetwork();
            game.Do(second);
            Player::PayOwed();
            game.Step(5);
            const BikeDataPtr bike = BikeManager::Instance().GetBikeData(1);
            for (const auto& [label, amount] : price)
                if (label != Globals::SOFT_KEY) {
                    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(label) == 0,
                              bike && bike->UpgradeData.IsCurrentlyBeingUpgraded);
                }
        }
}

TEST(TeamStory, AWrongClockLosesNothingAndEndsNothingEarly) {
    TeamGame game;
    game.Give(GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
        BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL)));
    EXPECT_TRUE(game.Do([](auto done, auto failed) {
        TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(1), false, done, failed);
    }));
    EXPECT_TRUE(game.Do([](auto done, auto failed) {
        BikeManager& bikes = BikeManager::Instance();
        bikes.UpgradeBike(bikes.GetBikeData(1), BikePartType::PEDAL, done, failed);
    }));
    EXPECT_TRUE(game.Do([](auto done, auto failed) {
        ActionsLevelingManager::Instance().UpgradeAction(CyclistActionType::GROUP_SLIPSTREAM, done,
                                                         failed);
    }));
    const auto running = [] {
        return std::array{int(TrainingManager::Instance().GetCurrentTrainings().size()),
                          BikeManager::Instance().HowManyPlayerRidersBikesUpgrading(),
                          ActionsLevelingManager::Instance().GetOngoingUpgradesCount()};
    };
    const auto finished = [] {
        return std::array{
            TrainingManager::Instance().HowManyRidersFinishedTrainingAndAwaitingClaim(),
            BikeManager::Instance().HowManyPlayerRidersBikesUpgradesFinishedAwaitingClaim(),
            ActionsLevelingManager::Instance().HowManyUpgradesToClaim()};
    };
    constexpr std::array NONE{0, 0, 0}, ALL{1, 1, 1};
    for (const double days : {7, -30, 0}) {
        SCOPED_TRACE(days);
        game.SetPhoneAhead(days * 24 * 3600);
        EXPECT_EQ(running(), ALL);
        EXPECT_EQ(finished(), NONE);
        game.KillAndStart();
        game.SetPhoneAhead(days * 24 * 3600);
        EXPECT_EQ(running(), ALL);
        EXPECT_EQ(finished(), NONE);
    }
    game.Wait(7 * 24 * 3600);
    EXPECT_EQ(finished(), ALL);
}

// A tablet that was asleep knows an old team. What it does must not undo what the phone has done.
TEST(TeamStory, TwoPhonesOfOnePlayerAgree) {
    TeamGame phone;
    TeamGame tablet(phone);
    const auto train = [](auto done, auto failed) {
        TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(1), false, done, failed);
    };
    const auto improve = [](auto done, auto failed) {
        BikeManager& bikes = BikeManager::Instance();
        bikes.UpgradeBike(bikes.GetBikeData(1), BikePartType::PEDAL, done, failed);
    };
    const auto swap = [](auto done, auto failed) {
        BikeManager::Instance().ChangeBike(2, 1, done, failed);
    };
    int coins = 0, seconds = 0;
    {
        const RunScope scope = phone.Scope();
        const BikeDataPtr bike = BikeManager::Instance().GetBikeData(1);
        const auto& pedals = *BikeManager::Instance().GetNextUpgrade(bike, BikePartType::PEDAL);
        phone.Give(GetUpgradePriceItemsCollection(pedals));
        EXPECT_TRUE(phone.Do(improve));
        seconds = pedals.TimeInSeconds + 1;
        phone.Wait(seconds);
        EXPECT_TRUE(phone.Do([](auto done, auto failed) {
            BikeManager& bikes = BikeManager::Instance();
            bikes.FinishBikeUpgrade(bikes.GetBikeData(1), done, failed);
        }));
        EXPECT_TRUE(phone.Do(train));
        coins = PlayerInventory::Instance().SoftCurrencyAmount();
    }
    {
        const RunScope scope = tablet.Scope();
        EXPECT_FALSE(TrainingManager::Instance().IsCyclistInTraining(1)); // it does not know yet
        tablet.Sleep(seconds);
        EXPECT_TRUE(tablet.Do(train)); // the rider is in training already
        EXPECT_TRUE(tablet.Do(swap));
        EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins);
        EXPECT_EQ(TrainingManager::Instance().GetCurrentTrainings().size(), 1u);
    }
    phone.Sleep(3600);
    EXPECT_TRUE(phone.Do([](auto done, auto failed) {
        TrainingManager::Instance().FinishTraining(1, done, failed);
    }));
    const RunScope scope = phone.Scope();
    const BikeDataPtr bike = BikeManager::Instance().GetBikeData(1);
    EXPECT_EQ(bike->GetCurrentUpgradeLevelOfPart(BikePartType::PEDAL), 2);
    EXPECT_EQ(bike->PairedCyclistId, 2);
    EXPECT_EQ(TrainingManager::Instance().GetCurrentBenefitsForCyclist(1)->CardLevel, 2);
}

// Both are awake, and neither is told of the other. So each change reads the present state first.
TEST(TeamStory, TwoPhonesInTwoHandsPayOnceAndLoseNothing) {
    TeamGame phone, tablet(phone);
    for (TeamGame* game : {&phone, &tablet}) {
        const RunScope scope = game->Scope();
        *TeamFreshness::IS_BACKEND_SHARED = true;
    }
    const auto improve = [](int bike, BikePartType part) {
        return [=](auto done, auto failed) {
            BikeManager& bikes = BikeManager::Instance();
            bikes.UpgradeBike(bikes.GetBikeData(bike), part, done, failed);
        };
    };
    const auto coins = [](TeamGame& game) {
        game.Do([](auto done, auto failed) {
            PlayerInventory::Instance().LoadPlayerInventory(done, failed);
        });
        const RunScope scope = game.Scope();
        return PlayerInventory::Instance().SoftCurrencyAmount();
    };
    const auto finish = [](auto done, auto failed) {
        BikeManager& bikes = BikeManager::Instance();
        bikes.FinishBikeUpgrade(bikes.GetBikeData(1), done, failed);
    };
    ItemsCollection parts{{"C_SOFT", 5000}};
    int seconds = 0;
    {
        const RunScope scope = phone.Scope();
        BikeManager& bikes = BikeManager::Instance();
        for (const BikePartType part : {BikePartType::PEDAL, BikePartType::WHEEL}) {
            const auto& next = *bikes.GetNextUpgrade(bikes.GetBikeData(1), part);
            for (const auto& [label, amount] : GetUpgradePriceItemsCollection(next))
                if (label != "C_SOFT")
                    parts[label] += 2 * amount;
            seconds = std::max(seconds, next.TimeInSeconds + 1);
        }
    }
    phone.Give(parts);

    // A part that is ordered on both phones is paid once.
    EXPECT_TRUE(phone.Do(improve(1, BikePartType::PEDAL)));
    const int paid = coins(phone);
    tablet.Do(improve(1, BikePartType::PEDAL));
    EXPECT_EQ(coins(tablet), paid);

    // It stays when the other phone upgrades the next part.
    phone.Wait(seconds);
    tablet.Wait(seconds);
    EXPECT_TRUE(phone.Do(finish));
    EXPECT_TRUE(tablet.Do(improve(1, BikePartType::WHEEL)));
    tablet.Wait(seconds);
    phone.Wait(seconds);
    EXPECT_TRUE(tablet.Do(finish));
    EXPECT_TRUE(phone.Do(
        [](auto done, auto failed) { BikeManager::Instance().ChangeBike(2, 1, done, failed); }));
    for (TeamGame* game : {&phone, &tablet}) {
        const RunScope scope = game->Scope();
        const BikeDataPtr bike = BikeManager::Instance().GetBikeData(1);
        EXPECT_EQ(bike->GetCurrentUpgradeLevelOfPart(BikePartType::PEDAL), 2);
        EXPECT_EQ(bike->GetCurrentUpgradeLevelOfPart(BikePartType::WHEEL), 2);
    }

    // A rider sold on one phone can't be trained on the other. Nor can another one be sold there,
    // since five have to stay.
    int sold = 0;
    const auto sell = [&sold](auto done, auto failed) {
        for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
            if (CanSellCyclist(id) == SellingCyclistsBlockers::NONE) {
                OrbituneManager::Instance().SellCyclist(sold = id, done, failed, false);
                return;
            }
        failed({});
    };
    EXPECT_TRUE(phone.Do(sell));
    const int left = coins(phone);
    tablet.Do([sold](auto done, auto failed) {
        TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(sold), false, done, failed);
    });
    EXPECT_EQ(coins(tablet), left);
    EXPECT_FALSE(tablet.Do(sell));
    const RunScope scope = phone.Scope();
    EXPECT_EQ(coins(phone), left);
    EXPECT_EQ(PlayerInventory::Instance().BoughtCyclistsIds().size(), 5u);
}

// New bikes don't mix with those that another phone has won meanwhile. A bike that is given again,
// because its arrival is uncertain, stays a single one.
TEST(TeamStory, NewBikesOfTwoPhonesAreAllKeptOnce) {
    TeamGame phone;
    TeamGame tablet(phone);
    const auto win = [](std::vector<int> numbers) {
        return [numbers](auto done, auto failed) {
            const auto& rows = GameDataManager::Instance().BikesStaticDataList;
            BikeManager::Instance().CreateNewBikesData(
                {{rows[0], numbers[0]}, {rows[1], numbers[1]}}, done, failed);
        };
    };
    const std::vector<int> numbers{BikeManager::NewGeneratedId(), BikeManager::NewGeneratedId()};
    EXPECT_TRUE(phone.Do(win(numbers)));
    tablet.Sleep(3600);
    EXPECT_TRUE(tablet.Do(win({BikeManager::NewGeneratedId(), BikeManager::NewGeneratedId()})));
    EXPECT_TRUE(tablet.Do([&](auto done, auto failed) {
        BikeManager::Instance().ChangeBike(1, numbers[0], done, failed);
    }));
    EXPECT_TRUE(phone.Do(win(numbers)));
    EXPECT_TRUE(tablet.Do(win(numbers)));
    const RunScope scope = tablet.Scope();
    EXPECT_EQ(BikeManager::Instance().BikesDataList().size(), 10u);
    EXPECT_EQ(BikeManager::Instance().GetBikeData(numbers[0])->PairedCyclistId, 1);
}

} // namespace Kwy

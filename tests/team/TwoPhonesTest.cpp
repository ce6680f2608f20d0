#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "player/ICampHandlerService.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "rewards/Wheel.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "shop/PickJersey.h"
#include "shop/offers/PromotionData.h"
#include "shop/ui/StaminaShop.h"
#include "sponsors/SponsorsHandler.h"
#include "team/ActionsLevelingManager.h"
#include "team/BikeManager.h"
#include "team/BikePartRewards.h"
#include "team/TeamFreshness.h"
#include "team/TeamGame.h"
#include "team/UpgradeSlots.h"
#include "ui/GenericPopups.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <optional>

// What can be bought only once is paid once, even if the player buys it on several phones before
// they know of each other.
namespace Kwy {
namespace {

struct Purchase {
    const char* name;
    void (*buy)();
};

void PrintTo(const Purchase& purchase, std::ostream* out) {
    *out << purchase.name;
}

const Purchase PURCHASES[] = {
    {"TrainingSlot",
     [] {
         UpgradeSlotsService::UnlockWithHardCurrency(
             *UpgradeSlotsService::GetUpgradeSlot(UpgradeSlotType::TRAINING, 2), {}, {});
     }},
    {"PlaceForATeam", [] { PlayerInventory::Instance().BuyNextTeamSlot({}, {}); }},
    {"OfferOfABike",
     [] {
         const auto offer = std::make_shared<PromotionData>();
         offer->LoadFromJsonObject(
             Value::Object({{"Id", "321"},
                            {"EndDate", DateText(ServerTime::Now().Date() + TimeSpan::FromDays(2))},
                            {"BD", "104"}}));
         PlayerState().CurrentPlayerPromotions = {offer};
         offer->PurchaseConfirmed({}, true, false, false);
     }},
    {"Pedals",
     [] {
         BikeManager& bikes = BikeManager::Instance();
         bikes.UpgradeBike(bikes.GetBikeData(1), BikePartType::PEDAL, {}, {});
     }},
    {"LevelOfAnAction",
     [] {
         ActionsLevelingManager::Instance().UpgradeAction(CyclistActionType::GROUP_SLIPSTREAM, {},
                                                          {});
     }},
    {"SponsorsFirstMoney",
     [] { Sponsors::TheSponsors()->Sign(*Sponsors::TheSponsors()->GetSponsorsConfigs().front()); }},
};

class TwoPhones : public testing::TestWithParam<Purchase> {};

std::pair<ItemsCollection, std::size_t> BuyOn(TeamGame& phone, const Purchase& purchase) {
    const RunScope scope = phone.Scope();
    const auto wait = [&phone] {
        for (int frame = 0; frame < 40; ++frame)
            phone.Frame(0.25);
    };
    wait(); // until the menu has all its services
    purchase.buy();
    wait();
    phone.Do([](auto done, auto failed) {
        PlayerInventory::Instance().LoadPlayerInventory(done, failed);
    });
    phone.Do([](auto done, auto failed) { BikeManager::Instance().LoadData(done, failed); });
    return {*PlayerInventory::Instance().GetInventory(),
            BikeManager::Instance().BikesDataList().size()};
}

TEST_P(TwoPhones, PayOnceForWhatComesOnce) {
    TeamGame phone;
    ItemsCollection purse = GetUpgradePriceItemsCollection(*BikeManager::Instance().GetNextUpgrade(
        BikeManager::Instance().GetBikeData(1), BikePartType::PEDAL));
    for (auto& [label, amount] : purse)
        amount *= 2; // so that he could pay twice
    purse["C_HARD"] += 500;
    purse["C_SOFT"] += 5000;
    phone.Give(purse);
    const ItemsCollection before = *PlayerInventory::Instance().GetInventory();
    TeamGame tablet(phone);
    const auto bought = BuyOn(phone, GetParam());
    EXPECT_NE(bought.first, before);
    EXPECT_EQ(BuyOn(tablet, GetParam()), bought);
}

INSTANTIATE_TEST_SUITE_P(Of, TwoPhones, testing::ValuesIn(PURCHASES),
                         [](const auto& purchase) { return std::string(purchase.param.name); });

// Both phones are open, and on the second he may choose something else. So that one first reads
// what the first has done.
struct Chance {
    const char* name;
    void (*open)(); // opens the page where it is offered, if it has one
    void (*take)(TeamGame& phone, std::size_t choice);
};

void PrintTo(const Chance& chance, std::ostream* out) {
    *out << chance.name;
}

const Chance CHANCES[] = {
    {"Contract", [] {},
     [](TeamGame&, std::size_t choice) {
         Sponsors::TheSponsors()->Sign(*Sponsors::TheSponsors()->GetSponsorsConfigs()[choice]);
     }},
    {"FreeSpin", [] {}, [](TeamGame&, std::size_t) { Wheel::Spin({}); }},
    {"BikeOfTheMarket", [] { KWYScreenManager::Instance()->GoTo(KWYScreenManager::BikeMarket); },
     [](TeamGame& phone, std::size_t) { phone.Tap("buyButton"); }},
};

class TwoOpenPhones : public testing::TestWithParam<Chance> {};

void Open(TeamGame& phone, void (*page)()) {
    const RunScope scope = phone.Scope();
    *TeamFreshness::IS_BACKEND_SHARED = true;
    phone.Step(10); // until the menu has all its services
    page();
    phone.Step(2);
}

// Cash, coins, bikes, and whether he has an unclaimed prize of the wheel.
std::vector<int> HoldingsOn(TeamGame& phone) {
    const RunScope scope = phone.Scope();
    phone.Do([](auto done, auto failed) {
        PlayerInventory::Instance().LoadPlayerInventory(done, failed);
    });
    phone.Do([](auto done, auto failed) { BikeManager::Instance().LoadData(done, failed); });
    phone.TheApp().Runner().Start(PlayerProfile::Instance().ReadAnew({"WoF"}));
    phone.Step(1);
    return {PlayerInventory::Instance().HardCurrencyAmount(),
            PlayerInventory::Instance().SoftCurrencyAmount(),
            int(BikeManager::Instance().BikesDataList().size()), Wheel::PendingPrize().has_value()};
}

TEST_P(TwoOpenPhones, TakeOneChanceOnce) {
    TeamGame phone;
    phone.Give({{"C_SOFT", 100000}});
    phone.Do([](auto done, auto failed) {
        ServiceLocator::Instance().Camp->UnlockBuilding("hall", done, failed);
    });
    Open(phone, GetParam().open);
    TeamGame tablet(phone);
    Open(tablet, GetParam().open);
    const auto take = [](TeamGame& game, std::size_t choice) {
        const std::vector<int> before = HoldingsOn(game);
        const RunScope scope = game.Scope();
        game.TakeInHand();
        GetParam().take(game, choice);
        game.Step(5);
        return HoldingsOn(game) != before;
    };
    EXPECT_TRUE(take(phone, 0));
    EXPECT_FALSE(take(tablet, 1));
}

INSTANTIATE_TEST_SUITE_P(Of, TwoOpenPhones, testing::ValuesIn(CHANCES),
                         [](const auto& chance) { return std::string(chance.param.name); });

// Bought stamina is added to what is there, so the tablet first reads how much that is.
TEST(TwoPhonesInTwoHands, PayForNoStaminaThatIsLost) {
    TeamGame phone;
    phone.Give({{"C_HARD", 500}});
    TeamGame tablet(phone);
    for (TeamGame* game : {&phone, &tablet})
        Open(*game, [] {});
    std::vector<int> cash, tickets;
    for (TeamGame* game : {&phone, &tablet}) {
        const RunScope scope = game->Scope();
        BuyAfterALook(App::Current().Runner().Bind([] { PlayerState().RefillTourTickets(); }));
        game->Step(5);
        game->WaitUntil([] { return GameDataManager::Instance().isDynamicDataLoaded; });
        cash.push_back(PlayerInventory::Instance().HardCurrencyAmount());
        tickets.push_back(PlayerState().TourTickets());
    }
    EXPECT_EQ(cash[1], cash[0]);
    EXPECT_EQ(tickets[1], tickets[0]);
}

TEST(TwoPhonesInTwoHands, KeepTheJerseysOfBoth) {
    TeamGame phone;
    phone.Give({{"C_HARD", 500}});
    TeamGame tablet(phone);
    std::vector<int> bought;
    for (TeamGame* game : {&phone, &tablet})
        Open(*game, [] {});
    for (TeamGame* game : {&phone, &tablet}) {
        const RunScope scope = game->Scope();
        game->TakeInHand();
        game->Tap("teamButton");
        game->Step(1);
        game->Tap("jerseyButton");
        game->Step(1);
        bought.push_back(PickJersey(bought));
        game->Step(1);
        ModalManager::Find<BuyJerseyModal>()->onConfirm();
        game->Step(5);
    }
    phone.KillAndStart();
    const RunScope scope = phone.Scope();
    EXPECT_THAT(PlayerProfile::Instance().GetBoughtJerseysIds(), testing::IsSupersetOf(bought));
    EXPECT_EQ(bought.size(), 2u);
}

// The phone lies on the table, with a race that ends without him.
TEST(TwoPhonesInTwoHands, KeepWhatOneHasWonWhileTheOtherRidesAlone) {
    TeamGame phone;
    TeamGame tablet(phone);
    for (TeamGame* game : {&phone, &tablet})
        Open(*game, [] {});
    {
        const RunScope scope = phone.Scope();
        GameplayController::Enter(SampleRace(100102, 1, 1), true);
        phone.WaitUntil([] { return RaceIsRunning(); });
        phone.Step(11);
    }
    {
        const RunScope scope = tablet.Scope();
        tablet.TakeInHand();
        PlayerState().GrantXP(30);
        tablet.Step(5);
    }
    {
        const RunScope scope = phone.Scope();
        PlayerState().GrantXP(1); // as the end of a race does
        phone.Step(5);
        ASSERT_TRUE(RaceIsRunning());
    }
    tablet.KillAndStart();
    const RunScope scope = tablet.Scope();
    EXPECT_EQ(PlayerState().XP(), 30);
}

// With a single phone, what it has written itself must not restart the game.
TEST(TwoPhonesInTwoHands, NeverRestartTheGameWhereThereIsOne) {
    TeamGame phone;
    Open(phone, [] {});
    for (int second = 0; second < 60; ++second) {
        if (second % 15 == 0) {
            phone.TheApp().Input().PointerPressed({});
            phone.TheApp().Input().PointerReleased({});
            PlayerState().GrantXP(1);
        }
        phone.Step(1);
        ASSERT_NE(phone.TheApp().ActiveScene(), Globals::START_SCENE_NAME) << second;
    }
}

// He has played on the tablet, and the phone restarts at his first tap.
TEST(TwoPhonesInTwoHands, TellWhyTheGameBeginsAnew) {
    TeamGame phone;
    TeamGame tablet(phone);
    for (TeamGame* game : {&phone, &tablet})
        Open(*game, [] {});
    {
        const RunScope scope = tablet.Scope();
        PlayerState().GrantXP(30);
        tablet.Step(2);
    }
    const RunScope scope = phone.Scope();
    const auto tellsWhy = [&phone](bool isExpected) {
        bool isSeen = false;
        phone.WaitForScene(Globals::START_SCENE_NAME);
        phone.WaitForScene("MainMenu");
        for (int frame = 0; frame < 5 * 64; ++frame) {
            phone.Frame();
            const auto popup = ScreenManager::Instance()->InfoModal();
            isSeen |= popup->IsActive();
            if (popup->IsActive())
                popup->Close();
        }
        EXPECT_EQ(isSeen, isExpected);
    };
    phone.Tap("teamButton");
    PlayerState().SetTotalTrainingsDone(1);
    tellsWhy(true);
    EXPECT_EQ(PlayerState().XP(), 30);
    OrbituneManager::Instance().OnSessionExpiredException(); // no other phone has played
    tellsWhy(false);
}

// One player with the wheel open on two phones.
struct TwoWheels : testing::Test {
    TwoWheels() {
        phone.Give({{Globals::SPIN_TOKEN, 2}});
        tablet.emplace(phone);
        for (TeamGame* game : {&phone, &*tablet})
            Prepare(*game);
    }
    static void Prepare(TeamGame& game) {
        Open(game, [] {});
        const RunScope scope = game.Scope();
        for (WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
            wheel.RewardsList = {WoFRewardKwy(1, "C_SOFT", 250, 100, true)};
    }

    // The unclaimed prize, and the tokens left.
    using Shown = std::pair<std::string, int>;
    static Shown Look(TeamGame& game) {
        const RunScope scope = game.Scope();
        const auto prize = Wheel::PendingPrize();
        return {prize ? prize->payment : "", Wheel::SpinTokens()};
    }
    static Shown Spin(TeamGame& game) {
        const RunScope scope = game.Scope();
        Wheel::Spin({});
        game.Step(5);
        return Look(game);
    }
    static void Claim(TeamGame& game) {
        const RunScope scope = game.Scope();
        if (const auto prize = Wheel::PendingPrize())
            Wheel::Claim(*prize, game.TheApp().Runner().Bind([&game, prize](bool) {
                EXPECT_NE(Look(game).first, prize->payment) << "the wheel shows it again";
            }));
        game.Step(5);
    }

    TeamGame phone;
    std::optional<TeamGame> tablet;
};

// The phone lies on the table with an unclaimed prize, and he turns the wheel on the tablet.
TEST_F(TwoWheels, KeepThePrizeOfTheOther) {
    const int coins = HoldingsOn(phone)[1];
    const Shown won = Spin(phone);
    EXPECT_NE(won.first, "");
    EXPECT_EQ(Spin(*tablet), won); // he has no free spin left
    EXPECT_EQ(Spin(*tablet), won);
    for (TeamGame* game : {&*tablet, &phone}) { // he claims it on both
        Claim(*game);
        EXPECT_EQ(HoldingsOn(*game)[1], coins + 250);
        EXPECT_EQ(Look(*game).first, "");
    }
}

// He has claimed the first prize on the tablet and won another there. The phone still shows the
// first.
TEST_F(TwoWheels, TakeNoPrizeForTheNextOne) {
    const int coins = HoldingsOn(phone)[1];
    const Shown first = Spin(phone);
    EXPECT_EQ(Spin(*tablet), first);
    Claim(*tablet);
    const Shown second = Spin(*tablet);
    EXPECT_EQ(second.second, 1);
    EXPECT_EQ(Look(phone), first);
    Claim(phone);
    EXPECT_EQ(Look(phone), second);
    Claim(phone);
    EXPECT_EQ(HoldingsOn(phone)[1], coins + 500);
}

// The tablet had no network, and what it has won has now replaced this prize in the records.
TEST_F(TwoWheels, PayThePrizeThatIsShown) {
    Spin(phone);
    Claim(phone); // the prize of the free spin
    const std::string shown = Spin(phone).first;
    const int coins = HoldingsOn(*tablet)[1];
    {
        const RunScope scope = tablet->Scope();
        PlayerProfile& profile = PlayerProfile::Instance();
        for (const char* property : {"WoFPendingReward", "WoFPendingConfig"})
            profile.SetProperty(property, ReplaceAll(profile.GetPropertyAsString(property).value(),
                                                     shown, "Wheel_OfTheTablet"));
        tablet->Do(
            [](auto done, auto failed) { PlayerProfile::Instance().UpdateProfile(done, failed); });
    }
    Claim(phone);
    EXPECT_EQ(HoldingsOn(phone)[1], coins + 250);
    EXPECT_EQ(Look(phone).first, "Wheel_OfTheTablet");
}

// The news that he has claimed a prize may reach the backend long after he has won the next one.
TEST_F(TwoWheels, KeepTheNextPrizeWhenThePhoneDiesOverTheLastOne) {
    for (const int request : {3, 4, 5}) { // one of them reports the claim
        SCOPED_TRACE(request);
        phone.Give({{Globals::SPIN_TOKEN, 2}});
        HoldingsOn(phone); // reads how many tokens are left
        Spin(phone);
        phone.BreakNetwork(request, LocalBackend::FaultKind::REQUEST_LOST);
        Claim(phone);
        tablet->KillAndStart();
        Prepare(*tablet);
        Claim(*tablet);
        const Shown next = Spin(*tablet);
        EXPECT_NE(next.first, "");
        phone.MendNetwork();
        phone.KillAndStart();
        Prepare(phone);
        EXPECT_EQ(Look(phone).first, next.first);
        HoldingsOn(*tablet);
        EXPECT_EQ(Look(*tablet).first, next.first);
        Claim(*tablet);
    }
}

// He has claimed the parts on the tablet, where other ones were drawn.
TEST_F(TwoWheels, ShowNoPartsThatNeverCome) {
    const auto parts = [](TeamGame& game) {
        const RunScope scope = game.Scope();
        Claim(game);
        return KWYScreenManager::Instance()->BikePartsReceivedInfoPopup()->IsActive();
    };
    Spin(phone);
    Claim(phone); // the prize of the free spin
    for (TeamGame* game : {&phone, &*tablet}) {
        const RunScope scope = game->Scope();
        for (WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
            wheel.RewardsList = {WoFRewardKwy(1, "BIKE_PARTS", 20, 100, true)};
    }
    const Shown won = Spin(phone);
    HoldingsOn(*tablet); // reads the new state
    EXPECT_EQ(Look(*tablet), won);
    EXPECT_TRUE(parts(*tablet));
    EXPECT_FALSE(parts(phone));
}

} // namespace
} // namespace Kwy

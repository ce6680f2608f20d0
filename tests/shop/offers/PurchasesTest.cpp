#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/PickJersey.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/market/MarketHouses.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "team/BikeManager.h"
#include "team/TeamFreshness.h"
#include "team/TeamGame.h"
#include "team/TrainingManager.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <map>

// Whatever happens to a purchase, its price is taken once and the goods come once.
namespace Kwy {
namespace {

std::map<std::string, int> Owned() {
    std::map<std::string, int> owned;
    for (const auto& [label, amount] : *PlayerInventory::Instance().GetInventory())
        if (amount > 0)
            owned[label] = int(amount);
    for (const int id : PlayerInventory::Instance().BoughtCyclistsIds())
        owned[fmt::format("level of rider {}", id)] =
            TrainingManager::Instance().GetCurrentBenefitsForCyclist(id)->CardLevel;
    owned["bikes"] = int(BikeManager::Instance().BikesDataList().size());
    owned["stamina"] = PlayerState().TourTickets();
    return owned;
}

struct Purchase {
    const char* name;
    int offer; // 0: boosters
    Value content = Value::Object();
};

void PrintTo(const Purchase& purchase, std::ostream* out) {
    *out << purchase.name;
}

const Purchase PURCHASES[] = {
    {"Boosters", 0},
    {"Rider", 302, Value::Object({{"CD", "95"}, {"CTD", "10"}})},
    {"Bike", 321, Value::Object({{"BD", "104"}})},
    {"Bottles", 331, Value::Object({{"Bo0", Value::Object({{"T", 4}, {"Q", 3}})}})},
    {"Present", 351, Value::Object({{"Bo0", Value::Object({{"T", 1}, {"Q", 2}})}})},
};

struct ShoppingGame : TeamGame {
    ShoppingGame() {
        Give({{"C_HARD", 200}});
        Settle();
    }
    void Settle() { // waits for what follows a purchase by itself
        for (int frames = 0; frames < 80; ++frames)
            Frame(0.25);
    }
    void Show(const Purchase& purchase) {
        if (purchase.offer == 0)
            return;
        Value saved = purchase.content;
        saved.Set("Id", std::to_string(purchase.offer));
        saved.Set("EndDate", DateText(ServerTime::Now() + TimeSpan::FromHours(12)));
        offer = std::make_shared<PromotionData>();
        offer->LoadFromJsonObject(saved);
        PlayerState().CurrentPlayerPromotions = {offer};
    }
    void Buy(const Purchase& purchase) {
        if (purchase.offer == 0)
            BoostersManager::Instance().GiveBoosters(BoosterType::BOOSTER_TYPE_1_CANNONBALL, 5, 32,
                                                     {}, {});
        else
            offer->PurchaseConfirmed({}, true, false, false);
    }
    PromotionPtr offer;
};

class Purchases : public testing::TestWithParam<Purchase> {};

TEST_P(Purchases, ComeOnceForAnImpatientTap) {
    std::map<std::string, int> owned[2];
    for (const bool isImpatient : {false, true}) {
        ShoppingGame game;
        game.Show(GetParam());
        const auto before = Owned();
        game.Buy(GetParam());
        game.Frame();
        if (isImpatient)
            game.Buy(GetParam());
        game.Settle();
        owned[isImpatient] = Owned();
        EXPECT_NE(owned[isImpatient], before);
        if (const Value* level = GetParam().content.Find("CTD"))
            EXPECT_EQ(owned[isImpatient]["level of rider 95"], level->ToInt());
        const auto& running = PlayerState().CurrentPlayerPromotions;
        EXPECT_EQ(std::count(running.begin(), running.end(), game.offer), 0);
    }
    EXPECT_EQ(owned[0], owned[1]);
}

TEST(PurchasesInReports, NameTheGoods) {
    ShoppingGame game;
    game.Phone().analytics->Start();
    game.Phone().analytics->SetSubmission(true); // as if the player had agreed to it
    Value content = PURCHASES[3].content;
    content.Set("B0", Value::Object({{"N", "I_FRAME_OF_OLD"}, {"Q", 5}})); // no longer in the game
    content.Set("B1", Value::Object({{"N", "I_FRAME_1_2"}, {"Q", 2}}));
    game.Expect("Item is null! nameOfItem: I_FRAME_OF_OLD");
    game.Show({"", PURCHASES[3].offer, content});
    game.Buy(PURCHASES[3]);
    game.Settle();
    const auto& calls = game.PhoneCalls();
    for (const char* report : {"Analytics.Resource source IFRAME12 2 Reward Promotion",
                               "Analytics.Design BikeParts:PremiumSource:FRAME_02:Promotion 2"})
        EXPECT_EQ(std::count(calls.begin(), calls.end(), report), 1) << report;
}

// Purchases that can be tapped again while they have no answer.
struct Tapped {
    const char* name;
    void (*open)(ShoppingGame& game);
    void (*tap)(ShoppingGame& game);
};

void OpenJerseys(ShoppingGame& game) {
    game.Tap("teamButton");
    game.Step(1);
    game.Tap("jerseyButton");
    game.Step(2);
}

void BuyJersey(ShoppingGame& game) {
    PickJersey();
    game.Step(1);
    ModalManager::Find<BuyJerseyModal>()->onConfirm();
}

void OpenMarket(ShoppingGame& game) {
    game.TheApp().Runner().Start(BuildMarketHouses());
    game.Settle();
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::RiderMarket);
    game.Step(1);
}

constexpr Tapped TAPS[] = {
    {"jersey", OpenJerseys, BuyJersey},
    {"new offers", OpenMarket, [](ShoppingGame& game) { game.Tap("resetNowButtonParent"); }},
    {"boosters", [](ShoppingGame&) {}, [](ShoppingGame& game) { game.Buy(PURCHASES[0]); }},
    {"stamina", [](ShoppingGame&) {}, [](ShoppingGame&) { PlayerState().RefillTourTickets(); }},
};

// The backend takes the price, but for minutes no answer reaches the phone.
TEST(PurchasesWithoutAnAnswer, ArePaidOnceHoweverOftenTheyAreTapped) {
    for (const Tapped& purchase : TAPS) {
        SCOPED_TRACE(purchase.name);
        std::map<std::string, int> owned[2];
        for (const bool isInTunnel : {false, true}) {
            ShoppingGame game;
            purchase.open(game);
            const auto before = Owned();
            if (isInTunnel)
                game.BreakNetwork(0, LocalBackend::FaultKind::ANSWER_LOST);
            for (int taps = 0; taps < 1 + isInTunnel; ++taps) {
                ModalManager::Find<AbstractModalController>("NoInternetModal")->Close();
                purchase.tap(game);
                for (int frames = 0; isInTunnel && frames < 500; ++frames)
                    game.Frame(0.25);
            }
            game.MendNetwork(); // the rest comes by itself
            game.Settle();
            owned[isInTunnel] = Owned();
            EXPECT_NE(owned[isInTunnel], before);
        }
        EXPECT_EQ(owned[0], owned[1]);
    }
}

// He has hired the rider on his phone, and his open tablet still offers him.
TEST(PurchasesOnTwoPhones, SellNoRiderWhomTheOtherPhoneHasHired) {
    constexpr int RIDER = 95;
    ShoppingGame phone;
    TeamGame tablet(phone);
    EXPECT_TRUE(phone.Do([](auto done, auto failed) {
        OrbituneManager::Instance().GiveCyclist(RIDER, 1, -1, done, failed);
    }));
    const RunScope scope = tablet.Scope();
    *TeamFreshness::IS_BACKEND_SHARED = true;
    tablet.TakeInHand();
    const auto offer = std::make_shared<PromotionData>();
    offer->LoadFromJsonObject(
        Value::Object({{"Id", "302"},
                       {"CD", std::to_string(RIDER)},
                       {"CTD", "10"},
                       {"EndDate", DateText(ServerTime::Now() + TimeSpan::FromHours(12))}}));
    PlayerState().CurrentPlayerPromotions = {offer};
    KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(offer, true, false);
    tablet.Step(1);
    ASSERT_EQ(offer->CyclistIdDataToGive, RIDER);
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    tablet.Tap("confirmButton");
    tablet.Step(3);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash);
    EXPECT_NE(offer->CyclistIdDataToGive, RIDER);
}

INSTANTIATE_TEST_SUITE_P(Of, Purchases, testing::ValuesIn(PURCHASES),
                         [](const auto& purchase) { return std::string(purchase.param.name); });

} // namespace
} // namespace Kwy

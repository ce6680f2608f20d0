#include "GiveItems.h"
#include "base/Clock.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "shop/ShopGame.h"
#include "shop/market/MarketHouses.h"
#include "shop/market/MarketScreen.h"
#include "team/BikeManager.h"

#include <algorithm>

namespace Kwy {

namespace {

struct MarketGame : ShopGame {
    void Open(const char* market) {
        bool built = false;
        const auto build = [&built]() -> Task {
            co_await BuildMarketHouses();
            built = true;
        };
        TheApp().Runner().Start(build());
        WaitUntil([&built] { return built; });
        KWYScreenManager::Instance()->GoTo(market);
        Step(1);
    }
    std::vector<int> Offers(MarketType market) {
        return PlayerProfile::Instance().GetMarketProposedIds(market);
    }
};

} // namespace

TEST(MarketStory, NewOffersAreNew) {
    MarketGame game;
    game.Give({{"C_HARD", 500}});
    game.Open(KWYScreenManager::RiderMarket);
    for (int look = 0; look < 30; ++look) {
        const std::vector<int> before = game.Offers(MarketType::RIDER);
        game.Tap("resetNowButtonParent");
        game.Step(1);
        for (const int id : game.Offers(MarketType::RIDER))
            EXPECT_EQ(std::count(before.begin(), before.end(), id), 0) << id;
    }
    const std::vector<int> before = game.Offers(MarketType::RIDER);
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    const int price = std::stoi(game.Find<Text>("resetCostLabel").text);
    game.Tap("resetNowButtonParent");
    game.WaitUntil([&] { return game.Offers(MarketType::RIDER) != before; });
    // The second tap comes before he has seen the new offers, so it must not pay again.
    game.Tap("resetNowButtonParent");
    game.Step(1);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash - price);
}

// If he has paid for new offers he gets them, no matter when the phone dies.
TEST(MarketStory, NewOffersComeForTheirPrice) {
    for (const int frames : {1, 3, 6, 20}) {
        MarketGame game;
        game.Give({{"C_HARD", 500}});
        game.Open(KWYScreenManager::RiderMarket);
        const std::vector<int> before = game.Offers(MarketType::RIDER);
        const int cash = PlayerInventory::Instance().HardCurrencyAmount();
        game.Tap("resetNowButtonParent");
        for (int i = 0; i < frames; ++i)
            game.Frame();
        game.KillAndStart();
        game.Step(4);
        KWYScreenManager::Instance()->GoTo(KWYScreenManager::RiderMarket);
        game.Step(1);
        const bool isPaid = PlayerInventory::Instance().HardCurrencyAmount() < cash;
        EXPECT_EQ(game.Offers(MarketType::RIDER) != before, isPaid) << frames;
    }
}

TEST(MarketStory, ARiderIsSignedOnce) {
    MarketGame game;
    game.Give({{"C_SOFT", 500000}});
    game.Open(KWYScreenManager::RiderMarket);
    const std::vector<int> offers = game.Offers(MarketType::RIDER);
    ASSERT_FALSE(offers.empty());
    ASSERT_GT(offers.front(), 0);
    EXPECT_FALSE(PlayerInventory::Instance().GetOwnedCyclist(offers.front()));
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    game.Tap("buyButton");
    game.Step(2);
    EXPECT_TRUE(PlayerInventory::Instance().GetOwnedCyclist(offers.front()));
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(),
              coins - FindCyclistStaticData(offers.front())->EstimatedValueInSoftCurrency);
    EXPECT_EQ(game.Offers(MarketType::RIDER).front(), MarketCard::ALREADY_BOUGHT_VALUE);

    // Tomorrow the same places have other riders.
    game.Sleep(24 * 3600);
    game.Step(3);
    EXPECT_GT(game.Offers(MarketType::RIDER).front(), 0);
}

TEST(MarketStory, ABikeCostsWhatItIsWorth) {
    MarketGame game;
    game.Give({{"C_SOFT", 500000}});
    game.Open(KWYScreenManager::BikeMarket);
    const BikePtr bike = FindBikeStaticData(game.Offers(MarketType::BIKE).front());
    ASSERT_TRUE(bike);
    const int coins = PlayerInventory::Instance().SoftCurrencyAmount();
    game.Tap("buyButton");
    game.Step(2);
    EXPECT_EQ(PlayerInventory::Instance().SoftCurrencyAmount(), coins - bike->Cost_SoftCurrency);
    EXPECT_EQ(game.Offers(MarketType::BIKE).front(), MarketCard::ALREADY_BOUGHT_VALUE);
}

// Another phone has spent his coins. This one has no network at the tap, so it hears of that only
// when it tries again by itself.
TEST(MarketStory, AnOfferIsForSaleAgainIfItsPaymentIsRefusedLate) {
    for (const char* market : {KWYScreenManager::RiderMarket, KWYScreenManager::BikeMarket}) {
        SCOPED_TRACE(market);
        MarketGame game;
        game.Open(market);
        const ItemsCollection purse{
            {"C_SOFT", std::uint32_t(PlayerInventory::Instance().SoftCurrencyAmount())}};
        game.Do([&](const Callback<>& done, const ErrorCallback&) { GiveItems({}, done, purse); });
        PlayerInventory::Instance().AddItems_ImmediateOnlyLocal({{"C_SOFT", 500000}});
        game.BreakNetwork(0, LocalBackend::FaultKind::REQUEST_LOST);
        game.Tap("buyButton");
        game.Step(1);
        game.WaitUntil([] { return !Helpers::IsShowingWaitingPopup(); });
        EXPECT_TRUE(game.Find("alreadyBoughtParent").IsActive());
        game.MendNetwork();
        game.WaitUntil([] { return PlayerState().Owed.entries.empty(); });
        game.Step(1);
        EXPECT_TRUE(game.Find("defaultStateParent").IsActive());
    }
}

// Its midnight is the backend's, whatever the player's time zone.
TEST(MarketStory, CountsDownToTheNextOffers) {
    MarketGame game;
    constexpr double HOUR = 3600;
    game.Open(KWYScreenManager::RiderMarket);
    const double day = (ServerTime::Now() - ServerTime::Now().Date()).TotalSeconds();
    game.Wait(199 * DAY + 18 * HOUR - day); // six in the evening of the year's last day
    DeviceClock::SetZoneOffset(TimeSpan::FromHours(-5));
    game.Step(2);
    const std::vector<int> today = game.Offers(MarketType::RIDER);
    EXPECT_TRUE(game.Find<Text>("timerLabel").text.starts_with("5:59:"))
        << game.Find<Text>("timerLabel").text;
    game.Wait(6 * HOUR);
    game.Step(2);
    EXPECT_NE(game.Offers(MarketType::RIDER), today);
}

} // namespace Kwy

#include "backend/TestClient.h"
#include "base/Find.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/ServiceLocator.h"
#include "shop/ShopGame.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/PlayerBehaviourDataService.h"
#include "shop/packs/ShopPackRewardCardView.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "shop/ui/ShopScreen.h"
#include "team/BikeManager.h"
#include "ui/ModalManager.h"

#include <algorithm>

namespace Kwy {

namespace {

struct Owned {
    std::size_t riders, bikes;
    int coins;
};

Owned Now() {
    return {PlayerInventory::Instance().BoughtCyclistsIds().size(),
            BikeManager::Instance().BikesDataList().size(),
            PlayerInventory::Instance().SoftCurrencyAmount()};
}

} // namespace

TEST(PackStory, ARiderComesOutOfAPackCardByCard) {
    ShopGame game;
    const Owned before = Now();
    bool isGiven = false;
    PacksController::GiveCyclistPack(
        "ID_SHOP_PACK_RIDERS_GOLD", true, "",
        game.TheApp().Runner().Bind([&](bool given) { isGiven = given; }),
        {.rewardSourceAnalyticEvent = "WoF"});
    game.WaitUntil([&] { return game.HasOpenPack(); });
    EXPECT_TRUE(isGiven);
    game.Step(0.5);
    EXPECT_FALSE(game.Find("confirmButton").IsActive());
    game.ClaimPacks();
    EXPECT_EQ(Now().riders, before.riders + 1);
    EXPECT_TRUE(PlayerState().Owed.entries.empty());

    // Ten bikes come in pages of three, and nothing is shown twice.
    const auto bikes = ItemDatabase::Instance().FindShopPack("ID_SHOP_PACK_BIKES_SILVER");
    game.Give({{"C_SOFT", 50000}});
    const int coins = Now().coins;
    ShopScreen::Open(ShopScreen::BIKE_PACKS);
    game.Step(1);
    game.Tap("secondButton");
    game.Step(1);
    game.Tap("confirmButton");
    game.ClaimPacks();
    EXPECT_EQ(Now().bikes, before.bikes + 10);
    EXPECT_EQ(Now().coins, coins - 10 * bikes->GetSoftCurrencyPrice());
}

// The popup of the pack has promised coins and parts.
TEST(PackStory, TenAtOnceShowTheirCoinsAndParts) {
    ShopGame game;
    PacksController::GiveCyclistPack("ID_SHOP_PACK_STARTER", true, "", {}, {.buy10 = true});
    game.WaitUntil([&] { return game.HasOpenPack(); });
    const auto cardsWith = [&game](const char* content) {
        const auto cards = game.TheApp().FindAll<ShopPackRewardCardView>();
        return std::ranges::count_if(cards, [content](const ShopPackRewardCardView* card) {
            return card->object->ById(content)->IsActive();
        });
    };
    std::ptrdiff_t riders = 0;
    for (int page = 0; page < 4; ++page) {
        game.Step(3);
        game.TurnCards();
        game.Step(1);
        riders += cardsWith("CyclistCardParent");
        const int isLast = page == 3;
        EXPECT_EQ(cardsWith("SoftCurrencyParent"), isLast) << page;
        EXPECT_EQ(cardsWith("BikePartsParent"), isLast) << page;
        game.Tap("confirmButton");
        game.Step(0.5);
    }
    EXPECT_EQ(riders, 10);
    EXPECT_FALSE(game.HasOpenPack());
}

// If only some packs contain coins, the card does not promise them for each.
TEST(PackStory, PromisesOnlyWhatIsInIt) {
    ShopGame game;
    const auto pack = ItemDatabase::Instance().FindShopPack("ID_SMALL_SHOP_PACK");
    ASSERT_LT(pack->SoftCurrencyRewards.front().percent, 100);
    ModalManager::Find<BuyShopPackModalController>()->setData(pack, true, false);
    EXPECT_EQ(game.Find("CoinsRange").Get<Text>()->text, "0 - 100");
}

// The shop shows what he needs for the next kind, beside the packs that he can buy. Once it is
// there, it is marked until he has seen it.
TEST(PackStory, TheNextKindSaysWhatItWaitsForAndIsMarked) {
    ShopGame game;
    ShopScreen::Open(ShopScreen::RIDER_PACKS);
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("ownedLabel").text, "0 / 4");
    const auto& riders = GameDataManager::Instance().CyclistsStaticDataList;
    const int silver = FindBy(riders, &CyclistStaticData::LeagueLevel, LeagueCategory::SILVER)
                           ->CyclistId; // bought from an offer above the page
    game.Give({{ItemDatabase::Instance().GetCyclistItemByID(silver)->Label(), 1}});
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("ownedLabel").text, "1 / 4");
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(1);
    PacksController::GiveCyclistPack("ID_SHOP_PACK_RIDERS_SILVER", true, "", {}, {.buy10 = true});
    game.ClaimPacks();
    game.Step(3);
    const auto info = ServiceLocator::Instance().Info;
    EXPECT_TRUE(info->AnyCyclistPackUnseen());
    ShopScreen::Open(ShopScreen::RIDER_PACKS);
    game.Step(1);
    EXPECT_TRUE(game.Find<Text>("ownedLabel").text.ends_with(" / 5")); // gold riders
    EXPECT_FALSE(info->AnyCyclistPackUnseen());
}

// Reports name where bike parts come from, and which mode of races has paid a pack.
TEST(PackStory, ItsPartsAreReportedByTheirSource) {
    const struct {
        PackGift gift;
        const char* report;
    } cases[] = {
        {{}, "PremiumSource:*:PackShop"},
        {{.packFromIAP = true}, "PremiumSource:*:IAP"},
        {{.rewardSourceAnalyticEvent = "WoF"}, "Source:*:WoF"},
        {{.rewardSourceAnalyticEvent = "WoF", .isPremiumWheelSpin = true}, "PremiumSource:*:WoF"}};
    ShopGame game;
    game.Phone().analytics->Start();
    game.Phone().analytics->SetSubmission(true); // as if the player had agreed to it
    const auto isReported = [&game](std::string report) {
        const std::size_t star = report.find('*');
        const std::string begin = "Analytics.Design " + report.substr(0, star),
                          end = star == report.npos ? "" : report.substr(star + 1) + " ";
        return std::ranges::any_of(game.PhoneCalls(), [&](const std::string& call) {
            return call.starts_with(begin) && call.find(end) != call.npos;
        });
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.report);
        game.PhoneCalls().clear();
        PacksController::GiveCyclistPack("ID_SHOP_PACK_RIDERS_GOLD", true, "", {}, c.gift);
        game.ClaimPacks();
        EXPECT_TRUE(isReported(std::string("BikeParts:") + c.report));
    }
    game.Give({{"I_ShopPack_Reward_Bronze", 1}});
    PacksController::OpenWaitingPacks("PackEvent");
    game.ClaimPacks();
    EXPECT_TRUE(isReported("PackEvent:Rewards:ID_PACK_REWARD_BRONZE"));
}

// The button of this present is not shown yet.
TEST(PackStory, APackMayBeAPresent) {
    ShopGame game;
    game.Step(1);
    const Owned before = Now();
    game.TheApp().ById("packButton")->Get<Button>()->clicked.Raise();
    game.ClaimPacks();
    EXPECT_EQ(Now().riders, before.riders + 1);
    EXPECT_TRUE(PlayerProfile::Instance().GetPropertyAsBool("IsDelayedPackTaken"));
    EXPECT_FALSE(game.TheApp().ById("delayedPack")->IsActive());
}

TEST(PackStory, AnUnknownPackIsNone) {
    ShopGame game;
    game.Expect("shopPackItem is null for pack with name: ID_NO_PACK");
    int refused = 0;
    PacksController::GiveCyclistPack(
        "ID_NO_PACK", true, "",
        game.TheApp().Runner().Bind([&](bool given) { refused += !given; }));
    EXPECT_EQ(refused, 1);
    game.Step(1);
    EXPECT_FALSE(game.HasOpenPack());
}

// Packs that were won are in the inventory. They open by themselves, three at a time, the others
// when something next asks for them.
TEST(PackStory, PacksThatWaitOpenInTheHub) {
    ShopGame game;
    game.Give({{"I_ShopPack_Reward_Bronze", 4}});
    const Owned before = Now();
    game.KillAndStart();
    PacksController::OpenWaitingPacks("Waiting"); // as the hub does
    for (; game.HasOpenPack() || Now().riders == before.riders; game.Step(3))
        game.ClaimPacks();
    const int left = PlayerInventory::Instance().GetAmountOfItems("I_ShopPack_Reward_Bronze");
    EXPECT_LE(left, 1);
    EXPECT_EQ(Now().riders + std::size_t(left), before.riders + 4);
}

// After minutes without an answer the shop closes its popup, and he taps the same pack again.
TEST(PackStory, APackWithoutAnAnswerIsNotBoughtTwice) {
    ShopGame game;
    game.Give({{"C_SOFT", 5000}});
    const Owned before = Now();
    const auto pack = ItemDatabase::Instance().FindShopPack("ID_SHOP_PACK_BIKES_SILVER");
    const auto price = std::uint32_t(pack->GetSoftCurrencyPrice());
    game.BreakNetwork(0, LocalBackend::FaultKind::ANSWER_LOST);
    for (int tap = 0; tap < 2; ++tap) {
        PacksController::GiveCyclistPack(pack->NameLocId, true, "", {},
                                         {.price = {{"C_SOFT", price}}});
        for (int frames = 0; frames < 500; ++frames)
            game.Frame(0.25);
    }
    game.MendNetwork();
    game.ClaimPacks();
    EXPECT_EQ(Now().bikes, before.bikes + 1);
    EXPECT_GE(Now().coins, before.coins - int(price));
    // Now he buys another one.
    PacksController::GiveCyclistPack(pack->NameLocId, true, "", {}, {.price = {{"C_SOFT", price}}});
    game.ClaimPacks();
    EXPECT_EQ(Now().bikes, before.bikes + 2);
}

// Another phone has spent his coins meanwhile. If the pack counted as bought, it could be locked.
TEST(PackStory, ARefusedPackDoesNotCountAsBought) {
    ShopGame game;
    const std::string pack = "ID_SHOP_PACK_BIKES_SILVER";
    const int price = ItemDatabase::Instance().FindShopPack(pack)->GetSoftCurrencyPrice();
    const ItemsCollection coins = {{"C_SOFT", std::uint32_t(10 * price)}};
    const auto behaviour = ServiceLocator::Instance().PlayerBehaviour;
    const auto buy = [&game] {
        ShopScreen::Open(ShopScreen::BIKE_PACKS);
        game.Step(1);
        game.Tap("secondButton");
        game.Step(1);
        game.Tap("confirmButton");
    };
    const auto beRefused = [&] {
        PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(coins);
        buy();
        game.WaitUntil(
            [] { return KWYScreenManager::Instance()->NotEnoughCashModal()->IsActive(); });
    };
    beRefused();
    EXPECT_FALSE(behaviour->WasPackPurchasedEver(pack));
    game.Back();
    game.Give(coins);
    buy();
    game.ClaimPacks();
    const DateTime bought = behaviour->GetLastDatePackPurchased(pack);
    EXPECT_TRUE(behaviour->WasPackPurchasedEver(pack));
    beRefused();
    EXPECT_EQ(behaviour->GetLastDatePackPurchased(pack), bought);
    game.Back();
    // The refusal comes only once the network is back.
    PlayerInventory::Instance().AddItems_ImmediateOnlyLocal(coins);
    game.BreakNetwork(0, LocalBackend::FaultKind::REQUEST_LOST);
    game.Step(1);
    buy();
    game.Step(1);
    EXPECT_GT(behaviour->GetLastDatePackPurchased(pack), bought);
    game.Step(200);
    game.MendNetwork();
    game.WaitUntil([] { return PlayerState().Owed.entries.empty(); });
    EXPECT_EQ(behaviour->GetLastDatePackPurchased(pack), bought);
}

// If the phone dies between the tap and the cards, he sees them at the next start: one price, one
// pack. It dies once this many requests have changed something.
struct KilledPack : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(After, KilledPack, testing::Range(0, 4));

TEST_P(KilledPack, ComesOnceForOnePrice) {
    ShopGame game;
    game.Give({{"C_SOFT", 5000}});
    const Owned before = Now();
    const auto pack = ItemDatabase::Instance().FindShopPack("ID_SHOP_PACK_BIKES_SILVER");
    const auto wire = game.Phone().http;
    int changes = 0;
    game.Phone().http = std::make_shared<DirectHttp>([&](const LocalBackend::Request& request) {
        if (changes >= GetParam())
            return LocalBackend::Response{}; // never answered
        changes += request.method != "GET";
        return game.Backend()->Handle(request);
    });
    PacksController::GiveCyclistPack(
        pack->NameLocId, true, "", {},
        {.isPurchase = true, .price = {{"C_SOFT", std::uint32_t(pack->GetSoftCurrencyPrice())}}});
    for (int frames = 0; frames < 200; ++frames)
        game.Frame();
    game.Phone().http = wire;
    game.KillAndStart();
    game.ClaimPacks();
    game.Step(2);
    EXPECT_EQ(Now().bikes, before.bikes + 1);
    EXPECT_EQ(Now().coins, before.coins - pack->GetSoftCurrencyPrice());
    EXPECT_TRUE(PlayerState().Owed.entries.empty());
    EXPECT_TRUE(ServiceLocator::Instance().PlayerBehaviour->WasPackPurchasedEver(pack->NameLocId));
}

} // namespace Kwy

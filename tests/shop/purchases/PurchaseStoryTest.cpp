#include "BeginsAnew.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Transactions.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "data/PromotionTables.h"
#include "engine/Object.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"
#include "engine/phone/PhoneSheet.h"
#include "localbackend/Backend.h"
#include "menu/HubFeatures.h"
#include "menu/KWYScreenManager.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/Wheel.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "runtime/ServerTime.h"
#include "shop/ShopGame.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/purchases/PurchaseHistory.h"
#include "shop/purchases/ShopManager.h"
#include "shop/ui/IAPGrantedClaimModal.h"
#include "shop/ui/ShopScreen.h"
#include "ui/ModalManager.h"

#include <algorithm>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

namespace {

enum Sheet { PAYS, IS_REFUSED, CANCELS, PAYS_AND_DIES };

struct PurchaseGame : ShopGame {
    Shop::IAPPackagePtr Coins() {
        return ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::SoftCurrency)->front();
    }
    int CoinsInIt() { return int(Coins()->Content->AddedValue->front().Quantity); }
    int Owned() { return PlayerInventory::Instance().SoftCurrencyAmount(); }

    void Order(Sheet answer, int* bought = nullptr, int* failed = nullptr,
               IAPShopViewEnum view = IAPShopViewEnum::SoftCurrency) {
        WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
        PhoneSheet::AnswerNext({answer});
        Component& runner = TheApp().Runner();
        const Shop::IAPPackagePtr package = ItemDatabase::Instance().GetIAPShopList(view)->front();
        Shop::ShopManager::Instance().BuyIAPPackage(package, runner.Bind([bought] {
            if (bought)
                ++*bought;
        }),
                                                    runner.Bind([failed] {
                                                        if (failed)
                                                            ++*failed;
                                                    }));
    }
    bool IsAskedToPay() { return TheApp().Find<PhoneSheet>(); }
    void AnswerStore(Sheet answer) {
        const Object& sheet = *TheApp().Find<PhoneSheet>()->object;
        sheet.FindAll<Button>()[std::size_t(answer)]->clicked.Raise();
    }
    void Reread() {
        Do([](const Callback<>& done, const ErrorCallback& failed) {
            PlayerInventory::Instance().LoadPlayerInventory(done, failed);
        });
    }
    void LookWhatWaits() { // does what the hub does at its opening
        WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
        Hub::FindOpening(KWYScreenManager::Turn::PAID_PURCHASES)();
    }
    void Claim() {
        WaitUntil([this] { return OffersWhatWaits(); });
        Step(1);
        Tap("claimButton");
        Step(4);
        Reread();
    }
    bool OffersWhatWaits() {
        const auto popups = TheApp().FindAll<IAPGrantedClaimModal>();
        return !popups.empty() && popups.front()->IsStillOpen();
    }
    bool HasPaidAndNotGot() {
        const StoreProduct* product =
            IAPManager::Instance().GetStoreProduct(Shop::StoreIdOf(Coins()));
        return product && product->hasReceipt;
    }
};

// A store that can't be reached until it wakes up.
struct SleepingStore : Store {
    explicit SleepingStore(std::shared_ptr<Store> real) : real(std::move(real)) {}
    void Start(std::vector<StoreProduct> all, Ref<StoreListener> to) override {
        products = std::move(all);
        listener = std::move(to);
    }
    void WakeUp() { real->Start(products, listener); }
    const std::vector<StoreProduct>& Products() override { return real->Products(); }
    void Buy(const std::string& productId) override { real->Buy(productId); }
    void Confirm(const std::string& productId) override { real->Confirm(productId); }
    void Restore(Callback<void(bool)> done) override { real->Restore(std::move(done)); }

    std::shared_ptr<Store> real;
    std::vector<StoreProduct> products;
    Ref<StoreListener> listener;
};

} // namespace

TEST(PurchaseStory, TheShopWaitsForItsStore) {
    StartedGame::Options options;
    options.scene = Globals::START_SCENE_NAME;
    StartedGame game(options);
    const auto store = std::make_shared<SleepingStore>(game.Phone().store);
    game.Phone().store = store;
    game.Phone().preferences->SetNumber("KWY_GDPR_MAIN_HANDLED_KEY_V9", 2); // already answered
    game.WaitForScene("MainMenu");
    const auto offer = std::make_shared<PromotionData>();
    offer->LoadFromJsonObject(Value::Object(
        {{"Id", "371"}, {"EndDate", DateText(ServerTime::Now() + TimeSpan::FromHours(12))}}));
    PlayerState().CurrentPlayerPromotions = {offer};
    ShopScreen::Open(ShopScreen::COINS);
    game.Step(1);
    EXPECT_TRUE(game.Find("coinsMessage").IsActive());
    ShopScreen::Open(ShopScreen::SPECIAL_ITEMS);
    game.Step(1);
    const Text& price = *game.Find("offersPage").ById("realMoneyPriceLabel")->Get<Text>();
    EXPECT_EQ(price.text, "");
    store->WakeUp();
    game.Step(2);
    EXPECT_TRUE(price.text.ends_with(" €")) << price.text;
    // After he has bought it, the page says that there are no other offers.
    PhoneSheet::AnswerNext({PAYS});
    offer->PurchaseConfirmed({}, false, false, false);
    game.Step(3);
    EXPECT_TRUE(game.Find("noItemsLabel").IsActive());
    ShopScreen::Open(ShopScreen::COINS);
    game.Step(1);
    EXPECT_FALSE(game.Find("coinsMessage").IsActive());
    EXPECT_EQ(game.Find<Text>("buttonLabel").text, "1.99 €");
}

// Offers and the camp sell, too.
TEST(PurchaseStory, TheShopPromisesNoAdsToNobodyWhoHasThat) {
    PurchaseGame game;
    const auto isPromised = [&game] {
        ShopScreen::Open(ShopScreen::COINS);
        game.Step(1);
        return game.Find("AdsModifierBackground").IsActive();
    };
    game.Step(2);                                        // until the rules for ads have arrived
    PlayerProfile::Instance().SetActiveDaysOfPlaying(1); // they begin on the second day
    EXPECT_TRUE(isPromised());
    game.Back();
    int bought = 0;
    game.Order(PAYS, &bought);
    game.WaitUntil([&bought] { return bought > 0; });
    EXPECT_FALSE(isPromised());
}

TEST(PurchaseStory, GoodsComeOnlyOncePaid) {
    PurchaseGame game;
    const int before = game.Owned();
    int bought = 0, failed = 0;
    for (const Sheet answer : {IS_REFUSED, CANCELS}) {
        game.Order(answer, &bought, &failed);
        game.Step(2);
    }
    EXPECT_EQ(failed, 2);
    game.Order(PAYS, &bought, &failed);
    game.Step(2);
    EXPECT_EQ(bought, 1);
    EXPECT_FALSE(Helpers::IsShowingWaitingPopup());
    EXPECT_FALSE(game.HasPaidAndNotGot());
    game.Reread();
    EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
    EXPECT_EQ(PlayerState().InAppPurchasesMade(), 1);
}

// He has paid while the backend can't be reached. The next tap lets him claim his goods; if he
// waits, the game offers them by itself.
TEST(PurchaseStory, WhatIsPaidForWaitsToBeClaimed) {
    for (const bool isPatient : {true, false}) {
        SCOPED_TRACE(isPatient);
        PurchaseGame game;
        const int before = game.Owned();
        int failed = 0;
        game.BreakNetwork(1, LocalBackend::FaultKind::BUSY); // the transaction is open by then
        game.Order(PAYS, nullptr, &failed);
        game.WaitUntil([&failed] { return failed == 1; });
        game.MendNetwork();
        ModalManager::Find<AbstractModalController>("ServerErrorModal")->Close();
        if (!isPatient)
            game.Order(PAYS);
        game.Claim();
        EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
    }
}

// Also the fifth time that the backend fails after he has paid.
TEST(PurchaseStory, WhatIsPaidForIsOfferedSoonEachTime) {
    PurchaseGame game;
    for (int purchase = 1; purchase <= 5; ++purchase) {
        SCOPED_TRACE(purchase);
        int failed = 0;
        game.BreakNetwork(1, LocalBackend::FaultKind::BUSY);
        game.Order(PAYS, nullptr, &failed);
        game.WaitUntil([&failed] { return failed == 1; });
        game.MendNetwork();
        ModalManager::Find<AbstractModalController>("ServerErrorModal")->Close();
        game.Step(15);
        ASSERT_TRUE(game.OffersWhatWaits());
        game.Claim();
    }
}

// He taps CLAIM in a tunnel, so no answer tells that it has failed.
TEST(PurchaseStory, WhatIsClaimedInATunnelIsOfferedAgain) {
    PurchaseGame game;
    game.Step(10); // until the hub has searched for purchases
    const int before = game.Owned();
    int failed = 0;
    game.BreakNetwork(1, LocalBackend::FaultKind::BUSY);
    game.Order(PAYS, nullptr, &failed);
    game.WaitUntil([&failed] { return failed == 1; });
    game.MendNetwork();
    ModalManager::Find<AbstractModalController>("ServerErrorModal")->Close();
    game.WaitUntil([&] { return game.OffersWhatWaits(); });
    game.Step(1);
    game.BreakNetwork(0, LocalBackend::FaultKind::REQUEST_LOST);
    game.Tap("claimButton");
    game.Step(100);
    game.MendNetwork();
    game.Claim();
    EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
}

TEST(PurchaseStory, OneClaimLeadsToTheNext) {
    PurchaseGame game;
    const int coins = game.Owned(), cash = PlayerInventory::Instance().HardCurrencyAmount();
    int failed = 0;
    for (const IAPShopViewEnum view :
         {IAPShopViewEnum::SoftCurrency, IAPShopViewEnum::HardCurrency}) {
        game.BreakNetwork(1, LocalBackend::FaultKind::BUSY);
        game.Order(PAYS, nullptr, &failed, view);
        game.WaitUntil([&, before = failed] { return failed > before; });
    }
    game.MendNetwork();
    ModalManager::Find<AbstractModalController>("ServerErrorModal")->Close();
    game.Claim();
    game.Claim();
    EXPECT_EQ(game.Owned(), coins + game.CoinsInIt());
    EXPECT_GT(PlayerInventory::Instance().HardCurrencyAmount(), cash);
}

// The claim reaches its time limit while he buys the same again, over a slow network.
TEST(PurchaseStory, WhatIsClaimedCanBeBoughtAgainAtOnce) {
    PurchaseGame game;
    const int before = game.Owned();
    game.Order(PAYS_AND_DIES);
    for (int frames = 0; frames < 300; ++frames)
        game.Frame();
    game.KillAndStart();
    game.LookWhatWaits();
    game.Claim();
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 99, "/iap/google/start", 40});
    int bought = 0;
    game.Order(PAYS, &bought);
    game.Step(32);
    game.Backend()->ClearFaults();
    game.WaitUntil([&] { return bought == 1; });
    game.Reread();
    EXPECT_EQ(game.Owned(), before + 2 * game.CoinsInIt());
}

// He has paid, but the inventory can't be read. He must not pay again for what he can't see: the
// next tap shows it, and if he waits it shows by itself.
TEST(PurchaseStory, SellsNothingTwiceBeforeItShows) {
    for (const bool isPatient : {true, false}) {
        SCOPED_TRACE(isPatient);
        PurchaseGame game;
        const int before = game.Owned();
        int bought = 0, failed = 0;
        game.Order(PAYS, &bought, &failed);
        game.WaitUntil([&] { return bought == 1; });
        game.BreakNetwork(0, LocalBackend::FaultKind::REQUEST_LOST);
        game.Reread();
        game.MendNetwork();
        EXPECT_EQ(game.Owned(), before);
        if (!isPatient) {
            game.Order(PAYS, &bought, &failed);
            game.Step(2);
        }
        game.WaitUntil([&] { return game.Owned() > before; });
        EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
        EXPECT_EQ(bought, 1);
        EXPECT_EQ(failed, isPatient ? 0 : 1);
        game.Order(PAYS, &bought, &failed); // now he wants another one
        game.Step(2);
        EXPECT_EQ(bought, 2);
    }
}

// His tablet has played on, and the game finds out while he types his password. So it restarts
// behind the store's sheet, or while the backend credits what he has paid.
TEST(PurchaseStory, ComesThoughTheGameBeginsAnewMeanwhile) {
    enum Paid { BEFORE, ON_THE_WAY, IN_THE_HUB };
    for (const Paid paid : {BEFORE, ON_THE_WAY, IN_THE_HUB}) {
        SCOPED_TRACE(paid);
        PurchaseGame game;
        const int before = game.Owned();
        game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
        ShopScreen::Open(ShopScreen::COINS);
        game.Step(1);
        KWYScreenManager::Instance()
            ->Screen<ShopScreen>(KWYScreenManager::ShopScreen)
            ->BuyForMoney(game.Coins(), {});
        game.WaitUntil([&game] { return game.IsAskedToPay(); });
        if (paid == BEFORE) {
            game.Backend()->AddFault(
                {LocalBackend::FaultKind::DELAY, 1, "/iap/google/purchase", 4});
            game.AnswerStore(PAYS);
            game.Step(1);
        }
        BeginAnew(game);
        if (paid == IN_THE_HUB)
            game.WaitForScene("MainMenu");
        if (paid != BEFORE)
            game.AnswerStore(PAYS);
        game.WaitForScene("MainMenu");
        game.Step(6);
        EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
        EXPECT_EQ(PlayerState().InAppPurchasesMade(), 1);
    }
}

// He pays during the restart, and his phone dies before it has read what he was paying for.
TEST(PurchaseStory, AnOfferComesThoughTheGameBeginsAnewAndDies) {
    PurchaseGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(Globals::STARTER_PROMOTION_ID);
    const int rider = offer->CyclistIdDataToGive;
    offer->PurchaseConfirmed({}, true, false, false);
    game.WaitUntil([&game] { return game.IsAskedToPay(); });
    BeginAnew(game);
    game.AnswerStore(PAYS);
    game.Step(2);
    game.KillAndStart();
    game.LookWhatWaits();
    game.Step(2);
    if (game.OffersWhatWaits())
        game.Claim();
    game.Step(6);
    EXPECT_NE(PlayerInventory::Instance().GetOwnedCyclist(rider), nullptr);
}

// The backend has credited the purchase, but its answer never arrives. When the phone tries again,
// the receipt is used already.
TEST(PurchaseStory, WhatWasCreditedWithoutAnAnswerShowsAndCounts) {
    PurchaseGame game;
    const int before = game.Owned();
    int failed = 0;
    game.BreakNetwork(1, LocalBackend::FaultKind::ANSWER_LOST); // the transaction is open by then
    game.Order(PAYS, nullptr, &failed);
    game.WaitUntil([&failed] { return failed == 1; }, 200);
    game.MendNetwork();
    game.LookWhatWaits();
    game.WaitUntil([&] { return !game.HasPaidAndNotGot(); });
    game.Step(2);
    EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
    EXPECT_EQ(PlayerState().InAppPurchasesMade(), 1);
}

// While the answer for an offer is late, he buys coins, too.
TEST(PurchaseStory, CoinsBringNoSecondOffer) {
    PurchaseGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(Globals::STARTER_PROMOTION_ID);
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/iap/google/purchase", 10});
    PhoneSheet::AnswerNext({PAYS});
    offer->PurchaseConfirmed({}, true, false, false);
    game.Step(2);
    game.Order(PAYS);
    game.WaitUntil([&] { return PlayerInventory::Instance().HardCurrencyAmount() > cash; });
    game.LookWhatWaits();
    game.Step(6);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash + 150);
}

// The offer was paid, cut off and claimed later. By the next start so much else has come that his
// record no longer knows the order.
TEST(PurchaseStory, AClaimedOfferComesOnce) {
    const auto sellStamina = [] {
        auto& offers = GameDataManager::Instance().PromotionsStaticDataList;
        std::ranges::find(offers, Globals::STARTER_PROMOTION_ID, &PromotionStaticData::Id)
            ->StaminaToGive = 4;
    };
    const auto stamina = [] { return PlayerState().TourTickets(); };
    PurchaseGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    sellStamina();
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(Globals::STARTER_PROMOTION_ID);
    const int before = stamina();
    game.BreakNetwork(2, LocalBackend::FaultKind::BUSY);
    PhoneSheet::AnswerNext({PAYS});
    offer->PurchaseConfirmed({}, true, false, false);
    game.WaitUntil([] { return IAPManager::Instance().DoesAnythingWait(); }, 200);
    game.MendNetwork();
    ModalManager::Find<AbstractModalController>("ServerErrorModal")->Close();
    game.LookWhatWaits();
    game.Claim();
    EXPECT_EQ(stamina(), before + 4);
    for (int cup = 0; cup < 60; ++cup)
        Player::Owe({"Cup" + std::to_string(cup), {{"C_SOFT", 1}}});
    game.Step(10);
    game.KillAndStart();
    sellStamina();
    game.LookWhatWaits();
    game.Step(6);
    EXPECT_EQ(stamina(), before + 4);
}

// The popup where he claims it waits for others to close.
TEST(PurchaseStory, AnOfferMakesRoomForWhatIsPaidFor) {
    PurchaseGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(Globals::STARTER_PROMOTION_ID);
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    const auto tap = [&] {
        KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(offer, false, true);
        game.Step(1);
        game.Tap("confirmButton");
    };
    PhoneSheet::AnswerNext({PAYS});
    game.Backend()->AddFault({LocalBackend::FaultKind::BUSY, 99, "/iap/google/purchase"});
    game.Expect("Server is busy");
    tap();
    game.WaitUntil([] { return IAPManager::Instance().DoesAnythingWait(); });
    game.Backend()->ClearFaults();
    ModalManager::Find<AbstractModalController>("ServerErrorModal")->Close();
    game.Step(1);
    tap();
    game.Claim();
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash + 150);
}

TEST(PurchaseStory, ShowsWhatTheBestOffersBring) {
    PurchaseGame game;
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    ShopScreen::Open(ShopScreen::FEATURED);
    game.Step(1);
    PhoneSheet::AnswerNext({PAYS});
    game.TapAt({1456, 476}); // the buy button of the package in view
    game.Step(3);
    EXPECT_GT(PlayerInventory::Instance().HardCurrencyAmount(), cash);
}

// The wheel turns for a paid spin, and does not ask for money again.
TEST(PurchaseStory, ASpinIsPaidOnce) {
    PurchaseGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    for (WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
        wheel.RewardsList = {WoFRewardKwy(1, "C_SOFT", 250, 100, true)};
    Wheel::Spin({}); // uses up today's free spin
    game.WaitUntil([] { return Wheel::PendingPrize().has_value(); });
    Wheel::Claim(*Wheel::PendingPrize(), {});
    game.WaitUntil([] { return !Wheel::PendingPrize(); });
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::WheelOfFortuneScreen);
    game.Step(2);
    PhoneSheet::AnswerNext({PAYS});
    game.Tap("SpinButton");
    game.Step(3);
    EXPECT_TRUE(Wheel::PendingPrize());
}

// The game dies right after the payment, or can't reach the backend from a certain request on. The
// next start finds the purchase, and one tap gives the goods, once.
struct InterruptedPurchase : testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(From, InterruptedPurchase, testing::Values(-1, 1, 2));

TEST_P(InterruptedPurchase, IsClaimedAtTheNextStart) {
    PurchaseGame game;
    const int before = game.Owned();
    if (GetParam() < 0) {
        game.Order(PAYS_AND_DIES);
    } else {
        game.BreakNetwork(GetParam(), LocalBackend::FaultKind::ANSWER_LOST);
        game.Order(PAYS);
    }
    for (int frames = 0; frames < 300; ++frames)
        game.Frame();
    game.MendNetwork();
    game.KillAndStart();
    game.Reread();
    game.LookWhatWaits();
    if (game.Owned() == before)
        game.Claim();
    EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
    game.Step(6);
    EXPECT_FALSE(game.HasPaidAndNotGot());
    EXPECT_FALSE(game.OffersWhatWaits());
}

// The hub offers the claim again if an answer takes too long, but not once the goods have come.
// Even if he claims twice, he gets them once.
TEST(PurchaseStory, AsksForNoClaimOfWhatHasCome) {
    PurchaseGame game;
    const int before = game.Owned();
    game.Order(PAYS_AND_DIES);
    for (int frames = 0; frames < 300; ++frames)
        game.Frame();
    game.KillAndStart();
    game.LookWhatWaits();
    game.WaitUntil([&] { return game.OffersWhatWaits(); });
    game.Step(1);
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 3, "/iap", 40});
    game.Tap("claimButton");
    game.Step(1);
    game.WaitUntil([&] { return game.OffersWhatWaits(); });
    EXPECT_EQ(game.Owned(), before);
    game.Step(1);
    game.Tap("claimButton");
    game.WaitUntil([&] { return game.Owned() > before; });
    game.Step(45);
    EXPECT_FALSE(game.OffersWhatWaits());
    EXPECT_EQ(game.Owned(), before + game.CoinsInIt());
    EXPECT_EQ(PlayerState().InAppPurchasesMade(), 1);
}

// He gets what a paid offer has shown, however late he comes back. Another phone of his may have
// closed the transaction, which it did not know.
struct PaidOffer : testing::TestWithParam<bool> {
    static Task CloseAllTransactions() {
        const auto request =
            Registry::IAPPurchaseHistoryRequestFactory().PrepareGetPlayersTransactionsRequest(
                PlayerSide::ProfileId());
        co_await request->Send();
        for (const auto& transaction : request->Result())
            OrbituneManager::Instance().InvalidateIAPTransaction(transaction.Id.value_or(""), {});
    }
};
INSTANTIATE_TEST_SUITE_P(WithAnotherPhone, PaidOffer, testing::Bool());

TEST_P(PaidOffer, IsGivenThoughItHasEnded) {
    PurchaseGame game;
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(Globals::STARTER_PROMOTION_ID);
    const int rider = offer->CyclistIdDataToGive;
    const int cash = PlayerInventory::Instance().HardCurrencyAmount();
    PhoneSheet::AnswerNext({PAYS_AND_DIES});
    offer->PurchaseConfirmed({}, true, false, false);
    game.Step(6);
    game.Wait(5 * 24 * 3600);
    if (GetParam()) {
        TeamGame tablet(game);
        const RunScope scope = tablet.Scope();
        tablet.TheApp().Runner().Start(CloseAllTransactions());
        tablet.Step(5);
    }
    game.KillAndStart();
    game.LookWhatWaits();
    if (GetParam())
        game.Step(6); // there is nothing to claim, so it arrives by itself
    else
        game.Claim();
    EXPECT_NE(PlayerInventory::Instance().GetOwnedCyclist(rider), nullptr);
    EXPECT_EQ(PlayerInventory::Instance().HardCurrencyAmount(), cash + 150);
    EXPECT_FALSE(game.OffersWhatWaits());
}

// Some offers have a package of their own for each kind of rider.
TEST(PurchaseStory, EachPackageOfAnOfferBringsIt) {
    PurchaseGame game;
    auto& offers = GameDataManager::Instance().PromotionsStaticDataList;
    const auto row =
        std::ranges::find(offers, Globals::STARTER_PROMOTION_ID, &PromotionStaticData::Id);
    const std::string package = std::exchange(row->PriceIAPDefault, "");
    row->PriceIAPsDefaultList.emplace(12, package);
    PromotionData shown;
    shown.StartPromotion(row->Id);
    PrePurchaseHistory::Current().SavePurchaseData(row->Id, shown.SaveToJsonObject());
    const PromotionPtr paid = PrePurchaseHistory::Current().OfferOf(package);
    ASSERT_TRUE(paid);
    EXPECT_EQ(paid->CyclistIdDataToGive, shown.CyclistIdDataToGive);
}

} // namespace Kwy

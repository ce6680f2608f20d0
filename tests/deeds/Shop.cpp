#include "deeds/Deeds.h"

#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/SpinTokens.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/PickJersey.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/boosters/BuyBoosterPopup.h"
#include "shop/market/MarketHouses.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/packs/ShopPackCardView.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "shop/ui/PurchasePageController.h"
#include "shop/ui/ShopScreen.h"

namespace Kwy {
namespace {

void PayInStore(DeedGame& game) {
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    game.SayYes();
}

void BuyAPurse(DeedGame& game, ShopScreen::Page page) {
    PayInStore(game);
    ShopScreen::Open(page);
    game.Step(1);
    game.TheApp().FindAll<PurchaseCardView>().front()->onConfirm();
}
void BuyABundle(DeedGame& game) {
    PayInStore(game);
    ShopScreen::Open(ShopScreen::FEATURED);
    game.Step(1);
    game.TheApp().Find<ShopScreen>()->BuyForMoney(
        ItemDatabase::Instance().GetIAPShopList(IAPShopViewEnum::Feature)->front());
}
void BuyAPackForMoney(DeedGame& game) {
    PayInStore(game);
    ShopScreen::Open(ShopScreen::RIDER_PACKS);
    game.Step(1);
    for (ShopPackCardView* card : game.TheApp().FindAll<ShopPackCardView>(true))
        if (PackHasIAPLabel(*card->ShopPackItem())) {
            card->confirmCallback(card->ShopPackItem(), false);
            break;
        }
    game.TapInTurn({"confirmButton"});
}
void BuySpinTokens(DeedGame& game) {
    PayInStore(game);
    Wheel::BuyTokenPack();
}

void BuyAPack(DeedGame& game, ShopScreen::Page page) {
    ShopScreen::Open(page);
    game.TapInTurn({"button", "confirmButton"});
}

void BuyBoosters(DeedGame& game) {
    ScreenManager::Instance()->BuyBoosterPopup()->Setup(
        *FindBoosterStaticData(BoosterType::BOOSTER_TYPE_1_CANNONBALL));
    game.TapInTurn({"packButton", "confirmButton"});
}

void BuyStamina(DeedGame& game) {
    NotEnoughStaminaModalController::Show();
    game.TapInTurn({"confirmButton"});
}

void WatchForStamina(DeedGame& game) {
    game.GiveVideos(); // also on another phone
    game.SayYes();
    NotEnoughStaminaModalController::Show();
    game.TapInTurn({"refillCostForVideo"});
}

void BuyAJersey(DeedGame& game) {
    KWYScreenManager::Instance()->ToMainHub();
    game.TapInTurn({"teamButton", "jerseyButton"});
    game.Step(2);
    PickJersey();
    game.Step(1);
    ModalManager::Find<BuyJerseyModal>()->onConfirm();
}

void OpenMarkets(DeedGame& game) {
    GiveMoney(game);
    game.TheApp().Runner().Start(BuildMarketHouses());
    game.Settle();
    for (const char* market : {KWYScreenManager::RiderMarket, KWYScreenManager::BikeMarket}) {
        KWYScreenManager::Instance()->GoTo(market); // this draws the day's offers
        game.Settle();
    }
}
void TapInMarket(DeedGame& game, const char* market, const char* button) {
    KWYScreenManager::Instance()->GoTo(market);
    game.TapInTurn({button});
}

// Starts an offer for half a day, with the content that was chosen for him.
void Offer(DeedGame& game, int id, Value content = Value::Object()) {
    GiveMoney(game);
    content.Set("Id", std::to_string(id));
    content.Set("EndDate", DateText(ServerTime::Now() + TimeSpan::FromHours(12)));
    const auto offer = std::make_shared<PromotionData>();
    offer->LoadFromJsonObject(content);
    PlayerState().CurrentPlayerPromotions = {offer};
    PlayerProfile::Instance().SavePlayerStateData();
}
void TakeTheOffer(DeedGame& game) {
    if (PlayerState().CurrentPlayerPromotions.empty())
        return;       // it has gone
    PayInStore(game); // if it costs money
    KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(
        PlayerState().CurrentPlayerPromotions.front(), true, false);
    game.TapInTurn({"confirmButton"});
}

const DeedRows SHOP{
    {"coins for money", BringNothing, [](DeedGame& game) { BuyAPurse(game, ShopScreen::COINS); }},
    {"cash for money", BringNothing, [](DeedGame& game) { BuyAPurse(game, ShopScreen::CASH); }},
    {"bundle for money", BringNothing, BuyABundle},
    {"pack of riders for money", BringNothing, BuyAPackForMoney},
    {"spin tokens for money", BringNothing, BuySpinTokens},
    {"offer for money", [](DeedGame& game) { Offer(game, Globals::STARTER_PROMOTION_ID); },
     TakeTheOffer},
    {"offer of thanks for money", [](DeedGame& game) { Offer(game, 371); }, TakeTheOffer},
    {"offer of a rider",
     [](DeedGame& game) { Offer(game, 302, Value::Object({{"CD", "95"}, {"CTD", "10"}})); },
     TakeTheOffer},
    {"offer of a bike", [](DeedGame& game) { Offer(game, 321, Value::Object({{"BD", "104"}})); },
     TakeTheOffer},
    {"offer of bottles",
     [](DeedGame& game) {
         Offer(game, 331, Value::Object({{"Bo0", Value::Object({{"T", 4}, {"Q", 3}})}}));
     },
     TakeTheOffer},
    {"offer that is a present",
     [](DeedGame& game) {
         Offer(game, 351, Value::Object({{"Bo0", Value::Object({{"T", 1}, {"Q", 2}})}}));
     },
     TakeTheOffer},
    {"pack of riders", GiveMoney, [](DeedGame& game) { BuyAPack(game, ShopScreen::RIDER_PACKS); }},
    {"pack of bikes", GiveMoney, [](DeedGame& game) { BuyAPack(game, ShopScreen::BIKE_PACKS); }},
    {"boosters", GiveMoney, BuyBoosters},
    {"stamina", GiveMoney, BuyStamina},
    {"stamina for a video", BringNothing, WatchForStamina},
    {"jersey", GiveMoney, BuyAJersey},
    {"rider of the market", OpenMarkets,
     [](DeedGame& game) { TapInMarket(game, KWYScreenManager::RiderMarket, "buyButton"); }},
    {"bike of the market", OpenMarkets,
     [](DeedGame& game) { TapInMarket(game, KWYScreenManager::BikeMarket, "buyButton"); }},
    {"new offers of the market", OpenMarkets,
     [](DeedGame& game) {
         TapInMarket(game, KWYScreenManager::RiderMarket, "resetNowButtonParent");
     }},
};

} // namespace
} // namespace Kwy

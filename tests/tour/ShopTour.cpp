#include "GiveItems.h"
#include "QuietHub.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/App.h"
#include "engine/Tour.h"
#include "engine/phone/PhoneSheet.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "runtime/Answer.h"
#include "shop/PickJersey.h"
#include "shop/market/MarketHouses.h"
#include "shop/packs/BuyShopPackModalController.h"
#include "shop/ui/NotEnoughCashModalController.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "shop/ui/PurchasePageController.h"
#include "shop/ui/ShopScreen.h"

// The shop, both markets and the jerseys.

using namespace Kwy;

static Task ShowPage(Tour& tour, ShopScreen::Page page) {
    ShopScreen::Open(page);
    co_await tour.Frames(90);
}

static Task Give(ItemsCollection items) {
    Answer<> given;
    GiveItems(std::move(items), given);
    co_await given;
}

TOUR_STEP("shopping-cash", 300) {
    co_await QuietHub(tour);
    co_await ShowPage(tour, ShopScreen::CASH);
}

TOUR_STEP("shopping-riders", 301) {
    co_await ShowPage(tour, ShopScreen::RIDER_PACKS);
}

TOUR_STEP("shopping-bikes", 302) {
    co_await ShowPage(tour, ShopScreen::BIKE_PACKS);
}

TOUR_STEP("shopping-offers", 303) {
    co_await ShowPage(tour, ShopScreen::SPECIAL_ITEMS);
}

TOUR_STEP("shopping-stamina", 304) {
    co_await ShowPage(tour, ShopScreen::STAMINA);
}

TOUR_STEP("shopping-coins", 305) {
    co_await ShowPage(tour, ShopScreen::COINS);
}

TOUR_STEP("shopping-pack-question", 306) {
    co_await Give({{"C_SOFT", 100000}, {"C_HARD", 2000}});
    co_await ShowPage(tour, ShopScreen::RIDER_PACKS);
    co_await tour.Tap("button");
    co_await tour.Frames(40);
}

TOUR_STEP("shopping-pack-chances", 307) {
    const auto menu = KWYScreenManager::Instance();
    menu->BuyShopPackModal()->Close();
    co_await tour.Frames(30);
    menu->PackProbabilitiesPopupModal()->Setup(
        ItemDatabase::Instance().FindShopPack("ID_SHOP_PACK_RIDERS_MASTER"), true);
    co_await tour.Frames(40);
}

TOUR_STEP("shopping-no-coins", 308) {
    KWYScreenManager::Instance()->PackProbabilitiesPopupModal()->Close();
    co_await tour.Frames(30);
    NotEnoughCashModalController::Show(NotEnoughCashModalController::CashModalType::COIN);
    co_await tour.Frames(40);
}

TOUR_STEP("shopping-no-stamina", 309) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(30);
    NotEnoughStaminaModalController::Show();
    co_await tour.Frames(40);
}

TOUR_STEP("shopping-bought", 310) {
    co_await tour.Tap("buttonClose");
    co_await tour.Frames(30);
    PhoneSheet::AnswerNext({0});
    co_await ShowPage(tour, ShopScreen::CASH);
    Need(App::Current().Find<PurchaseCardView>()).onConfirm();
    co_await tour.Frames(120);
}

// He has all riders below platinum, so the packs that hold no others are empty.
TOUR_STEP("shopping-riders-all", 311) {
    ItemsCollection riders;
    for (const CyclistPtr& rider : GameDataManager::Instance().CyclistsStaticDataList)
        if (const auto card = ItemDatabase::Instance().GetCyclistItemByID(rider->CyclistId);
            card && !PlayerInventory::Instance().GetOwnedCyclist(rider->CyclistId) &&
            rider->LeagueLevel < LeagueCategory::PLATINUM)
            riders[card->Label()] = 1;
    co_await Give(riders);
    co_await ShowPage(tour, ShopScreen::COINS);
    co_await ShowPage(tour, ShopScreen::RIDER_PACKS);
}

TOUR_STEP("market-riders", 312) {
    co_await tour.Scene("MainMenu");
    co_await BuildMarketHouses();
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::RiderMarket);
    co_await tour.Frames(90);
}

TOUR_STEP("market-bikes", 313) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::BikeMarket);
    co_await tour.Frames(90);
}

TOUR_STEP("market-bought", 314) {
    co_await tour.Tap("buyButton");
    co_await tour.Frames(40);
    co_await tour.Tap("okButton");
    co_await tour.Frames(120);
}

TOUR_STEP("jerseys", 155) {
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(30);
    co_await tour.Tap("teamButton");
    co_await tour.Frames(60);
    co_await tour.Tap("jerseyButton");
    co_await tour.Frames(90);
}

TOUR_STEP("jerseys-question", 156) {
    PickJersey();
    co_await tour.Frames(40);
}

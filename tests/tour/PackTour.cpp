#include "QuietHub.h"
#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Tour.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/ShopPackRewardCardView.h"

// Packs are opened: face down, turned, and ten at once.

using namespace Kwy;

static Task OpenPack(Tour& tour, const char* pack, PackGift gift = {}) {
    PacksController::GiveCyclistPack(pack, true, "", {}, std::move(gift));
    co_await tour.Wait([] { return !App::Current().FindAll<ShopPackRewardCardView>().empty(); });
    co_await tour.Frames(60);
}

static Task TurnCards(Tour& tour) {
    for (ShopPackRewardCardView* card : App::Current().FindAll<ShopPackRewardCardView>())
        card->OnCardClick();
    co_await tour.Frames(200);
}

TOUR_STEP("pack-closed", 250) {
    co_await QuietHub(tour);
    co_await tour.Frames(60);
    co_await OpenPack(tour, "ID_SHOP_PACK_RIDERS_MASTER");
}

TOUR_STEP("pack-open", 251) {
    co_await TurnCards(tour);
}

TOUR_STEP("pack-bike-closed", 252) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(60);
    co_await OpenPack(tour, "ID_SHOP_PACK_BIKES_GOLD");
}

TOUR_STEP("pack-bike", 252) {
    co_await TurnCards(tour);
}

TOUR_STEP("pack-ten", 253) {
    co_await tour.Tap("confirmButton");
    co_await tour.Frames(60);
    co_await OpenPack(tour, "ID_SHOP_PACK_RIDERS_GOLD", {.buy10 = true});
    co_await TurnCards(tour);
}

TOUR_STEP("pack-claimed", 254) {
    for (int page = 0; page < 4; ++page) {
        co_await TurnCards(tour);
        co_await tour.Tap("confirmButton");
        co_await tour.Frames(40);
    }
}

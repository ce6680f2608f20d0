#include "QuietHub.h"
#include "engine/App.h"
#include "engine/Tour.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/offers/CombinedPromotionPopup.h"
#include "shop/offers/PromotionData.h"
#include "shop/ui/ShopScreen.h"

// Offers: on the hub, and as the popup that opens once by itself.

using namespace Kwy;

// Starts this offer until tomorrow, whatever the rules say.
static PromotionPtr StartOffer(int id) {
    const auto offer = std::make_shared<PromotionData>();
    offer->StartPromotion(id);
    offer->PromotionEndTime = ServerTime::Now() + TimeSpan::FromHours(22);
    PlayerState().CurrentPlayerPromotions = {offer};
    return offer;
}

static void Open(int id) {
    KWYScreenManager::Instance()->CombinedPromotionPopup()->Setup(StartOffer(id), false, true);
}

static void CloseOffer() {
    Need(App::Current().Find<CombinedPromotionPopup>()).Close();
}

TOUR_STEP("offers-hub", 220) {
    StartOffer(302);
    co_await QuietHub(tour);
    co_await tour.Frames(120);
}

TOUR_STEP("offers-hub-parts", 220) {
    StartOffer(331);
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(120);
}

TOUR_STEP("offers-rider", 220) {
    Open(303);
    co_await tour.Frames(60);
}

TOUR_STEP("offers-starter", 220) { // three things
    CloseOffer();
    co_await tour.Frames(40);
    Open(205);
    co_await tour.Frames(60);
}

TOUR_STEP("offers-present", 220) {
    CloseOffer();
    co_await tour.Frames(40);
    Open(341);
    co_await tour.Frames(60);
}

TOUR_STEP("offers-bike", 220) {
    CloseOffer();
    co_await tour.Frames(40);
    Open(322);
    co_await tour.Frames(60);
}

TOUR_STEP("offers-parts", 220) {
    CloseOffer();
    co_await tour.Frames(40);
    Open(311);
    co_await tour.Frames(60);
}

TOUR_STEP("offers-shop", 220) {
    CloseOffer();
    co_await tour.Frames(40);
    auto& running = PlayerState().CurrentPlayerPromotions;
    const PromotionPtr first = StartOffer(331), second = StartOffer(205);
    running = {first, second, StartOffer(303)};
    ShopScreen::Open(ShopScreen::SPECIAL_ITEMS);
    co_await tour.Frames(120);
}

TOUR_STEP("offers-featured", 220) {
    ShopScreen::Open(ShopScreen::FEATURED);
    co_await tour.Frames(120);
}

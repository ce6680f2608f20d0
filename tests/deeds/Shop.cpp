#include "deeds/Deeds.h"

#include "base/Random.h"
#include "engine/phone/PhoneSheet.h"
#include "shop/packs/Chance.h"
#include "shop/ui/PurchasePageController.h"
#include "shop/ui/ShopScreen.h"

namespace Kwy {
namespace {

void PayMoney(DeedGame& game) {
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    PhoneSheet::AnswerNext({0}); // pays
}

void BuyCoinsForMoney(DeedGame& game) {
    PayMoney(game);
    ShopScreen::Open(ShopScreen::COINS);
    game.Step(1);
    game.TheApp().FindAll<PurchaseCardView>().front()->onConfirm();
}

void BuyAPack(DeedGame& game, ShopScreen::Page page) {
    // Only some packs hold coins: this one does not.
    Chance::Current().share = [random = Random(1)]() mutable { return random.Between(0.5f, 1.0f); };
    ShopScreen::Open(page);
    game.Step(1);
    game.Tap("button");
    game.Step(1);
    game.Tap("confirmButton");
}

const DeedRows SHOP{
    {"coins for money", [](DeedGame&) {}, BuyCoinsForMoney},
    {"pack of riders", GiveMoney, [](DeedGame& game) { BuyAPack(game, ShopScreen::RIDER_PACKS); }},
    {"pack of bikes", GiveMoney, [](DeedGame& game) { BuyAPack(game, ShopScreen::BIKE_PACKS); }},
};

} // namespace
} // namespace Kwy

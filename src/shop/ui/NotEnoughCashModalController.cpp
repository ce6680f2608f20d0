#include "shop/ui/NotEnoughCashModalController.h"

#include "base/Log.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/Globals.h"
#include "runtime/Helpers.h"
#include "shop/ui/ShopScreen.h"
#include "ui/ScreenManager.h"

#include <utility>

namespace Kwy {

REGISTER_COMPONENT(NotEnoughCashModalController);

namespace {

struct Missing {
    const char *title, *text, *button;
    ShopScreen::Page soldOn;
};
constexpr Missing KINDS[] = {
    {"ID_NOT_CASH", "ID_CASH_NEEDED", "ID_GET_MORE_CASH", ShopScreen::CASH},
    {"ID_NOT_COINS", "ID_COINS_NEEDED", "ID_GET_MORE_COINS", ShopScreen::COINS},
    {"ID_NOT_ENOUGH_BIKE_PARTS_TITLE", "ID_NOT_ENOUGH_BIKE_PARTS_DESCRIPTION",
     "ID_NOT_ENOUGH_BIKE_PARTS_BUTTON", ShopScreen::SPECIAL_ITEMS}};

} // namespace

void NotEnoughCashModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(titleLabel, buttonLabel, contentLabel, pictures);
}

void NotEnoughCashModalController::SetModalType(CashModalType kind, bool goToShop) {
    modalType = kind;
    goToShopAfterConfirm = goToShop;
    const Missing& missing = KINDS[int(kind)];
    titleLabel->text = Localized(missing.title);
    contentLabel->text = Localized(missing.text);
    buttonLabel->text = Localized(missing.button);
    for (std::size_t i = 0; i < pictures.size(); ++i)
        pictures[i]->SetActive(int(i) == int(kind));
}

void NotEnoughCashModalController::Show(CashModalType kind) {
    const auto screens = ScreenManager::Instance();
    if (const auto popup = screens ? screens->NotEnoughCashModal() : nullptr) {
        popup->SetModalType(kind, true);
        screens->OpenInteractiveElement(popup);
    }
}

void NotEnoughCashModalController::onConfirm() {
    AbstractModalController::onConfirm();
    if (std::exchange(goToShopAfterConfirm, true))
        ShopScreen::Open(KINDS[int(modalType)].soldOn, false);
}

void Helpers::ShowNotEnoughFundsPopup(const std::string& itemLabel) {
    using Kind = NotEnoughCashModalController::CashModalType;
    if (itemLabel == Globals::HARD_KEY)
        NotEnoughCashModalController::Show(Kind::CASH);
    else if (itemLabel == Globals::SOFT_KEY)
        NotEnoughCashModalController::Show(Kind::COIN);
    else if (itemLabel == Globals::BIKE_PARTS)
        NotEnoughCashModalController::Show(Kind::BIKE_PARTS);
    else
        Log::Error("Not enough funds popup not defined for: " + itemLabel);
}

} // namespace Kwy

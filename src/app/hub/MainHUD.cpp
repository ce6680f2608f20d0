#include "app/hub/MainHUD.h"

#include "ui/AbstractScreen.h"

namespace Kwy {

REGISTER_COMPONENT(MainHUD);

void MainHUD::BurgerMenuItemTapped(int, Callback<void(bool, bool)>) {}

void MainHUD::ClubButtonTapped() {
    BurgerMenuItemTapped(8);
}

void MainHUD::refresh() {
    RefreshCurrency();
    UpdateProfileLevelInfo();
}

void MainHUD::updateHUD(Ref<AbstractScreen>) {
    refresh();
}

void MainHUD::RefreshCurrency() {}

void MainHUD::UpdateProfileLevelInfo() {}

void MainHUD::AnimateSoftCurrencyBy(int, float, float) {}

void MainHUD::ShowShopNotificationIfNeeded(bool) {}

bool MainHUD::AnyPromotionOngoingButNotSeen() const {
    return false;
}

void MainHUD::RefreshClan(Callback<void(bool, bool)>, Callback<>, bool) {}

void MainHUD::ContinueOnOpeningClansView(bool, bool) {}

} // namespace Kwy

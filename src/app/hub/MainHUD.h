#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class AbstractScreen;

// The top bar of the menu with the player's counters, and its side menu, through which features
// open the game's areas.
class MainHUD : public Component {
public:
    // An entry of the side menu by its number. The one of the clans looks the player's clan up
    // first and then calls.
    void BurgerMenuItemTapped(int index, Callback<void(bool inClan, bool toMarket)> clubs = {});
    void ClubButtonTapped();

    void refresh(); // after the player's coins, cash, stamina or level have changed
    void updateHUD(Ref<AbstractScreen> screen);
    void RefreshCurrency();
    void UpdateProfileLevelInfo();
    void AnimateSoftCurrencyBy(int amount, float time, float delay);
    void ShowShopNotificationIfNeeded(bool wentToStore);
    bool AnyPromotionOngoingButNotSeen() const;

    void RefreshClan(Callback<void(bool inClan, bool toMarket)> whenFinished,
                     Callback<> whenClanData, bool force);
    void ContinueOnOpeningClansView(bool inClan, bool toMarket);
};

} // namespace Kwy

#pragma once // open to all folders

#include "base/PerRun.h"
#include "data/RiderTables.h"
#include "shop/purchases/IAPManager.h"
#include "ui/FadeScreen.h"

#include <functional>
#include <string>

namespace Kwy {

class MoraleItemsShop;
class PacksController;
class PageView;

// The shop. Open it on one of its pages:
//
//     ShopScreen::Open(ShopScreen::COINS);
class ShopScreen : public FadeScreen {
public:
    // The numbers of its pages.
    enum Page { CASH, RIDER_PACKS, BIKE_PACKS, SPECIAL_ITEMS, STAMINA, COINS, FEATURED };

    // Works anywhere in the menu, also in the shop itself. `direct` is false for popups that open
    // the shop because something is missing.
    static void Open(Page page, bool direct = true);
    static void OpenOnNews(); // opens a page with something that the player has not seen yet
    // Whether the player can pay for a pack that mostly brings riders of a better class than this,
    // most of whom `wouldServe` accepts.
    static bool CanPayForBetterRiders(LeagueCategory than,
                                      const std::function<bool(const CyclistPtr&)>& wouldServe);

    // For the next visit to the shop. They are static, so that setting them does not create the
    // screen.
    static inline const PerRun<int> OverrideStarterContentId;
    static inline const PerRun<bool> directEnter{true};

    void SetLoading(bool show);
    void RefreshShop(); // after a purchase: updates all amounts and keeps the page
    void BuyForMoney(const Shop::IAPPackagePtr& package, Callback<> bought = {});
    void ShowPage(Page page);
    void Restore();
    // The middle of a page's tab on the screen, and its width as a share of the screen's, to point
    // at it.
    Vector2 GetPositionOfTab(const std::string& tabLabel, float& width) const;

    void TransitionIn() override;
    void TransitionOut(UIManager::IInteractiveElement* next, const Callbacks& callbacks) override;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override;

private:
    void SeeBikePacks() { ShowPage(BIKE_PACKS); }

    Ref<PageView> pageView;
    Ref<PacksController> packsController, bikePacksController;
    Ref<MoraleItemsShop> specialTab;
    Ref<Object> restoreButton;
};

} // namespace Kwy

#pragma once // open to all folders

#include "base/PerRun.h"
#include "ui/FadeScreen.h"

namespace Kwy {

// The shop. Whoever leads there chooses the page first, and then changes to the screen:
//
//     ShopScreen::Open(ShopScreen::COINS);
class ShopScreen : public FadeScreen {
public:
    // Its pages by their numbers.
    enum Page { CASH, RIDER_PACKS, BIKE_PACKS, SPECIAL_ITEMS, STAMINA, COINS, FEATURED };

    // From anywhere in the menu, the shop itself included. `direct` is off for popups that offer
    // the way because something is missing.
    static void Open(Page page, bool direct = true);

    // Read when the shop next opens. They stand beside the screen, so that nobody makes it by
    // setting them.
    static inline const PerRun<int> OverrideStarterContentId;
    static inline const PerRun<bool> directEnter{true};
};

} // namespace Kwy

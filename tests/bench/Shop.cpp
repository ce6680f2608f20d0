#include "Figure.h"
#include "HubWindow.h"
#include "content/ShippedGame.h"
#include "content/ShopWorth.h"
#include "engine/Object.h"
#include "shop/packs/PackOpenModalController.h"
#include "shop/packs/PacksController.h"
#include "shop/packs/ShopPackRewardCardView.h"
#include "shop/ui/ShopScreen.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

// `./bench shop` also prints what all wares are worth, for tuning content/catalogue.
FIGURE("shop, coins for money, weakest package", "stages of its season") {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    if (FigureWord() == "shop")
        fmt::print("{}", ShopTable());
    const std::vector<PackageWorth> packages = WorthOfCoinPackages();
    double weakest = packages.front().stages.front();
    for (std::size_t i = 0; i < packages.size(); ++i)
        weakest = std::min(weakest, packages[i].stages[std::min<std::size_t>(i, 4)]);
    return weakest;
}

FIGURE("longest frame, ShopScreen", "ms") { // with all packs of riders
    HubWindow hub;
    *ShopScreen::OverrideStarterContentId = ShopScreen::RIDER_PACKS;
    return hub.LongestFrameTo("ShopScreen");
}

FIGURE("pack opened, longest frame", "ms") { // ten riders, with all their pages
    HubWindow hub;
    hub.LongestFrameTo("ShopScreen");
    hub.LongestFrameAfter([] {}); // he reads
    const auto popup = [&hub] { return hub.Game().FindAll<PackOpenModalController>(); };
    double longest = hub.LongestFrameAfter([] {
        PacksController::GiveCyclistPack("ID_SHOP_PACK_RIDERS_GOLD", false, "", {},
                                         {.buy10 = true});
    });
    for (int pages = 0; pages < 8 && !popup().empty() && popup().front()->IsStillOpen(); ++pages) {
        longest = std::max(longest, hub.LongestFrameAfter([&hub] {
            for (ShopPackRewardCardView* card : hub.Game().FindAll<ShopPackRewardCardView>())
                card->OnCardClick();
        }));
        longest = std::max(longest, hub.LongestFrameAfter([&] { popup().front()->onConfirm(); }));
    }
    return longest;
}

} // namespace Kwy

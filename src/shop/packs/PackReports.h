#pragma once

#include "shop/packs/PacksController.h"

#include <string>

namespace Kwy {

// Reports to analytics what the player got from a pack, and what he has paid for it.
void SendPackRewardAnalytics(const ShopPackItem& pack, const ShopPackReward& reward,
                             const std::string& eventName = "Shop",
                             const std::string& eventSubType = "Pack", bool isPackFromShop = true,
                             bool buy10 = false);
// Reports a pack that races of this mode have paid, with its coins and cash.
void ReportPackOfMode(const std::string& mode, const ShopPackItem& pack,
                      const ShopPackReward& reward);

} // namespace Kwy

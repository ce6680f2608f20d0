#pragma once

#include "shop/packs/PacksController.h"

#include <string>

namespace Kwy {

// Tells the analytics what somebody got out of a pack, and what he has paid for it.
void SendPackRewardAnalytics(const ShopPackItem& pack, const ShopPackReward& reward,
                             const std::string& eventName = "Shop",
                             const std::string& eventSubType = "Pack", bool isPackFromShop = true,
                             bool buy10 = false);
// The same for the kind of races that has given it.
void ReportPackOfMode(const std::string& mode, const ShopPackItem& pack,
                      const ShopPackReward& reward);

} // namespace Kwy

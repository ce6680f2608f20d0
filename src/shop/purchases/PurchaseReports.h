#pragma once

#include "shop/purchases/IAPManager.h"

namespace Kwy::Shop {

// Tells the analytics what the backend is about to credit for a paid package.
void ReportCredit(const IAPPackagePtr& package);

// Tells all who count purchases, and counts this one for the player himself: once, however often
// the backend confirms it.
void ReportPurchase(const IAPPackagePtr& package, const IAPTransaction& transaction,
                    const StoreProduct& product);

} // namespace Kwy::Shop

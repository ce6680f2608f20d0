#pragma once

#include "shop/purchases/IAPManager.h"

namespace Kwy::Shop {

// Reports to analytics what the backend is about to credit for a paid package.
void ReportCredit(const IAPPackagePtr& package);

// Reports a purchase to all services, and counts it for the player: only once, even if the backend
// confirms it several times.
void ReportPurchase(const IAPPackagePtr& package, const IAPTransaction& transaction,
                    const StoreProduct& product);

} // namespace Kwy::Shop

#pragma once

#include "shop/purchases/IAPManager.h"

#include <optional>

namespace Kwy::Shop {

// Tells the analytics what the backend is about to credit for a paid package.
void ReportCredit(const IAPPackagePtr& package);

// Tells all who count purchases, and counts this one for the player himself.
void ReportPurchase(const IAPPackagePtr& package, const IAPTransaction& transaction,
                    const std::optional<StoreProduct>& product);

} // namespace Kwy::Shop

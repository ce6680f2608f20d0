#pragma once

#include "engine/Ref.h"

#include <memory>
#include <string>

namespace Larkvane::Orbitune::Entities {
struct IAPPackage;
}

// Tokens of the golden wheel, which the store sells one by one and as a pack.
namespace Kwy::Wheel {

using TokenPackage = std::shared_ptr<const Larkvane::Orbitune::Entities::IAPPackage>;

TokenPackage GetSingleTokenIAP(); // none while the store does not sell it
TokenPackage GetTokenPackIAP();
std::string GetIAPPriceString(const TokenPackage& package); // empty until the store has named it
int GetSpinsAmountForIAP(const TokenPackage& package);

// `bought` comes once the tokens are in the inventory.
void BuySpinIAP(const TokenPackage& package, Callback<> bought, Callback<> failed);
// For the shop: leads to the wheel, where the tokens are spent. Without a pack it does nothing.
void BuyTokenPack(Callback<> bought = {});

} // namespace Kwy::Wheel

#pragma once

#include "engine/Ref.h"

#include <memory>
#include <string>

namespace Larkvane::Orbitune::Entities {
struct IAPPackage;
}

// Tokens of the golden wheel. The store sells them singly and in a pack.
namespace Kwy::Wheel {

using TokenPackage = std::shared_ptr<const Larkvane::Orbitune::Entities::IAPPackage>;

TokenPackage GetSingleTokenIAP(); // none if the store does not sell it
TokenPackage GetTokenPackIAP();
std::string GetIAPPriceString(const TokenPackage& package); // empty until the store has told it
int GetSpinsAmountForIAP(const TokenPackage& package);

// Calls `bought` once the tokens are in the inventory.
void BuySpinIAP(const TokenPackage& package, Callback<> bought, Callback<> failed);
// For the shop: afterwards it opens the wheel, where the tokens are spent. Does nothing if there is
// no pack.
void BuyTokenPack(Callback<> bought = {});

} // namespace Kwy::Wheel

#pragma once // open to all folders

#include <string>

namespace Kwy {

// Reports to analytics what the player has spent, and on what. Soon after a purchase for money it
// reports it again under another name, to show what paying players buy.
void ReportSpending(const std::string& currencyKey, double amount, const std::string& itemType,
                    const std::string& itemId, const std::string& nameAfterPurchase = "");

} // namespace Kwy

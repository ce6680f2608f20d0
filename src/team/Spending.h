#pragma once

#include <string>

namespace Kwy {

// Tells the analytics what the player has spent, and on what.
void ReportSpending(const std::string& currencyKey, double amount, const std::string& itemType,
                    const std::string& itemId);

} // namespace Kwy

#pragma once

#include <string>

namespace Kwy::Player {

// The tickets come with the payment, so tapping again without an answer buys no second refill. The
// waiting popup shows meanwhile.
void BuyStamina(int tickets, int price, const std::string& reportedAs);

} // namespace Kwy::Player

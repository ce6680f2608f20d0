#pragma once

#include <string>

namespace Kwy::Player {

// The tickets come with the payment, so without an answer another tap brings no second refill. The
// player waits for it meanwhile.
void BuyStamina(int tickets, int price, const std::string& reportedAs);

} // namespace Kwy::Player

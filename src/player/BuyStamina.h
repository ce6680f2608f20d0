#pragma once

#include "engine/Ref.h"

#include <string>

namespace Kwy::Player {

// The tickets come with the payment, so without an answer another tap brings no second refill.
void BuyStamina(int tickets, int price, const std::string& reportedAs, Callback<> done = {});

} // namespace Kwy::Player

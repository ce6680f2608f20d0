#pragma once

#include "engine/Names.h"

#include <string>

namespace Kwy {

// Asks before cash is spent: "5x Cannonball for 32 cash?"
void AskToBuy(const std::string& goods, int cash, Callback<> buy);

} // namespace Kwy

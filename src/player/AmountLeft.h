#pragma once

#include <string_view>

namespace Kwy::Player {

// How many of a thing the player can still spend. The inventory also holds what waiting orders will
// take.
int AmountLeft(std::string_view label);

} // namespace Kwy::Player

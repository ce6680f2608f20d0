#pragma once

#include <string_view>

namespace Kwy::Player {

// What the player holds of a thing, without what waiting orders will take. The inventory knows of
// them only once they have arrived, and any load brings it up again.
int AmountLeft(std::string_view label);

} // namespace Kwy::Player

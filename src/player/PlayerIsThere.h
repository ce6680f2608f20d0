#pragma once

#include "engine/Task.h"

namespace Kwy::Player {

// While the game begins anew, the player's records are still the old ones, and what is added to
// them is lost. So wait before giving him anything: `co_await Player::PlayerIsThere();`
Wait PlayerIsThere();

} // namespace Kwy::Player

#pragma once

#include "engine/Task.h"

namespace Kwy::Player {

// While the game restarts, the player's records are still the old ones, and changes of them are
// lost. So wait before giving him anything: `co_await Player::PlayerIsThere();`
Wait PlayerIsThere();

} // namespace Kwy::Player

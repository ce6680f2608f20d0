#pragma once

#include "engine/Task.h"

namespace Kwy::Player {

// While the game begins anew his records are those of before, and what is added to them is lost. So
// whoever brings him something waits for it: `co_await Player::PlayerIsThere();`
Wait PlayerIsThere();

} // namespace Kwy::Player

#pragma once

#include "base/PerRun.h"

// What the player's records know of his other phones.
namespace Kwy::Player {

// team/TeamFreshness.cpp: whether they can reach his backend.
bool IsBackendShared();

// The game has begun anew because of what one of them has written, and the menu says so.
inline const PerRun<bool> HAS_PLAYED_ELSEWHERE;

} // namespace Kwy::Player

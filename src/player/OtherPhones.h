#pragma once

#include "base/PerRun.h"

// What the player's records know of other phones on which he plays.
namespace Kwy::Player {

// team/TeamFreshness.cpp: whether other phones can reach the same backend.
bool IsBackendShared();

// Another phone has saved something, so this one has restarted the game. The menu tells the player.
inline const PerRun<bool> HAS_PLAYED_ELSEWHERE;

} // namespace Kwy::Player

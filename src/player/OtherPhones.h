#pragma once

// What the player's records know of his other phones.
namespace Kwy::Player {

// team/TeamFreshness.cpp: whether they can reach his backend.
bool IsBackendShared();

} // namespace Kwy::Player

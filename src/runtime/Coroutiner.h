#pragma once

#include "engine/Names.h"

namespace Kwy::Coroutiner {

// Work that belongs to no scene: it goes on through all scene changes, so it must not count on
// anything that a scene holds.
TaskHandle StartCoroutine(Task task);
Task WaitForRealSeconds(float seconds);
void CallMethodWithDelay(Callback<> action, float seconds); // stands still while the game pauses
void CallMethodWithDelayUnscaled(Callback<> action, float seconds);

} // namespace Kwy::Coroutiner

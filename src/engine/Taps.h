#pragma once

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace Kwy {

// Raised after each tap on a button that can be pressed, once its own listeners have heard of it.
Event<>& ButtonTaps();

// Many people tap twice. If the first tap has brought something else under the finger, a second
// one, soon and close by, is its echo and is ignored.
bool IsEchoOfTap(Vector2 position);
// Called when a button leads on but stays in place: a tap there in the next moment is an echo, too.
void TapLeadsOn();

// For so long after an answer has changed the screen, a finger may still mean what stood there
// before.
constexpr float SECOND_TAP = 0.7f; // seconds

// Whether the player has touched anything in this frame, keys too. A mouse may move by itself.
bool IsPhoneTouched();

} // namespace Kwy

#pragma once

#include "engine/Geometry.h"
#include "engine/Ref.h"

namespace Kwy {

// Raised after each tap on a button, once the button's own listeners have heard of it.
Event<>& ButtonTaps();

// Many people tap twice. Where the first tap has brought something else under the finger, the
// second one, soon and close by, is its echo, and nobody hears it.
bool IsEchoOfTap(Vector2 position);
// For what leads on and stays where it is: whatever is tapped there in the next moment is an echo.
void TapLeadsOn();

// For so long after a late answer, an impatient finger still taps what stood there before.
constexpr float SECOND_TAP = 0.7f; // seconds

// Whether the player has touched anything in this frame, keys too. A mouse may move by itself.
bool IsPhoneTouched();

} // namespace Kwy

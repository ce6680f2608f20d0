#pragma once

#include "HeadlessGame.h"

namespace Kwy {

// As many people do, without looking: the second tap meets whatever is there by then.
inline void TapTwice(HeadlessGame& game, Vector2 pixels) {
    constexpr double PAUSE = 0.15;
    game.TapAt(pixels);
    game.Step(PAUSE);
    game.TheApp().Input().PointerPressed(pixels);
    game.Frame();
    game.Release();
}

} // namespace Kwy

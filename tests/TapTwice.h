#pragma once

#include "HeadlessGame.h"

#include <initializer_list>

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

// While the phone stands still, taps wait for the same frame.
inline void TapInOneFrame(HeadlessGame& game, std::initializer_list<const char*> ids) {
    for (const char* id : ids) {
        game.TheApp().Input().PointerPressed(game.MiddleOf(id));
        game.TheApp().Input().PointerReleased(game.MiddleOf(id));
    }
    game.Frame();
}

} // namespace Kwy

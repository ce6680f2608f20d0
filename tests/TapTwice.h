#pragma once

#include "HeadlessGame.h"

#include <initializer_list>

namespace Kwy {

// Two taps in quick succession, without looking: the second hits whatever is there by then.
inline void TapTwice(HeadlessGame& game, Vector2 pixels) {
    constexpr double PAUSE = 0.15;
    game.TapAt(pixels);
    game.Step(PAUSE);
    game.TheApp().Input().PointerPressed(pixels);
    game.Frame();
    game.Release();
}

// Taps that came while the phone hung: one frame gets them all.
inline void TapInOneFrame(HeadlessGame& game, std::initializer_list<const char*> ids) {
    for (const char* id : ids) {
        game.TheApp().Input().PointerPressed(game.MiddleOf(id));
        game.TheApp().Input().PointerReleased(game.MiddleOf(id));
    }
    game.Frame();
}

} // namespace Kwy

#include "DrawnFrames.h"

#include "base/Clock.h"
#include "engine/Window.h"

#include <SDL.h>

#include <algorithm>

namespace Kwy {

// Drivers only queue commands: without this wait their time would count in a later frame.
static void FinishDrawing() {
    if (const auto finish = reinterpret_cast<void (*)()>(SDL_GL_GetProcAddress("glFinish")))
        finish();
}

double FrameMilliseconds(Window& window, App& app, const std::function<void()>& before) {
    SDL_Event uncovered{.type = SDL_WINDOWEVENT}; // or frames that look like the last are not drawn
    uncovered.window.event = SDL_WINDOWEVENT_EXPOSED;
    SDL_PushEvent(&uncovered);
    FinishDrawing();
    const double begin = MeasuredSeconds() - secondsElsewhere;
    if (before)
        before();
    window.Frame(app, 1.0 / 60);
    FinishDrawing();
    return (MeasuredSeconds() - secondsElsewhere - begin) * 1000;
}

double LongestFrame(Window& window, App& app, int frames, const std::function<void()>& before) {
    double longest = FrameMilliseconds(window, app, before);
    for (int frame = 1; frame < frames; ++frame)
        longest = std::max(longest, FrameMilliseconds(window, app));
    return longest;
}

} // namespace Kwy

#pragma once

#include <functional>

namespace Kwy {

class App;
class Window;

// Seconds that frames spent on work that another thread does in play: the backend's.
inline double secondsElsewhere = 0;

// How long a frame takes until it is on the screen, in ms; the time of `before` counts, too.
double FrameMilliseconds(Window& window, App& app, const std::function<void()>& before = {});

// The frame that a player would feel: the longest of so many, each a 60th of a second.
double LongestFrame(Window& window, App& app, int frames, const std::function<void()>& before = {});

} // namespace Kwy

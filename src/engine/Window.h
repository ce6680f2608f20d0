#pragma once

#include "engine/Geometry.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Kwy {

class App;
class Painter;
class SdlPainter;

// The game's window: shows its frames, and tells it about the mouse, the keyboard and whether the
// window can be seen. It outlives the App that draws into it.
class Window {
public:
    struct Options {
        std::string title;
        Vector2 size;               // in pixels; 0 fills the screen
        bool waitsForScreen = true; // else frames follow each other as fast as they can
        bool showsFrames = true;    // else only saved pictures are drawn
    };
    explicit Window(Options options); // an Error says why there is none
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    // For the App. A picture is never narrower than 4:3; bars fill the rest of the window.
    Vector2 PictureSize() const;
    std::shared_ptr<Kwy::Painter> Painter() const;

    // Plays until the game ends or the window is closed.
    void Run(App& app);
    void Frame(App& app, double seconds); // a single one
    void SetFrameRate(int framesPerSecond);
    bool IsClosed() const { return isClosed; } // by the player
    void SetRunsInBackground(bool on) { runsInBackground = on; }

    // Leaves the last frame as a PNG file. A FileError says why that is not possible.
    void SavePicture(const std::string& path);

private:
    struct Screen;
    void Open();
    void FitPicture();
    void HandleEvents(App& app);

    Options options;
    std::shared_ptr<Screen> screen;
    std::shared_ptr<SdlPainter> painter;
    // The mouse or the finger that has pressed last, until it lets go. Meanwhile moves and releases
    // of the other one are ignored.
    std::optional<std::uint32_t> pressing;
    Rect picture; // in the window, in pixels from its upper left
    double frameSeconds = 1.0 / 60, lastShown = 0;
    bool runsInBackground = false, isClosed = false;
};

} // namespace Kwy

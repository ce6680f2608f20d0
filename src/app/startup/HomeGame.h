#pragma once

#include "engine/App.h"

#include <memory>
#include <string>

namespace Kwy {

class HomeBackend;
class Window;

// The game on this machine, with its phone and the backend that it brings along.
class HomeGame {
public:
    enum class Progress {
        LASTS, // in the folders of whoever plays
        ENDS   // with this object, as that of the tour
    };
    // Without a window nobody sees it. The window must outlive it. Where progress lasts, the phone
    // speaks the language of this machine.
    HomeGame(Window* window, Progress progress, const std::string& language = "English");
    ~HomeGame();

    App& TheApp() { return app; }

    // Whoever comes back after half an hour wants the game as after a start, not the pages, lists
    // and login of another day. Then this one has quit, and the next one takes its place.
    bool BeginsAnew() const;

private:
    std::unique_ptr<HomeBackend> home; // ends after the App, whose open connections it waits for
    App app;
    const RunScope scope;
};

} // namespace Kwy

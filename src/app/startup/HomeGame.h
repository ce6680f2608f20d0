#pragma once

#include "engine/App.h"

#include <memory>
#include <string>

namespace Kwy {

class HomeBackend;
class Window;

// The game on this machine, with its phone and its own backend.
class HomeGame {
public:
    enum class Progress {
        LASTS, // in the folders of the user
        ENDS   // with this object, for the tour
    };
    // The window may be null, and must outlive the game. Where progress lasts, the phone speaks the
    // language of this machine.
    HomeGame(Window* window, Progress progress, const std::string& language = "English");
    ~HomeGame();

    App& TheApp() { return app; }

    // True when it has quit to start again, after half an hour in the background or a day of
    // running. The caller then makes the next one.
    bool BeginsAnew() const;

private:
    std::unique_ptr<HomeBackend> home; // ends after the App, for whose connections it waits
    App app;
    const RunScope scope;
};

} // namespace Kwy

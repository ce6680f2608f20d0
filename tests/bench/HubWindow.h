#pragma once

#include "backend/model/ItemsCollection.h"
#include "engine/App.h"
#include "engine/Window.h"

#include <functional>
#include <memory>
#include <string>

namespace Kwy {

namespace LocalBackend {
class Backend;
}

// A player who has just come to the hub, in a window, on a phone with a real disk.
class HubWindow {
public:
    HubWindow();
    ~HubWindow();

    void Frame() { window.Frame(*app, 1.0 / 60); }
    // The longest frame in the two seconds after a tap; the first frame includes the tap's own
    // work.
    double LongestFrameAfter(const std::function<void()>& tap);
    double LongestFrameTo(const std::string& screen);
    void Give(ItemsCollection items);
    void GiveAllRiders();
    App& Game() { return *app; }
    LocalBackend::Backend& Home() { return *backend; }

private:
    Window window{{"Hub", {2048, 1536}, false}};
    std::string savesFile;
    std::shared_ptr<LocalBackend::Backend> backend;
    std::unique_ptr<App> app;
    std::unique_ptr<RunScope> scope;
};

} // namespace Kwy

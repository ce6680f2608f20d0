#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Tour.h"
#include "engine/Widgets.h"

#include <chrono>
#include <thread>

// The first start of a new player. It comes before everything else, since nothing has been loaded
// yet.

using namespace Kwy;

// The tour's clock runs as fast as it can; the backend's answers take real time.
static Task WaitFor(std::function<bool()> condition) {
    while (!condition()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        co_await NextFrame();
    }
}

TOUR_STEP("start-question", -3) {
    Phone::Current().preferences->DeleteAll(); // whoever came before
    co_await tour.Scene("StartScene");
}

TOUR_STEP("start-loading", -2) {
    co_await tour.Tap("declineButton");
    co_await WaitFor([] {
        const Slider* bar = App::Current().Find<Slider>();
        return !bar || bar->value >= 0.4f;
    });
}

TOUR_STEP("start-hub", -1) {
    co_await WaitFor([] { return App::Current().ActiveScene() == "MainMenu"; });
    co_await tour.Frames(30);
}

#include "runtime/TryAgain.h"

#include "engine/App.h"
#include "engine/Component.h"
#include "runtime/NetworkReturn.h"

#include <algorithm>

namespace Kwy {

constexpr double LONGEST_PAUSE = 600;

static Task CallAfter(Wait pause, Callback<> action) {
    co_await pause;
    action();
}

void TryAgain::Later(Callback<> action) {
    if (next.IsRunning())
        return;
    pause = WasNetworkBackJustNow() ? firstPause : std::clamp(2 * pause, firstPause, LONGEST_PAUSE);
    const Callback<> tryIt = Bind([this, action] {
        next = {}; // what fails at once may ask again
        action();
    });
    next = App::Current().Runner().Start(CallAfter(PauseOrNetwork(pause), tryIt));
}

void TryAgain::HasWorked() {
    next.Stop();
    pause = 0;
}

} // namespace Kwy

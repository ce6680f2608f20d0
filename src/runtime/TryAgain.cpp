#include "runtime/TryAgain.h"

#include "engine/App.h"
#include "engine/Component.h"

#include <algorithm>

namespace Kwy {

constexpr double LONGEST_PAUSE = 600;

void TryAgain::Later(Callback<> action) {
    if (next.IsRunning())
        return;
    pause = std::clamp(2 * pause, firstPause, LONGEST_PAUSE);
    next = App::Current().Runner().AfterReal(pause, Bind([this, action] {
                                                 next = {}; // what fails at once may ask again
                                                 action();
                                             }));
}

void TryAgain::HasWorked() {
    next.Stop();
    pause = 0;
}

} // namespace Kwy

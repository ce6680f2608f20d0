#include "runtime/NetworkReturn.h"

#include "base/PerRun.h"
#include "engine/App.h"

#include <optional>

namespace Kwy {

constexpr double LONGEST_TRY = 120; // seconds

static const PerRun<std::optional<double>> lastReturn;

Wait PauseOrNetwork(double seconds) {
    const double end = App::Current().RealTime() + seconds;
    return Until([end, before = *lastReturn] {
        return App::Current().RealTime() >= end || *lastReturn != before;
    });
}

void NetworkIsBack() {
    *lastReturn = App::Current().RealTime();
}

bool WasNetworkBackJustNow() {
    return *lastReturn && App::Current().RealTime() - **lastReturn < LONGEST_TRY;
}

} // namespace Kwy

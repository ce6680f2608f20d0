#include "runtime/ServerTime.h"

#include "base/Clock.h"
#include "base/PerRun.h"

#include <optional>

namespace Kwy {

namespace {

struct Clock {
    std::optional<TimeSpan> timeDifferenceToUtc; // the device's clock is ahead by this
    bool isUpdated = false;
};
const PerRun<Clock> clock;

} // namespace

// Until the first answer the device's clock stands in, with its zone.
DateTime ServerTime::Now() {
    return clock->timeDifferenceToUtc ? UtcNow() : DeviceClock::LocalNow();
}

DateTime ServerTime::UtcNow() {
    return DeviceClock::UtcNow() - clock->timeDifferenceToUtc.value_or(TimeSpan());
}

bool ServerTime::IsUpdated() {
    return clock->isUpdated;
}

void ServerTime::SetIsUpdated(bool isUpdated) {
    clock->isUpdated = isUpdated;
}

void ServerTime::SetTime(DateTime serverTime) {
    clock->timeDifferenceToUtc = DeviceClock::UtcNow() - serverTime;
    clock->isUpdated = true;
}

} // namespace Kwy

#pragma once

#include "base/Clock.h"

namespace Kwy {

// The clock of game rules, never the device's own. Until the backend has told its time the device's
// clock stands in for it.
class ServerTime {
public:
    static DateTime Now() { return DeviceClock::UtcNow(); }
};

} // namespace Kwy

#pragma once

#include "base/Dates.h"

#include <functional>

namespace Kwy {

// The clock and zone of the device. Game rules read the server's clock instead, which is based on
// it.
class DeviceClock {
public:
    static DateTime UtcNow();
    static DateTime LocalNow();
    // How far local time is ahead of UTC at that moment. Today's rule holds for dates before 1970,
    // when zones had odd offsets.
    static TimeSpan ZoneOffset(DateTime utc);
    static DateTime ToLocal(DateTime utc);
    static DateTime ToUtc(DateTime local); // dates without a kind count as local

    // In this run only: what the clock says, and a fixed offset. For tests, simulations and
    // `./play --days`.
    static void SetSource(std::function<DateTime()> utcNow);
    static void SetZoneOffset(TimeSpan offset);
};

// By the device's clock. A future moment counts as long ago, too: the clock was set back.
bool IsLongAgo(DateTime moment, double seconds);

// Real time of this machine in seconds, for measuring; only differences mean anything.
double MeasuredSeconds();

} // namespace Kwy

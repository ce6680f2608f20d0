#pragma once

#include "base/Dates.h"

namespace Kwy {

// The clock of game rules: the backend's time, carried on by the time that has passed on the device
// since. Until the first answer it is the device's own clock. Where that must not decide, ask
// IsUpdated() first.
class ServerTime {
public:
    static DateTime Now();
    static DateTime UtcNow();

    // Whether the backend has told its time since the start, or since the last pause.
    static bool IsUpdated();
    static void SetIsUpdated(bool isUpdated);

    // The functions that ask the backend are defined in online/ServerTimeRequests.cpp.
    static void Update(); // once a frame: asks for the time until it is there
    static void GetNetworkTime();
    static void InvalidateServerTime();       // asks again
    static void SetTime(DateTime serverTime); // the answer, in UTC
};

} // namespace Kwy

#pragma once

#include "base/Database.h"

namespace Kwy::LocalBackend {

// The machine's clock, but it never runs backwards: after it was set ahead and back again, a
// training might else take years to end. It goes on from the latest moment that was.
class RisingClock {
public:
    explicit RisingClock(Database& db);

    DateTime Read(DateTime machine); // in UTC, both
    void Keep(Database& db);         // for the next start, inside a transaction

private:
    std::int64_t latest = 0, ahead = 0; // ticks
    std::int64_t kept = 0, keptAhead = 0;
};

} // namespace Kwy::LocalBackend

#include "base/Ids.h"

#include "base/Clock.h"
#include "base/Random.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>

namespace Kwy {

std::string IdempotencyUniqueIdGenerator::UtcNowTicks() {
    static std::atomic<std::int64_t> last = DeviceClock::UtcNow().ticks;
    std::int64_t before = last, next;
    do
        next = std::max(DeviceClock::UtcNow().ticks, before + 1);
    while (!last.compare_exchange_weak(before, next));
    return std::to_string(next);
}

std::string NewId() {
    const std::uint64_t high = NewSeed();
    return fmt::format("{:016x}{:016x}", high, NewSeed());
}

std::string IntToGuid(std::uint32_t value) {
    return fmt::format("{:08x}-0000-0000-0000-000000000000", value);
}

std::string AddAntiCacheParameter() {
    return fmt::format("?t={}{}", DeviceClock::UtcNow().ticks,
                       Random().Between(1'000'000, 7'999'999));
}

} // namespace Kwy

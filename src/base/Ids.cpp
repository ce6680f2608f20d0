#include "base/Ids.h"

#include "base/Clock.h"
#include "base/Formats.h"
#include "base/PerRun.h"
#include "base/Random.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <optional>

namespace Kwy {

namespace {

PerRun<std::optional<Random>> seededIds;

} // namespace

std::string IdempotencyUniqueIdGenerator::UtcNowTicks() {
    static std::atomic<std::int64_t> last = DeviceClock::UtcNow().ticks;
    std::int64_t before = last, next;
    do
        next = std::max(DeviceClock::UtcNow().ticks, before + 1);
    while (!last.compare_exchange_weak(before, next));
    return std::to_string(next);
}

std::string NewId() {
    if (std::optional<Random>& random = *seededIds) {
        const std::uint64_t high = random->Bits();
        return fmt::format("{:016x}{:016x}", high, random->Bits());
    }
    const std::vector<std::uint8_t> bytes = SecureBytes(16);
    return Hex({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string IntToGuid(std::uint32_t value) {
    return fmt::format("{:08x}-0000-0000-0000-000000000000", value);
}

std::string AddAntiCacheParameter() {
    return fmt::format("?t={}{}", DeviceClock::UtcNow().ticks,
                       Random(NewSeed()).Between(1'000'000, 7'999'999));
}

std::uint64_t NewSeed() {
    std::optional<Random>& random = *seededIds;
    return random ? random->Bits() : Random().Bits();
}

void SeedIds(std::uint64_t seed) {
    *seededIds = Random(seed);
}

} // namespace Kwy

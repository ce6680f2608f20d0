#pragma once

#include <cstdint>
#include <cstdlib>

namespace Kwy {

// Part of the seeds that tests give their games and backends. So these draw the same numbers each
// time, and others with `KWY_SEED=7 ./check`. Simulations have seeds of their own.
inline std::uint64_t TestSeed() {
    const char* seed = std::getenv("KWY_SEED");
    return seed ? std::strtoull(seed, nullptr, 10) * 1'000'000 : 0;
}

} // namespace Kwy

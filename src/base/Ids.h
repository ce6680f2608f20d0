#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Ticks of the device clock, moved on where needed: never the same twice in a run.
std::int64_t UniqueTicks();

// Names for requests that must not be repeated: each is a larger number than the one before, also
// when several threads ask at once.
namespace IdempotencyUniqueIdGenerator {
std::string UtcNowTicks();
}

// 128 random bits as 32 lower-case hexadecimal digits.
std::string NewId();

// For a source of random numbers that nobody else needs to foresee.
std::uint64_t NewSeed();

// For simulations, in this run only: ids and seeds that follow from a seed.
void SeedIds(std::uint64_t seed);

} // namespace Kwy

#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Names for requests that must not be repeated: each is a larger number than the one before, also
// when several threads ask at once.
namespace IdempotencyUniqueIdGenerator {
std::string UtcNowTicks();
}

// 128 random bits as 32 lower-case hexadecimal digits.
std::string NewId();

// The value as the first of the five groups: "00000100-0000-0000-0000-000000000000".
std::string IntToGuid(std::uint32_t value);

// Behind an address, so that no cache on the way answers in place of its server.
std::string AddAntiCacheParameter();

// For a source of random numbers that nobody else needs to foresee.
std::uint64_t NewSeed();

// For simulations, in this run only: ids and seeds that follow from a seed.
void SeedIds(std::uint64_t seed);

} // namespace Kwy

#pragma once

#include <cstdint>
#include <string>

namespace Kwy {

// Keys for requests that must not be carried out twice: each is a larger number than the one
// before, also when several threads ask at once.
namespace IdempotencyUniqueIdGenerator {
std::string UtcNowTicks();
}

// 128 random bits as 32 lower-case hexadecimal digits.
std::string NewId();

// The value as the first of the five groups: "00000100-0000-0000-0000-000000000000".
std::string IntToGuid(std::uint32_t value);

// To be added to an address, so that the server answers and no cache in between.
std::string AddAntiCacheParameter();

} // namespace Kwy

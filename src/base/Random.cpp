#include "base/Random.h"

#include "base/Errors.h"
#include "base/PerRun.h"

#include <openssl/rand.h>

#include <algorithm>
#include <optional>

namespace Kwy {

static PerRun<std::optional<Random>> seeds;

std::uint64_t NewSeed() {
    if (std::optional<Random>& seeded = *seeds)
        return seeded->Bits();
    std::uint64_t seed = 0;
    std::ranges::copy(SecureBytes(sizeof seed), reinterpret_cast<std::uint8_t*>(&seed));
    return seed;
}

Random::Random() : state(NewSeed()) {}

Random::Random(std::uint64_t seed) : state(seed) {}

// SplitMix64: one number of state, every seed a good one.
std::uint64_t Random::Bits() {
    state += 0x9E3779B97F4A7C15;
    std::uint64_t bits = state;
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
    return bits ^ (bits >> 31);
}

float Random::Between(float low, float high) {
    constexpr std::uint64_t STEPS = (1 << 24) - 1; // as many as a float can tell apart
    const double share = double(Bits() >> 40) / STEPS;
    return float(low + (double(high) - low) * share);
}

int Random::Between(int low, int high) {
    if (low > high)
        std::swap(low, high);
    return int(low + std::int64_t(Index(std::size_t(std::int64_t(high) - low + 1))));
}

double Random::Share() {
    return double(Bits() >> 11) / double(std::uint64_t(1) << 53);
}

std::size_t Random::Index(std::size_t count) {
    ASSERT(count > 0, "Random::Index - nothing to choose from");
    return std::size_t((unsigned __int128)(Bits())*count >> 64);
}

void SeedRun(std::uint64_t seed) {
    *seeds = Random(seed);
}

std::vector<std::uint8_t> SecureBytes(std::size_t count) {
    std::vector<std::uint8_t> bytes(count);
    if (RAND_bytes(bytes.data(), int(count)) != 1)
        throw Error("SecureBytes - the system gave no random bytes");
    return bytes;
}

} // namespace Kwy

#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace Kwy {

// A source of random numbers for one use: the race, the scenery, the rewards. The same seed gives
// the same numbers on every machine, which the distributions of the standard library do not
// promise.
class Random {
public:
    Random(); // from a NewSeed()
    explicit Random(std::uint64_t seed);

    std::uint64_t Bits();
    float Between(float low, float high); // both ends included
    int Between(int low, int high);       // both ends included
    double Share();                       // from 0 to just below 1
    std::size_t Index(std::size_t count); // below count, which must not be 0
    bool Chance(double probability) { return Share() < probability; }

    template <typename T>
    const T& Choice(const std::vector<T>& items) {
        return items[Index(items.size())];
    }
    template <typename T>
    void Shuffle(std::vector<T>& items) {
        for (std::size_t left = items.size(); left > 1; --left)
            std::swap(items[left - 1], items[Index(left)]);
    }

    // To go on later with the same numbers.
    std::uint64_t State() const { return state; }

private:
    std::uint64_t state;
};

// From the system, or after SeedRun() from that seed.
std::uint64_t NewSeed();

// For tests and simulations: from now on each Random() and NewId() of this run follows from the
// seed. Other threads have runs of their own.
void SeedRun(std::uint64_t seed);

// From the system, for secrets. Throws an Error if it has none.
std::vector<std::uint8_t> SecureBytes(std::size_t count);

} // namespace Kwy

#pragma once

#include <cstddef>
#include <functional>
#include <vector>

namespace Kwy {

// The random numbers for packs and markets, drawn in a fixed order. Bike parts have their own.
struct Chance {
    static Chance& Current(); // that of the run

    std::function<double()> share; // from 0 to 1; tests replace it

    double Roll() { return 100 * share(); } // in percent
    float Between(float low, float high) { return float(low + (high - low) * share()); }
    std::size_t Index(std::size_t count); // a random index below `count`, which must not be 0
    template <typename T>
    const T& Choice(const std::vector<T>& items) {
        return items[Index(items.size())];
    }
};

} // namespace Kwy

#pragma once

#include <cstddef>
#include <functional>
#include <vector>

namespace Kwy {

// Luck in packs and on markets. All draws ask this one source, in the order of their steps.
struct Chance {
    static Chance& Current(); // that of the run

    std::function<double()> share; // from 0 to 1; a test puts its own in its place

    double Roll() { return 100 * share(); } // in percent
    float Between(float low, float high) { return float(low + (high - low) * share()); }
    std::size_t Index(std::size_t count); // below count, which must not be 0
    template <typename T>
    const T& Choice(const std::vector<T>& items) {
        return items[Index(items.size())];
    }
};

} // namespace Kwy

#pragma once

#include "base/PerRun.h"

#include <cmath>
#include <cstdint>

namespace Kwy {

// The factors of the price for ending a wait at once: long waits cost less for each second than
// short ones. The backend sends the factors and uses the same formula, in the same steps with 32
// bits.
struct SpeedUpFactors {
    float A = 0.0443f, B = 0.7558f, C = 1;

    std::int64_t Multiplier(float secondsLeft) const {
        return std::int64_t(std::floor(A * std::pow(secondsLeft, B) + C));
    }

    static inline PerRun<SpeedUpFactors> Current;
};

} // namespace Kwy

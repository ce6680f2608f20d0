#pragma once

#include "base/PerRun.h"

#include <cmath>
#include <cstdint>

namespace Kwy {

// What the price of ending a wait at once is multiplied by. Long waits cost less a second than
// short ones. The backend names the factors, and reckons the fee by the same formula in the same
// 32-bit steps.
struct SpeedUpFactors {
    float A = 0.0443f, B = 0.7558f, C = 1;

    std::int64_t Multiplier(float secondsLeft) const {
        return std::int64_t(std::floor(A * std::pow(secondsLeft, B) + C));
    }

    static inline PerRun<SpeedUpFactors> Current;
};

} // namespace Kwy

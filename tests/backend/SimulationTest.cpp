#include "backend/Simulation.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(BackendSimulation, LosesNothingAndDoublesNothing) {
    for (std::uint64_t seed = 1; seed <= 200; ++seed)
        if (const std::string difference = SimulateBackend(seed); !difference.empty())
            FAIL() << difference;
}

} // namespace Kwy

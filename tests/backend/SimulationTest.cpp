#include "backend/Simulation.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(BackendSimulation, LosesNothingAndDoublesNothing) {
    for (std::uint64_t seed = 1; seed <= 200; ++seed)
        ASSERT_EQ(SimulateBackend(seed), "");
}

} // namespace Kwy

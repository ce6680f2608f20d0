#include "backend/Simulation.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(BackendSimulation, LosesNothingAndDoublesNothing) {
    for (std::uint64_t seed = 1; seed <= 200; ++seed)
        if (const std::string difference = SimulateBackend(seed); !difference.empty())
            FAIL() << difference;
}

// Else no difference could be reproduced.
TEST(BackendSimulation, GivesTheSameRunForTheSameSeed) {
    for (const std::uint64_t seed : {1, 2, 3}) {
        std::string first, second;
        SimulateBackend(seed, &first);
        SimulateBackend(seed, &second);
        EXPECT_FALSE(first.empty());
        EXPECT_EQ(first, second);
    }
}

} // namespace Kwy

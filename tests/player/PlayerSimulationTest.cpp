#include "player/PlayerSimulation.h"

#include <gtest/gtest.h>

namespace Kwy {

// Four ranges of seeds, which run side by side.
struct PlayerSimulation : testing::TestWithParam<std::uint64_t> {};
INSTANTIATE_TEST_SUITE_P(Seeds, PlayerSimulation, testing::Values(1, 26, 51, 76));

TEST_P(PlayerSimulation, LosesNothingAndDoublesNothing) {
    for (std::uint64_t seed = GetParam(); seed < GetParam() + 25; ++seed)
        if (const std::string difference = SimulatePlayers(seed); !difference.empty())
            FAIL() << difference;
}

// Else no difference could be reproduced.
TEST(PlayerSimulationAgain, GivesTheSameRunForTheSameSeed) {
    std::string first, second;
    SimulatePlayers(3, &first);
    SimulatePlayers(3, &second);
    EXPECT_FALSE(first.empty());
    EXPECT_EQ(first, second);
}

} // namespace Kwy

#include "base/Find.h"
#include "deeds/Sweep.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy {

// A few cuts of what he has paid money for, and the deaths of a phone on the way to what an event
// brings. `./bench deeds` makes all cuts of all deeds.
struct Cuts {
    const char* deed;
    std::string_view trouble;
    int every;
};
const Cuts CUTS[] = {{"coins for money", "death", 14},
                     {"offer for money", "death", 14},
                     // Who does not see what he has paid for pays again.
                     {"coins for money", "long-tunnel", 7},
                     {"training", "long-tunnel", 5},
                     // Who is not told of his victory rides on for nothing.
                     {"race of the day", "tunnel", 8},
                     {"race of a hunt", "death", 2},
                     {"race of a workshop", "death", 2},
                     {"race with a star", "death", 2},
                     {"race of a cup", "death", 2},
                     {"hunt's pack", "death", 2},
                     {"hunt's pack", "saving-death", 6},
                     {"workshop's parts", "death", 2},
                     {"star of an event", "death", 2},
                     {"cup's rewards", "death", 2}};

struct Deeds : testing::TestWithParam<Cuts> {};
INSTANTIATE_TEST_SUITE_P(Of, Deeds, testing::ValuesIn(CUTS), [](const auto& info) {
    std::string name = std::string(info.param.deed) + "_" + std::string(info.param.trouble);
    std::erase_if(name, [](char letter) { return letter == '\''; });
    std::ranges::replace_if(
        name, [](char letter) { return letter == ' ' || letter == '-'; }, '_');
    return name;
});

TEST_P(Deeds, AreFair) {
    const auto& [name, trouble, every] = GetParam();
    DeedGame hub;
    const DeedRow* deed = FindWhere(
        AllDeedRows(), [&](const DeedRow& row) { return std::string_view(row.name) == name; });
    ASSERT_TRUE(deed);
    const SweepResult result =
        Sweep(hub, *deed, {.trouble = trouble, .every = every, .sideBySide = 2});
    EXPECT_GT(result.cuts, 0);
    EXPECT_EQ(result.unfair, 0);
}

} // namespace Kwy

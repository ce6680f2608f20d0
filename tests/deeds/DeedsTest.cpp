#include "deeds/Sweep.h"

#include <gtest/gtest.h>

namespace Kwy {

// A few cuts of the deeds for money; `./bench deeds` makes all cuts of all deeds, and knows of
// offers for money that still hide for a while after a long tunnel.
TEST(Deeds, ForMoneyAreFair) {
    constexpr struct {
        std::string_view deed, trouble;
        int every;
    } CASES[] = {{"coins for money", "death", 14},
                 {"offer for money", "death", 14},
                 // Who does not see what he has paid for pays again.
                 {"coins for money", "long-tunnel", 7}};
    DeedGame hub;
    for (const auto& [name, trouble, every] : CASES)
        for (const DeedRow& deed : AllDeedRows()) {
            if (deed.name != name)
                continue;
            const SweepResult result =
                Sweep(hub, deed, {.trouble = trouble, .every = every, .sideBySide = 2});
            EXPECT_GT(result.cuts, 0) << name;
            EXPECT_EQ(result.unfair, 0) << name;
        }
}

} // namespace Kwy

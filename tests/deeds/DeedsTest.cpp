#include "deeds/Sweep.h"

#include <gtest/gtest.h>

namespace Kwy {

// A few cuts of the deeds for money; `./bench deeds` makes all cuts of all deeds. Once somebody has
// paid, a minute without a network is enough to make him pay again if he does not see what has
// come.
TEST(Deeds, ForMoneyAreFair) {
    DeedGame hub;
    for (const DeedRow& deed : AllDeedRows())
        for (const char* trouble : {"death", "long-tunnel"}) {
            if (!std::string_view(deed.name).ends_with("for money"))
                continue;
            const SweepResult result =
                Sweep(hub, deed, {.trouble = trouble, .every = 7, .sideBySide = 2});
            EXPECT_GT(result.cuts, 0) << deed.name;
            EXPECT_EQ(result.unfair, 0) << deed.name;
        }
}

} // namespace Kwy

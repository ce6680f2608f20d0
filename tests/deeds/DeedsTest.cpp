#include "deeds/Sweep.h"

#include <gtest/gtest.h>

namespace Kwy {

// `./bench deeds` makes all cuts of all deeds.
TEST(Deeds, ForMoneyAreFair) {
    DeedGame hub;
    for (const DeedRow& deed : AllDeedRows())
        if (std::string_view(deed.name).find("money") != std::string_view::npos) {
            const SweepResult result = Sweep(hub, deed, {.every = 25, .sideBySide = 2});
            EXPECT_GT(result.cuts, 0);
            EXPECT_EQ(result.unfair, 0) << deed.name;
        }
}

} // namespace Kwy

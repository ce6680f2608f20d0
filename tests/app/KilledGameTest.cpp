#include "app/Damages.h"
#include "app/Deeds.h"

#include <gtest/gtest.h>

namespace Kwy {

// The real game is killed while it writes, as a phone does it: with SIGKILL, so its files stay as
// they were at that moment. `./bench kills 100` does so a hundred times for each deed, and `./bench
// damages` spoils each of its files.
TEST(KilledGame, HasPaidOnceWhenItStartsAgain) {
    const KilledDeed reward(AllDeeds().front());
    EXPECT_NE(reward.Before(), reward.After());
    for (const double seconds : {0.001, 0.012})
        EXPECT_EQ(reward.Kill(seconds), "") << seconds << " s, wanted " << reward.After();
    EXPECT_EQ(StartDamaged(reward.Machine(), "backend.sqlite", Damage::EMPTIED), reward.Before());
}

} // namespace Kwy

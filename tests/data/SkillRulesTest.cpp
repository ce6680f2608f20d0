#include "data/SkillRules.h"

#include <gtest/gtest.h>

using namespace Kwy;

TEST(SkillRules, StrongerRidersAreFasterAndSaveEnergy) {
    struct Case {
        float effect, difficulty, speed, energy;
    };
    const Case cases[] = {
        {300, 1, 1.6f, 0.4f},
        {0, 1, 0.4f, 1.6f},
        {150, 1, 1, 1},
        {150, 1.25f, 1.25f, 0.8f}, // a rival of a later season
    };
    for (const Case& c : cases) {
        EXPECT_FLOAT_EQ(SkillSpeedFactor(c.effect, 300, c.difficulty), c.speed);
        EXPECT_FLOAT_EQ(SkillEnergyFactor(c.effect, 300, c.difficulty), c.energy);
    }
}

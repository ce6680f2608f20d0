#include "player/EditorOnlyPlayerLastStepsFetcher.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(LastSteps, StandTogetherWhereverTheyTookTheSameTime) {
    EXPECT_EQ(EditorOnlyPlayerLastStepsFetcher::ReportOf(
                  {"Launch(00:01);Shop(02:10)", "Launch(00:02)", "Launch(00:05);Shop(09:59)"}),
              "Launch;Shop (2)\n\tLaunch(00:01);Shop(02:10)\n\tLaunch(00:05);Shop(09:59)\n"
              "Launch (1)\n\tLaunch(00:02)\n");
}

} // namespace Kwy

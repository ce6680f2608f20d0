#include "career/SeasonPlayer.h"

namespace Kwy {
namespace {

// The first race from the hub to its reward by taps alone, on a phone that dies twice on the way.
TEST(SeasonPlayer, WinsTheFirstRaceAndIsPaidOnce) {
    std::string lines = SeasonPlayer::Heading();
    SeasonPlayer player(1, [&lines](const std::string& line) { lines += "\n" + line; });
    player.DieAt({SeasonPlayer::Moment::RESULT_OPEN, SeasonPlayer::Moment::PAYING});
    EXPECT_NO_THROW(player.RideRace(1, 1)) << lines;
    EXPECT_TRUE(player.HasWon(1, 1));
}

} // namespace
} // namespace Kwy

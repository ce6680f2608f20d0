#include "app/startup/HomeGame.h"

#include "base/Clock.h"
#include "runtime/Globals.h"

#include <gtest/gtest.h>

namespace Kwy {

TEST(HomeGame, BeginsAnewForWhoWasAwayForLong) {
    struct Case {
        const char* what;
        double minutesAway;
        bool isRacing, beginsAnew;
    };
    const Case CASES[] = {
        {"a message", 0.2, false, false},        {"a coffee", 29, false, false},
        {"a night", 9 * 60, false, true},        {"a clock that was set back", -60, false, true},
        {"a corrected one", -0.1, false, false}, {"a race that waits", 9 * 60, true, false},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.what);
        HomeGame game(nullptr, HomeGame::Progress::ENDS);
        const DateTime begin = DeviceClock::UtcNow();
        DeviceClock::SetSource([begin] { return begin; });
        SetRaceIsRunning(c.isRacing);
        game.TheApp().Frame(0.1);
        game.TheApp().Pause(true);
        DeviceClock::SetSource([=] { return begin + TimeSpan::FromMinutes(c.minutesAway); });
        game.TheApp().Pause(false);
        EXPECT_EQ(game.BeginsAnew(), c.beginsAnew);
        EXPECT_EQ(game.TheApp().IsQuitting(), c.beginsAnew);
        SetRaceIsRunning(false); // the player has seen the race's result
        game.TheApp().Frame(0.1);
        EXPECT_EQ(game.BeginsAnew(), c.beginsAnew || c.isRacing);
    }
}

// The player closes his laptop during the game, and the window gets no event.
TEST(HomeGame, BeginsAnewAfterANightOfTheComputer) {
    HomeGame game(nullptr, HomeGame::Progress::ENDS);
    game.TheApp().Frame(0.1);
    EXPECT_FALSE(game.BeginsAnew());
    game.TheApp().Frame(9 * 60 * 60);
    EXPECT_TRUE(game.BeginsAnew());
}

// Or he would have no new daily tasks after a week.
TEST(HomeGame, BeginsAnewAfterADayInAnOpenWindow) {
    HomeGame game(nullptr, HomeGame::Progress::ENDS);
    SetRaceIsRunning(true);
    for (int hour = 0; hour < 25; ++hour)
        game.TheApp().Frame(60 * 60);
    EXPECT_FALSE(game.BeginsAnew());
    SetRaceIsRunning(false);
    game.TheApp().Pause(true); // another window covers the game
    game.TheApp().Frame(0.1);
    EXPECT_FALSE(game.BeginsAnew()) << "nobody is there";
    game.TheApp().Pause(false);
    EXPECT_TRUE(game.BeginsAnew());
    EXPECT_TRUE(game.TheApp().IsQuitting());
}

} // namespace Kwy

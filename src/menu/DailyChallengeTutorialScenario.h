#pragma once

#include "base/PerRun.h"

namespace Kwy {

// The lesson that leads to the first daily challenge and, after its race, explains the ranking. Its
// flags are kept during the race. While the lesson runs, the race costs nothing, is short, and the
// opponents let the player win.
struct DailyChallengeTutorialScenario {
    static inline PerRun<bool> TutorialStarted, WentToGameplay, SecondPartOfTutorialStarted;

    // Reports how far players get in the lesson. Steps without a name report nothing.
    static void SendAnalyticsEvent(int step);
    static constexpr int RIDE_TAPPED = 5, AFTER_LOADING = -10,
                         RACE_CONTINUED = -11; // after the race's result
};

} // namespace Kwy

#pragma once

#include "base/PerRun.h"

namespace Kwy {

// The lesson that leads to the first daily challenge and, after its race, explains the ranking. Its
// flags live through the race. While it runs, the start is free, the road is short, and the others
// let the player go.
struct DailyChallengeTutorialScenario {
    static inline PerRun<bool> TutorialStarted, WentToGameplay, SecondPartOfTutorialStarted;

    // Tells how far players get in it; most steps have no name and tell nothing.
    static void SendAnalyticsEvent(int step);
    static constexpr int RIDE_TAPPED = 5, AFTER_LOADING = -10,
                         RACE_CONTINUED = -11; // on the way through the race
};

} // namespace Kwy

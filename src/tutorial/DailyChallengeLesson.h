#pragma once // open to all folders

#include "base/PerRun.h"

namespace Kwy {

// The lesson that leads to the first daily challenge and, after its race, explains the ranking. Its
// flags live through the race. While it runs, the start is free and the road is short.
struct DailyChallengeTutorialScenario {
    static inline PerRun<bool> TutorialStarted, WentToGameplay, SecondPartOfTutorialStarted;
};

} // namespace Kwy

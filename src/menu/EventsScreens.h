#pragma once

#include "base/PerRun.h"

// Whoever sends the player to the events screen may ask for a window there: the next entry shows
// it. The wishes live through changes of scene.
namespace Kwy::EventsScreens {

inline const PerRun<bool> ScrollToPackEventWindow, ScrollToBikePartsEventWindow,
    ScrollToDailyChallengeWindow, ScrollToWeeklyEventWindow, ScrollToOneDayEventWindow,
    ScrollToCyclistEventWindow,
    ScrollToCupWindow[2];                     // one for each slot
inline const PerRun<int> CURRENT_CONTENT{-1}; // the page that was shown last

void Show(const PerRun<bool>& window);
// To the challenge of today. While yesterday's still has a reward, that comes first.
void GoToDailyChallenge();

} // namespace Kwy::EventsScreens

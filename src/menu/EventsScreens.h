#pragma once

#include "base/PerRun.h"

// Flags to raise before a change to the events screen: it then opens that window. They survive
// changes of scene.
namespace Kwy::EventsScreens {

inline const PerRun<bool> ScrollToPackEventWindow, ScrollToBikePartsEventWindow,
    ScrollToDailyChallengeWindow, ScrollToWeeklyEventWindow, ScrollToOneDayEventWindow,
    ScrollToCyclistEventWindow,
    ScrollToCupWindow[2]; // one for each slot
// The kind of event that was shown last, by its EventWindow::order.
inline const PerRun<int> CURRENT_CONTENT{-1};

void Show(const PerRun<bool>& window);
// Opens today's challenge, or yesterday's while its reward is unclaimed.
void GoToDailyChallenge();

} // namespace Kwy::EventsScreens

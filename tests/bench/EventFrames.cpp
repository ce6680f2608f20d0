#include "Figure.h"
#include "HubWindow.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"

#include <algorithm>
#include <initializer_list>

namespace Kwy {
namespace {

constexpr int MOST_TAPS = 7; // as many pages follow the first

// Opens a screen of special events from the hub while they run, and then taps these buttons, each
// as long as it is there.
double LongestFrameOf(const char* screen, std::initializer_list<const char*> buttons = {}) {
    HubWindow hub;
    PlayerState().SetXP(400); // they begin at level 5
    MultiplayerStateData& state = MultiplayerState();
    const bool isSecondCup = !state.CompetitionEventIsOngoing(false);
    state.UpdateCompetitionEventData(isSecondCup);
    state.IsPlayingCompetitionEventSecondSlot = isSecondCup;
    state.UpdateCyclistEventData();
    hub.LongestFrameAfter([] {}); // comes to rest
    double longest = hub.LongestFrameTo(screen);
    for (const char* id : buttons)
        for (int taps = 0; taps < MOST_TAPS; ++taps) {
            Object* button = hub.Game().ById(id);
            if (!button || !button->IsActive())
                break;
            longest = std::max(
                longest, hub.LongestFrameAfter([&] { button->Get<Button>()->clicked.Raise(); }));
        }
    return longest;
}

FIGURE("longest frame, EventsScreen", "ms") { // with each page once
    return LongestFrameOf(KWYScreenManager::EventsScreen, {"RightArrow"});
}
LONG_FIGURE("longest frame, SpecialEventsScreen", "ms") { // with each ranking
    return LongestFrameOf(KWYScreenManager::SpecialEventsScreen, {"sprintTab", "mountainTab"});
}
FIGURE("longest frame, CyclistEventScreen", "ms") { // with the team
    return LongestFrameOf(KWYScreenManager::CyclistEventScreen, {"startButton"});
}

} // namespace
} // namespace Kwy

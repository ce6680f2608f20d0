#include "Figure.h"
#include "HubWindow.h"
#include "app/hub/KWYScreenManager.h"
#include "data/GameDataManager.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

// What a player feels who opens a screen of special events from the hub while they run.
double LongestFrameOf(const char* screen) {
    HubWindow hub;
    GameDataManager::Instance().PlayerStateData().SetXP(400); // they begin at level 5
    MultiplayerStateData& state = GameDataManager::Instance().MultiplayerStateData();
    const bool isSecondCup = !state.CompetitionEventIsOngoing(false);
    state.UpdateCompetitionEventData(isSecondCup);
    state.IsPlayingCompetitionEventSecondSlot = isSecondCup;
    state.UpdateCyclistEventData();
    hub.LongestFrameAfter([] {}); // comes to rest
    return hub.LongestFrameTo(screen);
}

FIGURE("longest frame, EventsScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::EventsScreen);
}
FIGURE("longest frame, SpecialEventsScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::SpecialEventsScreen);
}
FIGURE("longest frame, CyclistEventScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::CyclistEventScreen);
}

} // namespace
} // namespace Kwy

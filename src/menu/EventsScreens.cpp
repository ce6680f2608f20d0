#include "menu/EventsScreens.h"

#include "menu/KWYScreenManager.h"
#include "player/MultiplayerStateData.h"

namespace Kwy {

void EventsScreens::Show(const PerRun<bool>& window) {
    *window = true;
    if (const auto menu = KWYScreenManager::Instance())
        menu->GoTo(KWYScreenManager::EventsScreen);
}

void EventsScreens::GoToDailyChallenge() {
    MultiplayerState().UpdateRecord(MultiplayerStateData::DAILY_CHALLENGE);
    if (MultiplayerState().IsOver(MultiplayerStateData::DAILY_CHALLENGE))
        Show(ScrollToDailyChallengeWindow);
    else if (const auto menu = KWYScreenManager::Instance())
        menu->GoTo(KWYScreenManager::DailyChallengeScreen);
}

} // namespace Kwy

#include "Figure.h"
#include "HubWindow.h"
#include "career/CareerResultsPopup.h"
#include "career/ReachedStage.h"
#include "menu/KWYScreenManager.h"

namespace Kwy {
namespace {

// Opens a screen from the hub, in a career so far on that every screen is full.
double LongestFrameOf(const char* screen) {
    HubWindow hub;
    ReachStage(1, 1002, 4, 3);
    hub.LongestFrameAfter([] {}); // comes to rest
    return hub.LongestFrameTo(screen);
}

FIGURE("longest frame, CareerScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::CareerScreen);
}
FIGURE("longest frame, StageScreen", "ms") { // with eight cards
    return LongestFrameOf(KWYScreenManager::StageScreen);
}
FIGURE("longest frame, SettingsScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::SettingsScreen);
}

FIGURE("longest frame, DailyTasksScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::DailyTasksScreen);
}
FIGURE("longest frame, WheelOfFortuneScreen", "ms") {
    return LongestFrameOf(KWYScreenManager::WheelOfFortuneScreen);
}
FIGURE("longest frame, ClaimDailyRewardModal", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {});
    return hub.LongestFrameAfter(
        [] { KWYScreenManager::Instance()->OpenInteractiveElement("ClaimDailyRewardModal"); });
}

FIGURE("longest frame, CareerResultsPopup", "ms") {
    HubWindow hub;
    FinishStage(8);
    hub.Game().LoadScene("MainMenu");
    while (!KWYScreenManager::Instance() ||
           !KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::StageScreen))
        hub.Frame();
    for (int frame = 0; frame < 60; ++frame) // the result follows the stages after 1.5 s
        hub.Frame();
    if (hub.Game().Find<CareerResultsPopup>())
        throw Error("the result was there too early to be measured");
    const double longest = hub.LongestFrameAfter([] {});
    if (!hub.Game().Find<CareerResultsPopup>())
        throw Error("the result does not come");
    return longest;
}

} // namespace
} // namespace Kwy

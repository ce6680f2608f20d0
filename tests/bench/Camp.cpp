#include "Figure.h"
#include "HubWindow.h"
#include "base/Clock.h"
#include "camp/CampDataHandler.h"
#include "menu/KWYScreenManager.h"
#include "menu/Neighbours.h"
#include "runtime/Globals.h"

namespace Kwy {
namespace {

FIGURE("longest frame, MainMenu with eight houses", "ms") {
    HubWindow hub;
    hub.LongestFrameTo("TeamManagment");
    return hub.LongestFrameAfter([&hub] { hub.Game().LoadScene(Globals::OUTGAME_SCENE_NAME); });
}

FIGURE("longest frame, UpgradePopup", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {}); // comes to rest
    return hub.LongestFrameAfter([] { Neighbours::GoToCamp("hangar"); });
}

FIGURE("longest frame, SponsorsScreen", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {});
    return hub.LongestFrameTo("SponsorsScreen");
}

FIGURE("longest frame, TECH", "ms") {
    HubWindow hub;
    CampBuilder::TheCamp()->UnlockBuilding("barracks", {}, {});
    hub.LongestFrameTo("TeamManagment");
    return hub.LongestFrameAfter([] { KWYScreenManager::Instance()->ToTeam(3); });
}

// All levels of the catalogue read, and their state. What the backend answers comes later.
FIGURE("camp ready", "ms") {
    HubWindow hub;
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        const double begin = MeasuredSeconds();
        const auto camp = std::make_shared<CampBuilder::CampDataHandler>();
        camp->InitializeCampData();
        times.push_back((MeasuredSeconds() - begin) * 1000);
        hub.Frame();
    }
    return Median(times);
}

} // namespace
} // namespace Kwy

#include "Figure.h"
#include "HubWindow.h"
#include "base/Clock.h"
#include "career/CareerStateData.h"
#include "career/CareerTeamController.h"
#include "career/StagesScreen.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "menu/KWYScreenManager.h"
#include "team/BikeManager.h"
#include "team/RiderSelectionFilters.h"
#include "team/TeamManagmentScreen.h"

namespace Kwy {
namespace {

FIGURE("longest frame, TeamManagment", "ms") {
    HubWindow hub;
    hub.LongestFrameAfter([] {}); // comes to rest
    return hub.LongestFrameTo("TeamManagment");
}

FIGURE("longest frame, CyclistDetailScreen", "ms") {
    HubWindow hub;
    hub.LongestFrameTo("TeamManagment");
    return hub.LongestFrameAfter(
        [] { TeamManagmentScreen::ShowCyclistDetailScreenByCyclistId(1); });
}

void Give200Bikes() {
    std::vector<NewBike> bikes;
    const auto& rows = GameDataManager::Instance().BikesStaticDataList;
    for (int i = 0; i < 200; ++i)
        bikes.push_back({rows[std::size_t(i) % rows.size()], BikeManager::NewGeneratedId()});
    BikeManager::Instance().CreateNewBikesData(bikes, {}, {});
}

FIGURE("200 riders and 200 bikes in order", "ms") {
    HubWindow hub;
    hub.LongestFrameTo("TeamManagment");
    hub.GiveAllRiders();
    Give200Bikes();
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        const double begin = MeasuredSeconds();
        for (RiderSelectionFilters* list : hub.Game().FindAll<RiderSelectionFilters>(true))
            list->ResetData();
        times.push_back((MeasuredSeconds() - begin) * 1000);
    }
    return Median(times);
}

// His best five are too weak, so for each place the game looks for help among his riders and in the
// shop.
double MillisecondsToAdvise(std::size_t riders) {
    HubWindow hub;
    ItemsCollection items{{Globals::SOFT_KEY, 1000000}};
    for (const auto& rider : ItemDatabase::Instance().GetCyclistsList())
        if (items.Size() <= riders)
            items[rider->Label()] = 1;
    hub.Give(std::move(items));
    Give200Bikes();
    hub.LongestFrameTo(KWYScreenManager::StageScreen);
    hub.Game().Find<StagesScreen>()->ShowTeam();
    Career().GetSelectedStage()->StaticData->RecommendedRiderValueSeason1 = 1000;
    CareerTeamController& team = *hub.Game().Find<CareerTeamController>();
    for (int tap = 0; tap < 10; ++tap)
        team.AutofindTapped(tap % 5);
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        const double begin = MeasuredSeconds();
        team.Build();
        times.push_back((MeasuredSeconds() - begin) * 1000);
    }
    return Median(times);
}

FIGURE("team for a stage, 200 riders and 200 bikes", "ms") {
    return MillisecondsToAdvise(200);
}
FIGURE("team for a stage, 100 riders and 200 bikes", "ms") { // and packs with the others
    return MillisecondsToAdvise(100);
}

} // namespace
} // namespace Kwy

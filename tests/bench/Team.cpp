#include "Figure.h"
#include "HubWindow.h"
#include "base/Clock.h"
#include "data/GameDataManager.h"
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

FIGURE("200 riders and 200 bikes in order", "ms") {
    HubWindow hub;
    hub.LongestFrameTo("TeamManagment");
    hub.GiveAllRiders();
    std::vector<NewBike> bikes;
    const auto& rows = GameDataManager::Instance().BikesStaticDataList;
    for (int i = 0; i < 200; ++i)
        bikes.push_back({rows[std::size_t(i) % rows.size()], BikeManager::NewGeneratedId()});
    BikeManager::Instance().CreateNewBikesData(bikes, {}, {});
    std::vector<double> times;
    for (int i = 0; i < 20; ++i) {
        const double begin = MeasuredSeconds();
        for (RiderSelectionFilters* list : hub.Game().FindAll<RiderSelectionFilters>(true))
            list->ResetData();
        times.push_back((MeasuredSeconds() - begin) * 1000);
    }
    return Median(times);
}

} // namespace
} // namespace Kwy

#include "data/GameDataManager.h"
#include "engine/Tour.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamData.h"
#include "ui/ScreenManager.h"

// One rider and one bike, as their player looks after them.

namespace Kwy {

static Task ShowDetails(Tour& tour, int riderId, CyclistDetailScreen::Content content) {
    const Ref<ScreenManager> screens = ScreenManager::Instance();
    const Ref<CyclistDetailScreen> screen =
        screens->Screen<CyclistDetailScreen>("CyclistDetailScreen");
    screen->Setup(std::make_shared<CyclistData>(FindCyclistStaticData(riderId)), nullptr, nullptr,
                  content);
    screens->Change(screen);
    co_await tour.Frames(60);
}

} // namespace Kwy

using namespace Kwy;
using Content = CyclistDetailScreen::Content;

TOUR_STEP("rider", 50) {
    co_await tour.Scene("RiderRoom");
    co_await ShowDetails(tour, 1, Content::Rider);
}

TOUR_STEP("rider-skills", 51) {
    co_await ShowDetails(tour, 1, Content::Skills_RiderMountain);
}

TOUR_STEP("rider-training", 52) {
    co_await ShowDetails(tour, 1, Content::Training_General);
}

TOUR_STEP("bike", 53) {
    co_await ShowDetails(tour, 1, Content::Bike);
}

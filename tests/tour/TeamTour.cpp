#include "app/startup/GameStart.h"
#include "backend/model/Transactions.h"
#include "base/PerRun.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Tour.h"
#include "engine/phone/CurlHttp.h"
#include "engine/phone/LocalFolders.h"
#include "player/PlayerInventory.h"
#include "runtime/Answer.h"
#include "team/BikeManager.h"
#include "team/CyclistDetailScreen.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"
#include "ui/ScreenManager.h"

// One rider and one bike, as their player looks after them.

namespace Kwy {

static const PerRun<std::unique_ptr<GameStart>> start;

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
    Phone::Current().http = MakeCurlHttp();
    *start = std::make_unique<GameStart>("", CacheFolder());
    App::Current().Runner().Start((*start)->Run());
    while (!(*start)->IsReady() && !(*start)->Failure())
        co_await tour.Frames(1); // a real backend takes real time, whatever the frames say
    Answer<> inventory, bikes;
    Answer<bool> trainings;
    PlayerInventory::Instance().LoadPlayerInventory(inventory, inventory);
    co_await inventory;
    BikeManager::Instance().LoadData(bikes, bikes);
    co_await bikes;
    TrainingManager::Instance().Initialize(trainings);
    co_await trainings;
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

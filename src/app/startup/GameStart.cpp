#include "app/startup/GameStart.h"

#include "app/startup/GuestStart.h"
#include "app/startup/TableDownload.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "integration/OrbituneManager.h"

namespace Kwy {

GameStart::~GameStart() = default;

Task GameStart::Run() {
    const double begin = MeasuredSeconds();
    try {
        co_await FindBackend();
        co_await Load();
    } catch (...) {
        failure = CaughtError();
    }
    isReady = !failure;
    if (failure)
        Log::Error("GameStart::Run - " + failure->FullText());
    else
        Log::Info("GameStart::Run - ready after " + FixedText(MeasuredSeconds() - begin, 1) + " s");
}

// Opening the files of the own backend takes longer than a frame.
Task GameStart::FindBackend() {
    const std::string key = Setting("ApplicationKey");
    if (place.address.empty())
        place = {Setting("BackendAddress"), key, Setting("MaintenanceAddress")};
    if (place.address.empty()) {
        co_await OnAnotherThread([&] { home = std::make_unique<HomeBackend>(key, database); });
        place = home->Place();
    }
    ConfigureBackendClient(place, cacheFolder);
}

Task GameStart::Load() {
    GuestStart guest;
    co_await guest.Run();
    failure = guest.Failure();
    if (failure)
        co_return;
    *OrbituneManager::ResourcesInitializer = guest.Catalogue();
    TableDownload tables;
    co_await tables.Run();
    failure = tables.Failure();
    if (failure)
        co_return;
    GameDataManager::Instance().Load();
    bool isOver = false;
    Component& runner = App::Current().Runner();
    ItemDatabase::Instance().LoadItemDatabase(runner.Bind([&] { isOver = true; }),
                                              runner.Bind([&](ErrorPtr error) {
                                                  failure = error;
                                                  isOver = true;
                                              }));
    co_await Until([&] { return isOver; });
}

} // namespace Kwy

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
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Answer.h"
#include "team/ActionsLevelingManager.h"
#include "team/TrainingManager.h"

namespace Kwy {

GameStart::~GameStart() = default;

Task GameStart::Run() {
    const double begin = MeasuredSeconds();
    try {
        co_await FindBackend();
        co_await Load();
    } catch (const FailedAnswer& failed) {
        failure = failed.error ? failed.error : std::make_shared<Error>("no answer");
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
    Answer<> items;
    ItemDatabase::Instance().LoadItemDatabase(items, items);
    co_await items;
    co_await LoadPlayer();
}

Task GameStart::LoadPlayer() {
    Answer<> profile, inventory;
    PlayerProfile::Instance().LoadPlayerProfile(profile, profile);
    co_await profile;
    PlayerInventory::Instance().LoadPlayerInventory(inventory, inventory);
    co_await inventory;
    GameDataManager::Instance().LoadDynamicData();
    Answer<bool> trainings;
    TrainingManager::Instance().Initialize(trainings);
    if (!co_await trainings)
        throw FailedAnswer{std::make_shared<Error>("the trainings could not be loaded")};
    ActionsLevelingManager::Instance().Init();
}

} // namespace Kwy

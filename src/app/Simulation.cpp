#include "app/Simulation.h"

#include "app/startup/BackendPlace.h"
#include "app/startup/TableDownload.h"
#include "base/Errors.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/phone/CurlHttp.h"
#include "engine/phone/LocalFolders.h"
#include "race/engine/RaceReport.h"

#include <chrono>
#include <cstdio>
#include <thread>

namespace Kwy {

// The design tables come as they do on a phone, from a backend without any player.
static Task LoadTables(std::unique_ptr<HomeBackend>& home, ErrorPtr& failure) {
    BackendPlace place;
    co_await FindBackend(home, "", place);
    ConfigureBackendClient(place, CacheFolder());
    TableDownload tables;
    co_await tables.Run();
    failure = tables.Failure();
    if (!failure)
        GameDataManager::Instance().Load();
}

void Simulate(const RaceChoice& choice) {
    std::unique_ptr<HomeBackend> home;
    ErrorPtr failure;
    App::Options options;
    options.phone = std::make_shared<SilentPhone>();
    options.phone->http = MakeCurlHttp();
    App app(std::move(options));
    const RunScope scope(app.OwnRun());
    LocalizationManager::Instance().LoadLocalLanguages();
    TaskHandle loading;
    app.Runner().Start(loading, LoadTables(home, failure));
    while (loading.IsRunning()) {
        app.Frame(0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (!GameDataManager::Instance().isStaticDataLoaded)
        throw Error("the tables cannot be loaded", failure);

    const std::uint64_t seed = choice.seed ? *choice.seed : DrawRaceSeed();
    if (!choice.seed)
        std::printf("seed %llu\n", static_cast<unsigned long long>(seed));
    TellRace(SampleRace(*choice.stage, choice.season, seed),
             [](const std::string& line) { std::printf("%s\n", line.c_str()); });
}

} // namespace Kwy

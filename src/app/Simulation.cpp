#include "app/Simulation.h"

#include "app/startup/GameStart.h"
#include "base/Errors.h"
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
void Simulate(const RaceChoice& choice) {
    GameStart start("", CacheFolder());
    App::Options options;
    options.phone = std::make_shared<SilentPhone>();
    options.phone->http = MakeCurlHttp();
    App app(std::move(options));
    const RunScope scope(app.OwnRun());
    LocalizationManager::Instance().LoadLocalLanguages();
    app.Runner().Start(start.Run());
    while (!start.IsReady()) {
        if (start.Failure())
            throw Error("the tables cannot be loaded", start.Failure());
        app.Frame(0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    const std::uint64_t seed = choice.seed ? *choice.seed : DrawRaceSeed();
    if (!choice.seed)
        std::printf("seed %llu\n", static_cast<unsigned long long>(seed));
    TellRace(SampleRace(*choice.stage, choice.season, seed),
             [](const std::string& line) { std::printf("%s\n", line.c_str()); });
}

} // namespace Kwy

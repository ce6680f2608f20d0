#include "app/Simulation.h"

#include "app/startup/OrbituneSDK.h"
#include "app/startup/WholeStart.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/phone/CurlHttp.h"
#include "race/engine/RaceReport.h"

#include <cstdio>

namespace Kwy {

// Loads everything as a phone does, from a backend without players.
void Simulate(const RaceChoice& choice) {
    std::unique_ptr<HomeBackend> home;
    App::Options options;
    options.phone = std::make_shared<SilentPhone>();
    options.phone->http = MakeCurlHttp();
    App app(std::move(options));
    const RunScope scope(app.OwnRun());
    *OrbituneSDK::FindBackend = [&] { return FindBackend(home, ""); };
    LoadGame(app);

    const std::uint64_t seed = choice.seed ? *choice.seed : DrawRaceSeed();
    if (!choice.seed)
        std::printf("seed %llu\n", static_cast<unsigned long long>(seed));
    TellRace(SampleRace(*choice.stage, choice.season, seed),
             [](const std::string& line) { std::printf("%s\n", line.c_str()); });
}

} // namespace Kwy

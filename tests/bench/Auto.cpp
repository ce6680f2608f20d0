#include "Figure.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/CareerSample.h"
#include "race/RideAll.h"

#include <fmt/format.h>

// Does AUTO help? It rides each road stage of the career with the team that the stage wants, and
// the same team rides without any orders. `./bench auto` prints for each road the mean place of
// their best riders, `./bench auto 3` those of season 3 instead of the first.
namespace Kwy {
namespace {

constexpr int SEEDS = 64; // in the mountains the mean place still varies by four or five

int Ride(const RaceSetup& setup) {
    Race race(setup);
    while (!race.Finished)
        race.Step();
    return BestPlaceOf(race);
}

double MeanPlace(std::int64_t stage, int season, bool isAuto) {
    std::vector<RaceSetup> races;
    for (std::uint64_t seed = 1; seed <= SEEDS; ++seed) {
        races.push_back(SampleRace(stage, season, seed));
        RideInHarmony(races.back());
        races.back().Autoplay = isAuto;
    }
    double sum = 0;
    for (const int place : RideAll(races, Ride))
        sum += place;
    return sum / SEEDS;
}

} // namespace

LONG_FIGURE("auto behind a team without orders", "roads") {
    const bool isAskedFor = FigureWord() == "auto";
    const int season = isAskedFor && !FigureArgument().empty() ? FigureArgument()[0] - '0' : 1;
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    if (isAskedFor)
        fmt::print("{:<10}{:>8}{:>16}\n", "road", "AUTO", "without orders");
    int behind = 0;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList) {
            if (stage->Type != EtapeType::ETAPE_NORMAL)
                continue;
            const double byAuto = MeanPlace(stage->EtapeId, season, true),
                         without = MeanPlace(stage->EtapeId, season, false);
            behind += byAuto > without;
            if (isAskedFor)
                fmt::print("{:<10}{:>8.1f}{:>16.1f}{}\n", stage->EtapeId, byAuto, without,
                           byAuto > without ? " !" : "");
        }
    IsInRange("roads", behind, 0, 0);
    return behind;
}

} // namespace Kwy

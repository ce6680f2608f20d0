#include "Figure.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/CareerSample.h"
#include "race/PlannedRide.h"
#include "race/RideAll.h"

#include <fmt/format.h>

#include <cstdio>
#include <numeric>

// Do the hints win races? A player does what they say, whatever the road: his team rests in the
// peloton and fetches its bottles early, he escapes with a third of the road left, takes turns once
// he is away, and sprints 6 km before the finish. Over all road stages of the career he has to earn
// more stars than AUTO. If you change the hints, change this plan, too. `./bench hints` prints both
// for three seasons.
namespace Kwy {
namespace {

constexpr int SEEDS = 64;
constexpr double LEAST_GAIN = 0.15; // stars a stage

int Ride(const RaceSetup& setup, bool byHints) {
    Race race(setup);
    RidePlan plan{.escapeTiles = 0};
    if (byHints)
        plan = {.escapeShare = 1.0f / 3,
                .byHand = true,
                .sprintTiles = 65, // when the race says 6 km
                .takesTurns = true};
    PlannedRide ride(race, plan);
    while (!race.Finished)
        ride.Step();
    return StarsOf(race);
}

double MeanStars(const std::vector<RaceSetup>& races, bool byHints) {
    const std::vector<int> stars =
        RideAll(races, [byHints](const RaceSetup& setup) { return Ride(setup, byHints); });
    return std::accumulate(stars.begin(), stars.end(), 0.0) / double(stars.size());
}

std::vector<RaceSetup> RacesOf(int season) {
    std::vector<RaceSetup> races;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            for (std::uint64_t seed = 1; seed <= SEEDS; ++seed)
                if (stage->Type == EtapeType::ETAPE_NORMAL) {
                    races.push_back(SampleRace(stage->EtapeId, season, seed));
                    RideInHarmony(races.back());
                }
    return races;
}

} // namespace

LONG_FIGURE("hints: stars by what they say, beyond those of AUTO", "a stage") {
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    double sum = 0;
    constexpr int SEASONS[] = {1, 3, 5};
    for (const int season : SEASONS) {
        const std::vector<RaceSetup> races = RacesOf(season);
        const double byAuto = MeanStars(races, false), byHints = MeanStars(races, true);
        IsInRange(fmt::format("season {}", season), byHints - byAuto, LEAST_GAIN, 1e9);
        sum += byHints - byAuto;
        if (FigureWord() == "hints") {
            fmt::print("season {}: stars by AUTO {:.2f}, by the hints {:.2f}\n", season, byAuto,
                       byHints);
            std::fflush(stdout);
        }
    }
    return sum / double(std::size(SEASONS));
}

} // namespace Kwy

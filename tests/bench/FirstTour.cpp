#include "Figure.h"
#include "StartedGame.h"

#include "career/CareerStateData.h"
#include "race/PlannedRide.h"
#include "race/RideAll.h"
#include "race/setup/CareerRace.h"

#include <fmt/format.h>

#include <algorithm>

// Is it worth watching the race? A new player's team rides his first tour: on AUTO, by a plan that
// never looks, and with one tap on Sprint as soon as its card comes up.
namespace Kwy {
namespace {

constexpr int SEEDS = 24, PODIUM = 3;
constexpr double LEAST_GAIN = 1.5, MOST_GAIN = 4; // of podiums, by the one who looks

struct Way {
    const char* name;
    RidePlan plan;
};
constexpr Way AUTOPLAY{"autoplay", {.escapeTiles = 0}}, PLAN{"the plan that never looks", {}},
    SPRINT{"one Sprint at the right moment",
           {.escapeTiles = 0, .byHand = true, .sprintTiles = 90, .drinks = false}};

int BestPlace(const std::pair<RaceSetup, RidePlan>& toRide) {
    Race race(toRide.first);
    PlannedRide ride(race, toRide.second);
    while (!race.Finished)
        ride.Step();
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    const auto best = std::find_if(ranking.begin(), ranking.end(), [&race](int id) {
        return race.GetCyclistById(id).IsPlayerCyclist;
    });
    return int(best - ranking.begin()) + 1;
}

// Of a hundred races.
double Podiums(const Way& way, bool print) {
    const CompetitionStatePtr tour = Career().GetCurrentCompetition();
    std::vector<std::pair<RaceSetup, RidePlan>> races;
    for (const EtapeDataPtr& stage : tour->EtapesDataList)
        for (std::uint64_t seed = 1; seed <= SEEDS; ++seed)
            if (!IsTimeTrial(stage->StaticData->Type)) {
                races.push_back({CareerRace(tour, stage), way.plan});
                races.back().first.Seed = seed;
            }
    const std::vector<int> places = RideAll(races, BestPlace);
    const auto share = [&places](int lastPlace) {
        return 100.0 / double(places.size()) *
               double(std::count_if(places.begin(), places.end(),
                                    [lastPlace](int place) { return place <= lastPlace; }));
    };
    double sum = 0;
    for (const int place : places)
        sum += place;
    if (print)
        fmt::print("{:<32}{:>8.1f}{:>9.0f}%{:>9.0f}%\n", way.name, sum / double(places.size()),
                   share(1), share(PODIUM));
    return share(PODIUM);
}

} // namespace

FIGURE("races of the first tour", "figures out of range") {
    const bool isAskedFor = FigureWord() == "races";
    StartedGame game;
    Career().GetCurrentCompetition()->InitializeWithTeam(nullptr, false);
    if (isAskedFor)
        fmt::print("{:<32}{:>8}{:>10}{:>10}\n", "a new player's first tour", "place", "wins",
                   "podiums");
    const double others = std::max(Podiums(AUTOPLAY, isAskedFor), Podiums(PLAN, isAskedFor));
    return !IsInRange("podiums with one Sprint, times the others'",
                      Podiums(SPRINT, isAskedFor) / others, LEAST_GAIN, MOST_GAIN);
}

} // namespace Kwy

#include "Figure.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/CareerSample.h"
#include "race/PlannedRide.h"
#include "race/RideAll.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdio>

// Is it worth looking at the road? A dozen simple plans ride each road stage of the career, with
// the team that it wants. One player uses a single plan for all stages, another the best for each.
// `./bench recipes` prints those plans, `./bench recipes 3` only those of that season.
namespace Kwy {
namespace {

constexpr int SEEDS = 64; // with fewer, luck moves the figure by more than a change of content
constexpr struct {
    int season, levelOfCards; // 0: they are new
    double leastGain;
} SEASONS[] = {{1, 0, 0.2},
               {3, 0, 0.25},
               {5, 0, 0.25},
               {3, LevelOfCards(3), 0.15},
               {5, LevelOfCards(5), 0.15}};

enum class Goal { NONE, FIRST_GATE, SPRINT, HARDEST_CLIMB }; // on the way
struct Recipe {
    const char* name;
    RidePlan plan;
    Goal goal = Goal::NONE;
};
constexpr auto ESCAPE = CyclistActionType::OFFENSIVE_ESCAPE_FROM_PELOTON;
constexpr Recipe RECIPES[] = {
    {"AUTO", {.escapeTiles = 0}},
    {"AUTO, Sprint at 8 km", {.escapeTiles = 0, .byHand = true, .waitsForSprint = true}},
    {"Sprint at 8 km", {.escapeTiles = 0, .byHand = true}},
    {"Escape at 10 km, Sprint", {.escapeTiles = 100, .byHand = true, .sprintTiles = 50}},
    {"Escape at 15 km, Sprint", {.escapeTiles = 150, .byHand = true, .sprintTiles = 50}},
    {"Escape at 22 km, Sprint", {.escapeTiles = 220, .byHand = true, .sprintTiles = 50}},
    {"Escape at 30 km, Sprint", {.escapeTiles = 300, .byHand = true, .sprintTiles = 50}},
    {"Escape at a third, all Sprints", SPRINT_AGAIN},
    {"Sprint to the first gate", {.escapeTiles = 0, .byHand = true}, Goal::FIRST_GATE},
    {"Escape to the first gate",
     {.escapeTiles = 0, .byHand = true, .tilesBeforeGate = 80, .cardForGate = ESCAPE},
     Goal::FIRST_GATE},
    {"Sprint to the sprint", {.escapeTiles = 0, .byHand = true}, Goal::SPRINT},
    {"Sprint to the hardest climb", {.escapeTiles = 0, .byHand = true}, Goal::HARDEST_CLIMB},
    {"Escape to the hardest climb",
     {.escapeTiles = 0, .byHand = true, .tilesBeforeGate = 80, .cardForGate = ESCAPE},
     Goal::HARDEST_CLIMB},
};

bool Suits(Goal goal, const EtapeGateStaticData& gate, const EtapeGateStaticData* before) {
    switch (goal) {
    case Goal::FIRST_GATE: // the start line is a gate, too
        return !before && (gate.IsSprintGate() || gate.IsMountainGate());
    case Goal::SPRINT:
        return !before && gate.IsSprintGate();
    case Goal::HARDEST_CLIMB: // the last one of several
        return gate.IsMountainGate() && (!before || gate.Type <= before->Type);
    default:
        return false;
    }
}

// 0: there is none on the way.
int TileOf(Goal goal, const EtapeStaticData& stage) {
    const EtapeGateStaticData* found = nullptr;
    for (const GatePtr& gate : stage.EtapeGatesStaticData)
        if (!gate->IsFinishLine && Suits(goal, *gate, found))
            found = gate.get();
    return found ? found->TilePosition : 0;
}

int Ride(const std::pair<RaceSetup, RidePlan>& toRide) {
    Race race(toRide.first);
    PlannedRide ride(race, toRide.second);
    while (!race.Finished)
        ride.Step();
    return StarsOf(race);
}

using Means = std::array<double, std::size(RECIPES)>; // stars of each recipe
using Halves = std::array<Means, 2>;                  // of the races on a stage

std::size_t BestOf(const Means& stars) {
    return std::size_t(std::ranges::max_element(stars) - stars.begin());
}

Halves RideStage(const EtapeStaticData& stage, int season, const PlayerRaceEffects& effects) {
    std::vector<std::pair<RaceSetup, RidePlan>> races;
    for (const Recipe& recipe : RECIPES)
        for (std::uint64_t seed = 1; seed <= SEEDS; ++seed) {
            races.push_back({SampleRace(stage.EtapeId, season, seed), recipe.plan});
            races.back().first.Effects = effects;
            RideInHarmony(races.back().first);
            races.back().second.gateTile = TileOf(recipe.goal, stage);
        }
    const std::vector<int> stars = RideAll(races, Ride);
    Halves halves{};
    for (std::size_t i = 0; i < stars.size(); ++i)
        halves[i % 2][i / SEEDS] += stars[i] / (SEEDS / 2.0);
    return halves;
}

Means SumOf(const std::vector<Means>& all) {
    Means sum{};
    for (const Means& stars : all)
        for (std::size_t i = 0; i < sum.size(); ++i)
            sum[i] += stars[i];
    return sum;
}

// By how many stars a stage the best plan for each stage beats the best one for all. The best of a
// dozen means is partly luck, so one half of the races chooses the plans and the other half counts.
double Gain(const std::vector<Means>& choosing, const std::vector<Means>& counting) {
    const std::size_t forAll = BestOf(SumOf(choosing));
    double gain = 0;
    for (std::size_t stage = 0; stage < choosing.size(); ++stage)
        gain += counting[stage][BestOf(choosing[stage])] - counting[stage][forAll];
    return gain / double(choosing.size());
}

double GainOf(int season, int levelOfCards, bool print) {
    const PlayerRaceEffects effects = EffectsOfCards(levelOfCards);
    std::vector<std::int64_t> ids;
    std::vector<Means> first, second, both;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            if (stage->Type == EtapeType::ETAPE_NORMAL) {
                const Halves halves = RideStage(*stage, season, effects);
                ids.push_back(stage->EtapeId);
                first.push_back(halves[0]);
                second.push_back(halves[1]);
                both.push_back(SumOf({halves[0], halves[1]}));
            }
    const Means all = SumOf(both);
    const std::size_t forAll = BestOf(all);
    const double gain = (Gain(first, second) + Gain(second, first)) / 2;
    if (!print)
        return gain;
    for (std::size_t stage = 0; stage < ids.size(); ++stage) {
        const std::size_t best = BestOf(both[stage]);
        fmt::print("{:<10}{:<30}{:>6.2f}{:>+8.2f}\n", ids[stage], RECIPES[best].name,
                   both[stage][best] / 2, (both[stage][best] - both[stage][forAll]) / 2);
    }
    const double stages = 2 * double(ids.size());
    fmt::print("season {}, cards at level {}: stars by AUTO {:.2f}, by {} {:.2f}, by the best for "
               "each {:.2f} more\n",
               season, levelOfCards, all[0] / stages, RECIPES[forAll].name, all[forAll] / stages,
               gain);
    std::fflush(stdout);
    return gain;
}

} // namespace

LONG_FIGURE("recipes: stars by the best plan for each road, beyond one for all", "a stage") {
    const bool isAskedFor = FigureWord() == "recipes";
    const int only = !isAskedFor ? 3 : FigureArgument().empty() ? 0 : FigureArgument()[0] - '0';
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    double sum = 0;
    int ridden = 0;
    for (const auto& [season, levelOfCards, least] : SEASONS)
        if (!only || only == season) {
            const double gain = GainOf(season, levelOfCards, isAskedFor);
            IsInRange(fmt::format("season {}, cards at level {}", season, levelOfCards), gain,
                      least, 1e9);
            sum += gain;
            ++ridden;
        }
    return sum / std::max(1, ridden);
}

} // namespace Kwy

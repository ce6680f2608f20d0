#include "Figure.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/RideAll.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>

// What does a booster do? Each road stage is ridden by autoplay with and without it, from the same
// seeds. What counts is how many more races end among the first three, which is a star on most
// stages. A mean place would hang on the few races in which the whole team is left behind, and
// those are chance. `./bench boosters 9` rides with so many seeds: quicker, and less exact.
namespace Kwy {
namespace {

enum Road { LEVEL, CLIMBING, ROADS };
constexpr const char* ROAD_NAMES[ROADS] = {"level", "climbing"};
constexpr float MOMENTS[] = {0.6f, 0.9f}; // of the way
constexpr int SEASON = 3, SEEDS = 27, PODIUM = 3;
// Of a hundred races. Autoplay alone comes among the first three in 13 of them, so there are not
// many that a booster could turn.
constexpr double LEAST_GAIN = 4, MOST_GAIN = 25, MOST_WINS = 25;

Road RoadOf(const EtapeStaticData& stage) {
    return stage.SubType == EtapeSubType::NORMAL_BUMPY ||
                   stage.SubType == EtapeSubType::NORMAL_MOUNTAIN
               ? CLIMBING
               : LEVEL;
}

struct Ride {
    RaceSetup setup;
    float moment = 0;
};

// A player starts it where its description says that it helps.
bool Suits(BoosterType booster, const Cyclist& rider) {
    const auto& team = rider.Team.Cyclists;
    switch (booster) {
    case BoosterType::BOOSTER_TYPE_4_DANCER:
    case BoosterType::BOOSTER_TYPE_6_TESSARO_SPIN:
        return rider.IsGoingUpHill();
    case BoosterType::BOOSTER_TYPE_5_SHARK:
        return rider.IsGoingDownHill();
    case BoosterType::BOOSTER_TYPE_8_POLICEMAN:
        return std::any_of(team.begin(), team.end(), [](const Cyclist* teammate) {
            return teammate->State()->IsSlowingDown(); // the group ahead
        });
    default:
        return true;
    }
}

// The place of the player's best rider.
int Go(const Ride& ride) {
    const BoosterType booster = ride.setup.Boosters[0];
    Race race(ride.setup);
    const float begin = race.Map.FinishingLine->Position.x * ride.moment;
    bool isStarted = booster == BoosterType::NONE;
    while (!race.Finished) {
        race.Step();
        const Cyclist& first = *race.PlayerCyclists.front();
        if (isStarted || first.Position().x < begin || !Suits(booster, first))
            continue;
        isStarted = true;
        race.Boosters.Start(booster);
    }
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    const auto best = std::find_if(ranking.begin(), ranking.end(), [&race](int id) {
        return race.GetCyclistById(id).IsPlayerCyclist;
    });
    return int(best - ranking.begin()) + 1;
}

struct Result {
    std::array<double, ROADS> podiums{}, wins{}; // of a hundred races
};

Result RideWith(BoosterType booster, float moment, int seeds) {
    std::vector<Ride> rides;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            for (int seed = 1; seed <= seeds; ++seed)
                if (stage->Type == EtapeType::ETAPE_NORMAL) {
                    rides.push_back(
                        {SampleRace(stage->EtapeId, SEASON, std::uint64_t(seed)), moment});
                    rides.back().setup.Boosters[0] = booster;
                    rides.back().setup.Autoplay = true;
                }
    const std::vector<int> places = RideAll(rides, Go);
    std::array<int, ROADS> counts{};
    for (const Ride& ride : rides)
        ++counts[RoadOf(*ride.setup.Etape)];
    Result result;
    for (std::size_t i = 0; i < rides.size(); ++i) {
        const Road road = RoadOf(*rides[i].setup.Etape);
        result.podiums[road] += places[i] <= PODIUM ? 100.0 / counts[road] : 0;
        result.wins[road] += places[i] == 1 ? 100.0 / counts[road] : 0;
    }
    return result;
}

} // namespace

FIGURE("boosters out of range", "") {
    const bool isAskedFor = FigureWord() == "boosters";
    const int wanted = isAskedFor ? std::atoi(std::string(FigureArgument()).c_str()) : 0;
    const int seeds = wanted > 0 ? wanted : SEEDS;
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    const Result without = RideWith(BoosterType::NONE, 0, seeds);
    const auto print = [&](const std::string& name, const auto& podiums, double wins) {
        if (!isAskedFor)
            return;
        fmt::print("{:<22}{:>9.0f}%{:>9.0f}%{:>11.0f}%\n", name, podiums[LEVEL], podiums[CLIMBING],
                   wins);
        std::fflush(stdout);
    };
    if (isAskedFor)
        fmt::print("{:<22}{:>10}{:>10}{:>12}\n", "among the first three", ROAD_NAMES[LEVEL],
                   ROAD_NAMES[CLIMBING], "most wins");
    print("without one", without.podiums,
          *std::max_element(without.wins.begin(), without.wins.end()));
    int outside = 0;
    for (const BoosterStaticData& booster : GameDataManager::Instance().BoostersDataList) {
        std::array<double, ROADS> gains;
        gains.fill(-100);
        double wins = 0;
        for (const float moment : MOMENTS) {
            const Result with = RideWith(booster.Type, moment, seeds);
            for (std::size_t road = 0; road < ROADS; ++road) {
                gains[road] = std::max(gains[road], with.podiums[road] - without.podiums[road]);
                wins = std::max(wins, with.wins[road]);
            }
        }
        const double best = *std::max_element(gains.begin(), gains.end());
        const std::string name = fmt::format("booster {}", int(booster.Type));
        const bool isUseful = IsInRange(name + " helps", best, LEAST_GAIN, MOST_GAIN);
        const bool isFine = IsInRange(name + " wins", wins, 0, MOST_WINS) && isUseful;
        outside += !isFine;
        print(fmt::format("{}{} x{:.3f} {:.0f} s", isFine ? "  " : "! ", int(booster.Type),
                          booster.GameEffectModifier, booster.GameEffectTime),
              gains, wins);
    }
    return outside;
}

} // namespace Kwy

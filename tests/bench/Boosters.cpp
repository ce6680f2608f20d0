#include "Figure.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/RideAll.h"
#include "race/ai/PossibleActions.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <numeric>
#include <string>

// What does a booster do? AUTO rides each road stage with and without it, from the same seeds. What
// counts is how many more races end among the first three, which earns the last star on some
// stages. The mean place would depend on the few races in which the whole team is left behind, by
// chance. `./bench boosters 9` uses nine seeds: quicker, and less exact.
//
// The marshal changes no result, however strong he is: a group that somebody slows down is nearly
// always caught, only sooner with him. So his figure is how much sooner.
namespace Kwy {
namespace {

// Roads are told apart because climbers lead on mountains, and hardly feel a slope.
enum Road { LEVEL, HILLY, MOUNTAIN, ROADS };
constexpr const char* ROAD_NAMES[ROADS] = {"level", "hilly", "mountain"};
constexpr float MOMENTS[] = {0.6f, 0.9f}; // of the way
constexpr int SEASON = 3, SEEDS = 54, PODIUM = 3;
constexpr double LEAST_GAIN = 5, MOST_GAIN = 25, MOST_WINS = 25; // of a hundred races
constexpr double LEAST_SOONER = 20, MOST_SOONER = 50;            // percent
constexpr float GOT_AWAY = 15; // seconds, after which a group counts as not caught

Road RoadOf(const EtapeStaticData& stage) {
    return stage.SubType == EtapeSubType::NORMAL_BUMPY      ? HILLY
           : stage.SubType == EtapeSubType::NORMAL_MOUNTAIN ? MOUNTAIN
                                                            : LEVEL;
}

struct Ride {
    RaceSetup setup;
    float moment = 0;
};

// Whether the booster's description says that it helps here.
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

int Seeds() {
    const int wanted =
        FigureWord() == "boosters" ? std::atoi(std::string(FigureArgument()).c_str()) : 0;
    return wanted > 0 ? wanted : SEEDS;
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

std::vector<Ride> RidesWith(BoosterType booster, float moment, int seeds) {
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
    return rides;
}

Result RideWith(BoosterType booster, float moment, int seeds) {
    const std::vector<Ride> rides = RidesWith(booster, moment, seeds);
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

// From when a teammate slows down a group ahead, and the player starts the booster, until his own
// group has caught it. 0: nobody ever slowed one down.
float SecondsUntilCaught(const Ride& ride) {
    constexpr auto SLOW_DOWN = CyclistActionType::OFFENSIVE_SLOW_DOWN_GROUP_AHEAD;
    Race race(ride.setup);
    const Cyclist* blocking = nullptr;
    float seconds = 0;
    while (!race.Finished && seconds < GOT_AWAY) {
        race.Step();
        const Group* own = race.CameraFollowedCyclist->Group();
        if (blocking) {
            seconds += Race::STEP_SECONDS;
            if (blocking->Group() == own)
                break;
            continue;
        }
        for (Cyclist* rider : race.PlayerCyclists) {
            const auto cards = GetPossibleActions(*rider);
            if (std::find(cards.begin(), cards.end(), SLOW_DOWN) != cards.end())
                race.PlayerTeam().ActionChosenByPlayer(SLOW_DOWN, *rider, {});
            if (rider->State()->IsSlowingDown() && rider->Group() != own)
                blocking = rider;
        }
        if (blocking)
            race.Boosters.Start(ride.setup.Boosters[0]);
    }
    return seconds;
}

} // namespace

LONG_FIGURE("boosters out of range", "") {
    const bool isAskedFor = FigureWord() == "boosters";
    const int seeds = Seeds();
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    const Result without = RideWith(BoosterType::NONE, 0, seeds);
    const auto print = [&](const std::string& name, const auto& podiums, double wins) {
        if (!isAskedFor)
            return;
        fmt::print("{:<22}{:>9.1f}%{:>9.1f}%{:>9.1f}%{:>11.1f}%\n", name, podiums[LEVEL],
                   podiums[HILLY], podiums[MOUNTAIN], wins);
        std::fflush(stdout);
    };
    if (isAskedFor)
        fmt::print("{:<22}{:>10}{:>10}{:>10}{:>12}\n", "among the first three", ROAD_NAMES[LEVEL],
                   ROAD_NAMES[HILLY], ROAD_NAMES[MOUNTAIN], "most wins");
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
        // The marshal has a figure of his own.
        const double least =
            booster.Type == BoosterType::BOOSTER_TYPE_8_POLICEMAN ? -MOST_GAIN : LEAST_GAIN;
        const bool isUseful = IsInRange(name + " helps", best, least, MOST_GAIN);
        const bool isFine = IsInRange(name + " wins", wins, 0, MOST_WINS) && isUseful;
        outside += !isFine;
        print(fmt::format("{}{} x{:.3f} {:.0f} s", isFine ? "  " : "! ", int(booster.Type),
                          booster.GameEffectModifier, booster.GameEffectTime),
              gains, wins);
    }
    return outside;
}

LONG_FIGURE("boosters: slowed groups caught sooner with the marshal", "%") {
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    const auto seconds = [](BoosterType booster) {
        std::vector<Ride> rides = RidesWith(booster, 0, Seeds());
        for (Ride& ride : rides)
            ride.setup.Autoplay = false;
        const std::vector<float> all = RideAll(rides, SecondsUntilCaught);
        return std::accumulate(all.begin(), all.end(), 0.0);
    };
    const double sooner =
        100 - 100 * seconds(BoosterType::BOOSTER_TYPE_8_POLICEMAN) / seconds(BoosterType::NONE);
    IsInRange("%", sooner, LEAST_SOONER, MOST_SOONER);
    return sooner;
}

} // namespace Kwy

#include "Figure.h"

#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/engine/Race.h"
#include "race/engine/SampleRace.h"

#include <fmt/format.h>

#include <array>
#include <atomic>
#include <thread>

// What does a booster do? Each road stage is ridden by autoplay with and without it, from the same
// seeds: nine of them, since chance alone moves a single race by more than a booster may. `./bench
// boosters 3` rides with so many.
namespace Kwy {
namespace {

enum Kind { FLAT, COBBLES, HILLY, MOUNTAIN, KINDS };
constexpr const char* KIND_NAMES[KINDS] = {"flat", "cobbles", "hilly", "mountain"};
constexpr float MOMENTS[] = {0.3f, 0.6f, 0.9f}; // of the way
constexpr int SEASON = 3;
constexpr double LEAST_GAIN = 4, MOST_GAIN = 7, MOST_WINS = 25; // places, percent

Kind KindOf(const EtapeStaticData& stage) {
    return stage.SubType == EtapeSubType::CLOBBERSTONE      ? COBBLES
           : stage.SubType == EtapeSubType::NORMAL_BUMPY    ? HILLY
           : stage.SubType == EtapeSubType::NORMAL_MOUNTAIN ? MOUNTAIN
                                                            : FLAT;
}

struct Ride {
    RaceSetup setup;
    BoosterType booster = BoosterType::NONE;
    float moment = 0;
    int place = 0; // of the player's best rider
};

void Go(Ride& ride) {
    ride.setup.Boosters[0] = ride.booster;
    ride.setup.Autoplay = true;
    Race race(ride.setup);
    const float begin = race.Map.FinishingLine->Position.x * ride.moment;
    bool isStarted = ride.booster == BoosterType::NONE;
    while (!race.Finished) {
        race.Step();
        if (isStarted || race.PlayerCyclists.front()->Position().x < begin)
            continue;
        isStarted = true;
        // The marshal helps whoever blocks the others.
        if (ride.booster == BoosterType::BOOSTER_TYPE_8_POLICEMAN)
            race.PlayerTeam().ActionChosenByPlayer(
                CyclistActionType::OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, *race.PlayerCyclists.front(),
                {});
        race.Boosters.Start(ride.booster);
    }
    const std::vector<int>& ranking = race.Map.LastGateData().Ranking;
    for (std::size_t place = 0; place < ranking.size() && ride.place == 0; ++place)
        if (race.GetCyclistById(ranking[place]).IsPlayerCyclist)
            ride.place = int(place) + 1;
}

void GoAll(std::vector<Ride>& rides) {
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        threads.emplace_back([&] {
            for (std::size_t ride = next++; ride < rides.size(); ride = next++)
                Go(rides[ride]);
        });
}

struct Result {
    std::array<double, KINDS> places{}, wins{}; // means
};

Result RideAll(BoosterType booster, float moment, int seeds) {
    std::vector<Ride> rides;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            for (int seed = 1; seed <= seeds; ++seed)
                if (stage->Type == EtapeType::ETAPE_NORMAL)
                    rides.push_back(
                        {SampleRace(stage->EtapeId, SEASON, std::uint64_t(seed)), booster, moment});
    GoAll(rides);
    Result result;
    std::array<int, KINDS> counts{};
    for (const Ride& ride : rides) {
        const Kind kind = KindOf(*ride.setup.Etape);
        ++counts[kind];
        result.places[kind] += ride.place;
        result.wins[kind] += ride.place == 1 ? 100 : 0;
    }
    for (int kind = 0; kind < KINDS; ++kind) {
        result.places[std::size_t(kind)] /= std::max(1, counts[std::size_t(kind)]);
        result.wins[std::size_t(kind)] /= std::max(1, counts[std::size_t(kind)]);
    }
    return result;
}

} // namespace

FIGURE("boosters out of range", "") {
    const bool isAskedFor = FigureWord() == "boosters";
    const int seeds = isAskedFor && !FigureArgument().empty() ? FigureArgument()[0] - '0' : 9;
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    const Result without = RideAll(BoosterType::NONE, 0, seeds);
    if (isAskedFor) {
        fmt::print("{:<20}", "places gained");
        for (const char* name : KIND_NAMES)
            fmt::print("{:>10}", name);
        fmt::print("{:>12}\n{:<20}", "most wins", "without one: place");
        for (const double place : without.places)
            fmt::print("{:>10.1f}", place);
        fmt::print("{:>11.0f}%\n", *std::max_element(without.wins.begin(), without.wins.end()));
    }
    int outside = 0;
    for (const BoosterStaticData& booster : GameDataManager::Instance().BoostersDataList) {
        std::array<double, KINDS> gains;
        gains.fill(-1000);
        double wins = 0;
        for (const float moment : MOMENTS) {
            const Result with = RideAll(booster.Type, moment, seeds);
            for (std::size_t kind = 0; kind < KINDS; ++kind) {
                gains[kind] = std::max(gains[kind], without.places[kind] - with.places[kind]);
                wins = std::max(wins, with.wins[kind]);
            }
        }
        const double best = *std::max_element(gains.begin(), gains.end());
        const bool isFine = best >= LEAST_GAIN && best <= MOST_GAIN && wins <= MOST_WINS;
        outside += !isFine;
        if (!isAskedFor)
            continue;
        fmt::print("{}{:<18}", isFine ? "  " : "! ",
                   fmt::format("{} x{:.2f} {:.0f} s", int(booster.Type), booster.GameEffectModifier,
                               booster.GameEffectTime));
        for (const double gain : gains)
            fmt::print("{:>10.1f}", gain);
        fmt::print("{:>11.0f}%\n", wins);
        std::fflush(stdout);
    }
    return outside;
}

} // namespace Kwy

#include "Figure.h"

#include "base/Find.h"
#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/CareerSample.h"
#include "race/RideAll.h"
#include "race/ai/PossibleActions.h"
#include "team/ActionsLevelingManager.h"

#include <fmt/format.h>

// Do the cards that send a helper do what they say? A player with new cards rides each road stage
// without AUTO, and taps one as soon as it comes up. `./bench cards` prints how often it helps.
namespace Kwy {
namespace {

using enum CyclistActionType;

constexpr int SEEDS = 8;

struct Outcome {
    bool isTapped = false, helps = false;
};

bool Tap(Race& race, CyclistActionType card) {
    for (Cyclist* rider : race.PlayerCyclists)
        if (Contains(GetPossibleActions(*rider), card)) {
            race.PlayerTeam().ActionChosenByPlayer(card, *race.PlayerLeader, {});
            return true;
        }
    return false;
}

// Supplies bring the leader bottles; the other card slows down those ahead.
Outcome Ride(const std::pair<RaceSetup, CyclistActionType>& toRide) {
    const auto& [setup, card] = toRide;
    constexpr float BOTTLES = 1000; // of energy, at least
    Race race(setup);
    const Cyclist& leader = *race.PlayerLeader;
    Outcome outcome;
    while (!leader.Finished) {
        if (!outcome.isTapped && race.StepsDone() % 20 == 0)
            outcome.isTapped = Tap(race, card);
        const float before = leader.VirtualEnergy();
        race.Step();
        if (card == RECOVER_BRING_SUPPLIES)
            outcome.helps |= leader.VirtualEnergy() > before + BOTTLES;
        else
            for (const Cyclist* rider : race.PlayerCyclists)
                outcome.helps |= rider->State()->IsSlowingDown();
    }
    return outcome;
}

double ShareOfHelp(CyclistActionType card, int season) {
    std::vector<std::pair<RaceSetup, CyclistActionType>> races;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList)
            for (std::uint64_t seed = 1; seed <= SEEDS; ++seed)
                if (stage->Type == EtapeType::ETAPE_NORMAL) {
                    races.push_back({SampleRace(stage->EtapeId, season, seed), card});
                    races.back().first.Autoplay = false;
                    races.back().first.Effects = CurrentPlayerEffects();
                    RideInHarmony(races.back().first);
                }
    int taps = 0, helps = 0;
    for (const Outcome& outcome : RideAll(races, Ride)) {
        taps += outcome.isTapped;
        helps += outcome.helps;
    }
    return taps ? 100.0 * helps / taps : 0;
}

} // namespace

LONG_FIGURE("cards: figures out of range", "") {
    ShippedGame game("06/15/2026 12:00:00");
    game.Load();
    ActionsLevelingManager::Instance().LoadActionsLevelingStaticData();
    FigureSheet sheet(FigureWord() == "cards");
    for (const int season : {1, 3, 5}) {
        sheet.Hold(fmt::format("season {}: Supplies reach the leader, %", season),
                   ShareOfHelp(RECOVER_BRING_SUPPLIES, season), 94, 100);
        sheet.Hold(fmt::format("season {}: Slow them down does so, %", season),
                   ShareOfHelp(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, season), 20, 100);
    }
    return sheet.outOfRange;
}

} // namespace Kwy

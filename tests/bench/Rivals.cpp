#include "Figure.h"
#include "StartedGame.h"

#include "base/Random.h"
#include "data/GameDataManager.h"
#include "multiplayer/OpponentTeam.h"
#include "race/RideAll.h"
#include "race/ai/PossibleActions.h"
#include "race/engine/CareerRace.h"
#include "race/engine/Race.h"
#include "race/engine/StageGenerator.h"
#include "team/TeamData.h"

#include <fmt/format.h>

#include <algorithm>
#include <numeric>
#include <stdexcept>

// Are rivals as strong as they look? Duels against equals, and against teams a fifth stronger and
// weaker, ridden by somebody who starts one sprint at a drawn moment. `./bench rivals` prints them.
namespace Kwy {
namespace {

constexpr int DUELS = 600; // for each pair of teams

struct Pairing {
    const char* name;
    float strength;     // of the rival, compared with the player's
    double least, most; // share of won duels
};
constexpr Pairing PAIRINGS[] = {{"a fifth weaker", 0.8f, 0.5, 0.65},
                                {"equal", 1, 0.45, 0.6},
                                {"a fifth stronger", 1.2f, 0.4, 0.55}};

bool Wins(RaceSetup setup) {
    Random chance(setup.Seed);
    const float sprintAt = chance.Between(0.1f, 0.5f); // of the road left
    Race race(std::move(setup));
    bool hasSprinted = false;
    while (!race.Finished) {
        Cyclist& leader = *race.PlayerLeader;
        const float left = 1 - leader.GetCurrentTile() / float(race.Map.LengthInTiles);
        if (!hasSprinted && !leader.Finished && left <= sprintAt) {
            const auto offered = GetPossibleActions(leader);
            constexpr auto SPRINT = CyclistActionType::SPRINTING_SPRINT_BEHIND_SOMEONE;
            if (std::find(offered.begin(), offered.end(), SPRINT) != offered.end()) {
                race.PlayerTeam().ActionChosenByPlayer(SPRINT, leader, {});
                hasSprinted = true;
            }
        }
        race.Step();
    }
    return race.GetCyclistById(race.Map.LastGateData().Ranking.front()).IsPlayerCyclist;
}

} // namespace

FIGURE("rivals: figures out of range", "") {
    StartedGame game;
    const auto& invented = GameDataManager::Instance().TournamentsFakePlayerList;
    const auto nearest = [&](float rating) {
        return *std::min_element(invented.begin(), invented.end(), [&](auto& a, auto& b) {
            return std::abs(GetTeamValue(a) - rating) < std::abs(GetTeamValue(b) - rating);
        });
    };
    int outOfRange = 0;
    for (const Pairing& pairing : PAIRINGS) {
        std::vector<RaceSetup> duels;
        for (int i = 0; i < DUELS; ++i) {
            const float rating = 40 + float(i % 4) * 30;
            const auto own = InventedOpponent(nearest(rating)).Team;
            const auto rival = InventedOpponent(nearest(rating * pairing.strength)).Team;
            own->IsPlayerTeam = true;
            Random random(std::uint64_t(i) + 1);
            const GeneratedStage road =
                GenerateRandomEtapeStaticData({.length = random.Between(128, 249)}, random);
            RaceSetup& setup = duels.emplace_back();
            AddPlayerSettings(setup);
            setup.Seed = std::uint64_t(i) + 1;
            setup.Mode = RaceMode::HEAD_TO_HEAD;
            setup.Etape = road.Etape;
            setup.MapText = road.MapText;
            setup.Teams = {EnterTeam(rival), EnterTeam(own)};
            StrengthenForSprint(setup.Teams.front());
        }
        const auto won = RideAll(duels, [](const RaceSetup& setup) { return int(Wins(setup)); });
        const double share = std::accumulate(won.begin(), won.end(), 0) / double(DUELS);
        const bool isFine = pairing.least <= share && share <= pairing.most;
        outOfRange += !isFine;
        if (FigureWord() == "rivals")
            fmt::print("{:<22}{:>5.0f}% won, {:.0f} to {:.0f}%{}\n", pairing.name, share * 100,
                       pairing.least * 100, pairing.most * 100, isFine ? "" : " !");
    }
    return outOfRange;
}

} // namespace Kwy

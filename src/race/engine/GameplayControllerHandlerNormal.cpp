#include "race/engine/GameplayControllerHandlerNormal.h"

#include "base/Sorting.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

namespace Kwy {

void GameplayControllerHandlerNormal::Start() {
    GameplayControllerHandlerGeneric::Start();
    race.Rankings.StartRanking();
    SetStartPositionOfCyclists();
    virtualTimeRankingUpdateTimes = Globals::VIRTUAL_RANKING_UPDATE_TIME;
}

bool GameplayControllerHandlerNormal::KeepsAllRiders(const Team& team) const {
    return team.IsPlayerTeam();
}

// On weak phones two riders of each computer team stay off the road: the weakest, never the leader.
void GameplayControllerHandlerNormal::InstantiateCyclistsAndTeams() {
    for (const StartingTeam& start : race.Setup.Teams) {
        Team& team = CreateTeam(start);
        std::vector<const StartingRider*> riders;
        for (const StartingRider& rider : start.Riders)
            if (rider.StaticData && riders.size() < Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM)
                riders.push_back(&rider);
        const bool isThinned = race.Setup.FewerRiders;
        SortBy(
            riders,
            [isThinned](const StartingRider* rider) {
                return (rider->IsLeader ? 10000 : 0) + (isThinned ? rider->OverallValue : 0);
            },
            true);
        const std::size_t active =
            isThinned && !KeepsAllRiders(team)
                ? Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM_FOR_OPTIMIZED_PERFORMANCE
                : Globals::NUMBER_OF_CYCLISTS_IN_A_TEAM;
        for (std::size_t i = 0; i < riders.size(); ++i)
            CreateCyclistObject(team, *riders[i], i >= active);
    }
}

namespace {

// The smaller, the further in front.
int GridKey(const Race& race, const Cyclist& cyclist) {
    const StartingRider& start = cyclist.Start;
    const StatisticsHelper& rankings = race.Rankings;
    int key = rankings.GetMainRankingIndex(cyclist);
    const auto prefer = [&key](int places, bool deserved) { key -= deserved ? places : 0; };
    const auto isTeamOfFirst = [&](const std::vector<Cyclist*>& ranking) {
        return !ranking.empty() && &ranking.front()->Team == &cyclist.Team;
    };
    prefer(10000, start.IsTimeRankingJerseyWearer);
    prefer(10000, start.IsAdditionalRankingJerseyWearer);
    prefer(10000, start.IsSprintRankingJerseyWearer && start.SprintPoints > 0);
    prefer(10000, start.IsMountainRankingJerseyWearer && start.MountainPoints > 0);
    prefer(2000, cyclist.IsPlayerCyclist);
    prefer(1000, isTeamOfFirst(rankings.TimeRanking));
    prefer(1000, isTeamOfFirst(rankings.AdditionalRanking));
    prefer(1000, isTeamOfFirst(rankings.SprintRanking) && start.SprintPoints > 0);
    prefer(1000, isTeamOfFirst(rankings.MountainRanking) && start.MountainPoints > 0);
    return key - int(cyclist.Team.Start.Value);
}

} // namespace

// Those who wear a jersey start in front, the others somewhere behind them.
void GameplayControllerHandlerNormal::SetStartPositionOfCyclists() {
    SortBy(race.Cyclists, [this](const Cyclist* cyclist) { return GridKey(race, *cyclist); });
    const float tile = race.Map.RoadElementWidthInSceneValues;
    int place = 0;
    for (Cyclist* cyclist : race.Cyclists) {
        const StartingRider& start = cyclist->Start;
        const auto put = [cyclist](float x, int lane) {
            cyclist->SetPosition({x, 0});
            cyclist->SetRoadLane(lane);
        };
        if (start.IsTimeRankingJerseyWearer)
            put(18, 4);
        else if (start.IsSprintRankingJerseyWearer && start.SprintPoints > 0)
            put(17, 2);
        else if (start.IsMountainRankingJerseyWearer && start.MountainPoints > 0)
            put(17, 6);
        else if (start.IsAdditionalRankingJerseyWearer)
            put(17, 4);
        else {
            const float back = float(place) * tile / 5 + race.Random.Between(0.0f, 2 * tile);
            put(17 - back, race.Random.Between(0, Globals::ROAD_LANES_NUMBER - 1));
        }
        ++place;
    }
}

void GameplayControllerHandlerNormal::UpdateVirtualTimeRanking(float seconds) {
    virtualTimeRankingUpdateTimes -= seconds;
    if (virtualTimeRankingUpdateTimes > 0)
        return;
    virtualTimeRankingUpdateTimes = Globals::VIRTUAL_RANKING_UPDATE_TIME;
    race.Rankings.UpdateVirtualTimeRanking();
}

} // namespace Kwy

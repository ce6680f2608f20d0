#include "race/engine/CyclistRankingDataHandler.h"

#include "data/RankingRules.h"
#include "race/engine/Race.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy {

namespace {

constexpr int TILES_AHEAD = 65;
constexpr int REALLY_CLOSE = 20;     // tiles
constexpr int TILES_BEHIND_ROAD = 5; // gates are looked for up to there

// The lesson about climbs knows only one kind of them.
EtapeGateStaticData AsTaught(EtapeGateStaticData line, int lesson) {
    if (line.IsMountainGate() && (lesson == 2 || lesson == 5))
        line.Type = EtapeGateType::GATE_TYPE_MOUNTAIN_2;
    return line;
}

} // namespace

void CyclistRankingDataHandler::Reset() {
    VirtualTime = 0;
    VirtualSprintPoints = VirtualMountainPoints = 0;
    previousTileForGates = previousTileForGatesAhead = 0;
}

void CyclistRankingDataHandler::Update() {
    Map& map = cyclist.Race.Map;
    const int tile = cyclist.GetCurrentTile();
    const int passed = std::min(tile, map.LengthInTiles + TILES_BEHIND_ROAD);
    for (; previousTileForGates < passed; ++previousTileForGates)
        if (EtapeGateData* gate = map.GetGate(previousTileForGates))
            PassGate(*gate);

    if (approachingGate && approachingGate->StaticData->TilePosition < tile)
        approachingGate = nullptr;
    const int seen = std::min(tile + TILES_AHEAD, map.LengthInTiles);
    for (; previousTileForGatesAhead < seen; ++previousTileForGatesAhead)
        if (const EtapeGateData* gate = map.GetGate(previousTileForGatesAhead)) {
            approachingGate = gate;
            if (cyclist.IsPlayerCyclist)
                cyclist.Race.Events().GateAhead(cyclist, *gate);
        }
}

// Riders who come to the finish together get the time of the first of them.
void CyclistRankingDataHandler::PassGate(EtapeGateData& gate) {
    Race& race = cyclist.Race;
    float time = race.GetCurrentRaceTime();
    if (!gate.StaticData->IsFinishLine) {
        HandleGate(gate, time);
        return;
    }

    float& groupTime = race.GroupManager.CyclistsGroupFinishTime;
    if (gate.Ranking.empty()) {
        groupTime = 0;
        if (cyclist.IsPlayerCyclist)
            race.Events().FirstOverTheLine(cyclist);
    }
    cyclist.Finished = true;
    if (groupTime <= 0)
        groupTime = time;
    const int place = HandleGate(gate, groupTime);
    const auto& riders = race.Cyclists;
    if (place < int(riders.size()) &&
        cyclist.Position().x - riders[std::size_t(place)]->Position().x >
            Globals::GROUPS_MERGING_GAP)
        groupTime = 0;
}

int CyclistRankingDataHandler::HandleGate(EtapeGateData& gate, float time) {
    const Race& race = cyclist.Race;
    const EtapeGateStaticData& line = *gate.StaticData;
    gate.Ranking.push_back(cyclist.AssignedId);
    const int place = int(gate.Ranking.size());
    const GatePointRules& rules = *race.Setup.Tables.EtapeGateTypeStaticDataDictionary;
    const int raw = race.Setup.CompetitionRawType;
    time += float(place) / 1000; // keeps the order of a group
    if (line.IsFinishLine)
        time -= float(BonusTimeOnArrival(place, rules, raw));
    gate.CyclistsTime.push_back(time);

    const int sprintPoints = SprintPointForGate(*race.Map.StaticData, line, place, rules, raw);
    const int mountainPoints =
        MountainPointForGate(AsTaught(line, race.Setup.Tutorial), place, rules, raw);
    // The first one who gets nothing closes the gate for those behind him.
    if (line.Type == EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT)
        gate.FlagNoMorePoints |= sprintPoints < 1;
    else if (line.IsMountainGate())
        gate.FlagNoMorePoints |= mountainPoints < 1;

    StatisticsHelper& rankings = cyclist.Race.Rankings;
    if (mountainPoints > 0) {
        VirtualMountainPoints += mountainPoints;
        rankings.ReorderMountainRanking(cyclist);
    }
    if (sprintPoints > 0) {
        VirtualSprintPoints += sprintPoints;
        rankings.ReorderSprintRanking(cyclist);
    }
    if (line.IsFinishLine)
        VirtualTime = time;
    cyclist.Race.Events().GatePassed(cyclist, gate, place, mountainPoints, sprintPoints);
    return place;
}

bool CyclistRankingDataHandler::IsApproachingAGate() const {
    return approachingGate && cyclist.GetCurrentTile() < approachingGate->StaticData->TilePosition;
}

bool CyclistRankingDataHandler::IsApproachingAGateAndReallyClose() const {
    return IsApproachingAGate() &&
           approachingGate->StaticData->TilePosition < cyclist.GetCurrentTile() + REALLY_CLOSE;
}

bool CyclistRankingDataHandler::ApproachingAGateIsAFinishLine() const {
    return approachingGate && approachingGate->StaticData->IsFinishLine;
}

} // namespace Kwy

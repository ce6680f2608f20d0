#pragma once

#include "data/CareerTables.h"
#include "data/EventTables.h"
#include "data/RaceTables.h"

#include <map>
#include <memory>
#include <vector>

// What a stage is worth, told from records alone: the career and the screens use it without a race.
namespace Kwy {

class CyclistData;
class EtapeData;
class TeamData;

using GatePointRules = std::map<int, EtapeGateTypeStaticData>; // by raw rule value

// The points of a place at a gate; those of all places together for a place below 1.
int SprintPointForGate(const EtapeStaticData& stage, const EtapeGateStaticData& gate, int place,
                       const GatePointRules& rules, int rawRuleValue);
int MountainPointForGate(const EtapeGateStaticData& gate, int place, const GatePointRules& rules,
                         int rawRuleValue);

// The riders of a competition, the best one first, by what its stages have brought them. The
// additional ranking leaves out who is too old or, under Ostrana's rules, has no points of both
// kinds.
std::vector<std::shared_ptr<CyclistData>>
OrderForJerseyRanking(std::vector<std::shared_ptr<CyclistData>> riders, JerseyType jerseyType,
                      CompetitionType competitionType);
std::vector<std::shared_ptr<TeamData>>
OrderForTeamRanking(std::vector<std::shared_ptr<TeamData>> teams);

float GetStageTime(const EtapeData& stage, const CyclistData& rider);
void AddRankingValues(EtapeData& stage, const CyclistData& rider, float time, int sprintPoints,
                      int mountainPoints);

} // namespace Kwy

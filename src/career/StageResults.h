#pragma once

#include "data/CareerTables.h"
#include "data/EventTables.h"
#include "data/RaceTables.h"

#include <map>
#include <memory>
#include <vector>

// The results of a stage, from records alone: the career and the screens need no race for it.
namespace Kwy {

class CompetitionStateData;
class CyclistData;
class EtapeData;
class Random;
class TeamData;

using GatePointRules = std::map<int, EtapeGateTypeStaticData>; // by raw rule value

// What a ranking looks at.
struct RankedValues {
    float Time = 0;
    int SprintPoints = 0, MountainPoints = 0;
    int Age = 0;
    int CombinedPoints = 0; // written by the combined ranking: the sum of three places, or -1
};
// Which of the riders is first, second ... The additional ranking leaves out riders who are too old
// or, under Ostrana's rules, lack points of one kind.
std::vector<std::size_t> RankingOrder(std::vector<RankedValues>& riders, JerseyType jerseyType,
                                      CompetitionType competitionType);

// The points of a place at a gate; those of all places together for a place below 1.
int SprintPointForGate(const EtapeStaticData& stage, const EtapeGateStaticData& gate, int place,
                       const GatePointRules& rules, int rawRuleValue);
int MountainPointForGate(const EtapeGateStaticData& gate, int place, const GatePointRules& rules,
                         int rawRuleValue);
// Seconds taken off the time of the first ones at the finish.
int BonusTimeOnArrival(int place, const GatePointRules& rules, int rawRuleValue);

// The riders of a competition in the order of one of its rankings.
std::vector<std::shared_ptr<CyclistData>>
OrderForJerseyRanking(std::vector<std::shared_ptr<CyclistData>> riders, JerseyType jerseyType,
                      CompetitionType competitionType);
std::vector<std::shared_ptr<TeamData>>
OrderForTeamRanking(std::vector<std::shared_ptr<TeamData>> teams);

// Who wears which jersey from now on; none: nobody. The leader of several rankings wears the most
// important jersey.
struct RankingLeaders {
    std::shared_ptr<CyclistData> additional, sprint, mountain, time;
};
void GiveJerseys(const std::vector<std::shared_ptr<CyclistData>>& riders,
                 const RankingLeaders& leaders);

// The night after a stage: nobody starts the next one exhausted, and computer teams share out
// points of energy: their leader first, then the others by their time.
void RestTiredCyclists(const std::vector<std::shared_ptr<CyclistData>>& riders);
void AutoAssignCyclistEnergy(TeamData& team, const EtapeStaticData& stage, int points);
// The player's riders get theirs point by point, where he sees it: how many each, and adding one.
// False: he needs none.
std::vector<int> GetListOfEnergyPointsForEachCyclist(const TeamData& team);
bool AddEnergyForCyclist(CyclistData& rider);

float GetStageTime(const EtapeData& stage, const CyclistData& rider);
void AddRankingValues(EtapeData& stage, const CyclistData& rider, float time, int sprintPoints,
                      int mountainPoints);

// A stage that nobody rides: each rider's time is drawn around what his value promises, and fills
// the stage's gates and stored results. Gates know the riders by their place in TourCyclists.
struct PlayerResult {
    int BestPlace = 0; // at the finish
    int SprintPoints = 0, MountainPoints = 0;
};
PlayerResult DrawStageResults(CompetitionStateData& competition, EtapeData& stage,
                              bool isTeamTimeTrial, const GatePointRules& rules, Random& random);

} // namespace Kwy

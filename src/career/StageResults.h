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

// The values that rankings compare.
struct RankedValues {
    float Time = 0;
    int SprintPoints = 0, MountainPoints = 0;
    int Age = 0;
    int CombinedPoints = 0; // written by the combined ranking: the sum of three places, or -1

    float In(JerseyType ranking) const; // seconds, or points of that kind
};
// Which of the riders is first, second ... The additional ranking leaves out riders who are too old
// or, under Ostrana's rules, lack points of one kind.
std::vector<std::size_t> RankingOrder(std::vector<RankedValues>& riders, JerseyType jerseyType,
                                      CompetitionType competitionType);

// The points for a place at a gate. A place below 1 gives the sum for all places.
int SprintPointForGate(const EtapeStaticData& stage, const EtapeGateStaticData& gate, int place,
                       const GatePointRules& rules, int rawRuleValue);
int MountainPointForGate(const EtapeGateStaticData& gate, int place, const GatePointRules& rules,
                         int rawRuleValue);
// The bonus seconds for the first riders at the finish.
int BonusTimeOnArrival(int place, const GatePointRules& rules, int rawRuleValue);

// What a rider has won in a race after so many of its stages.
RankedValues ResultsAfter(int stages, const CompetitionStateData& race, const CyclistData& rider);

// The riders in the order of a ranking, and the teams, by their GetRankingValue.
std::vector<std::shared_ptr<CyclistData>>
OrderForJerseyRanking(std::vector<std::shared_ptr<CyclistData>> riders, JerseyType jerseyType,
                      CompetitionType competitionType);
std::vector<std::shared_ptr<TeamData>>
OrderForTeamRanking(std::vector<std::shared_ptr<TeamData>> teams);

// Who wears which jersey from now on; none if nobody does. A rider who leads several rankings wears
// the most important jersey.
struct RankingLeaders {
    std::shared_ptr<CyclistData> additional, sprint, mountain, time;
};
void GiveJerseys(const std::vector<std::shared_ptr<CyclistData>>& riders,
                 const RankingLeaders& leaders);

// The rest after a stage: no rider starts the next one exhausted, and the riders of computer teams
// share points of energy: the leader first, then the others by their time.
void RestTiredCyclists(const std::vector<std::shared_ptr<CyclistData>>& riders);
void AutoAssignCyclistEnergy(TeamData& team, const EtapeData& stage, int points);
// The player's riders get their energy point by point, while he watches. The first function gives
// the number of points for each rider; the second adds one, and gives false if the rider needs
// none.
std::vector<int> GetListOfEnergyPointsForEachCyclist(const TeamData& team);
bool AddEnergyForCyclist(CyclistData& rider);

float GetStageTime(const EtapeData& stage, const CyclistData& rider);
void AddRankingValues(EtapeData& stage, const CyclistData& rider, float time, int sprintPoints,
                      int mountainPoints);

// A stage that is not ridden: each rider gets a random time around the one that his value leads to.
// The results go to the stage's gates and rankings. Gates know riders by their position in
// TourCyclists.
struct PlayerResult {
    int BestPlace = 0; // of his riders, at the finish
    int SprintPoints = 0, MountainPoints = 0;
};
PlayerResult DrawStageResults(CompetitionStateData& competition, EtapeData& stage,
                              bool isTeamTimeTrial, const GatePointRules& rules, Random& random);

} // namespace Kwy

#pragma once

#include "data/RankingRules.h"

#include <memory>
#include <vector>

// The results of a stage, from records alone: the career and the screens need no race for it.
namespace Kwy {

class CompetitionStateData;
class CyclistData;
class EtapeData;
class Random;
class TeamData;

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

#pragma once

#include <map>
#include <memory>
#include <string>

namespace Kwy {

// What a rider has won in all his races for the player.
struct CyclistStatisticData : std::enable_shared_from_this<CyclistStatisticData> {
    int CyclistId = 0;
    int VictoriesCount = 0; // of stages
    int PodiumsCount = 0;   // of whole competitions
    std::map<int, int> CompetitionsParticipationCounts, BestCompetitionsRanks; // by competition id

    // Both also save the statistics; 1 is the best rank.
    void StageFinishedUpdate(int stageRank, bool update);
    void CompetitionFinishedUpdate(int competitionId, int timeRankingRank, int sprintRankingRank,
                                   int mountainRankingRank, bool update);
};

// The form in which both maps are kept: "1001:2,1002:5,"
std::string MapText(const std::map<int, int>& numbers);
std::map<int, int> ReadMapText(const std::string& text); // may throw a FormatError

} // namespace Kwy

#pragma once

#include "career/EtapeData.h"
#include "engine/Task.h"
#include "team/TeamData.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

// One race of the career in one season: its teams, its stages, and the player's record on each.
class CompetitionStateData : public std::enable_shared_from_this<CompetitionStateData> {
public:
    CompetitionStateData(int season, CompetitionPtr data)
        : StaticData(std::move(data)), SeasonNumber(season) {}

    CompetitionPtr StaticData;
    int SeasonNumber; // 1 to 5
    bool EnergyToRefill = false;
    bool RewardsClaimed = false; // those for the whole race
    std::vector<EtapeDataPtr> EtapesDataList;
    std::vector<EtapeObjectivesPtr> StageObjectives;   // one for each stage
    std::vector<TeamDataPtr> TourTeams;                // the player's first; empty until it starts
    TeamDataPtr PlayerTeam;                            // one of them
    const std::vector<CyclistDataPtr>& TourCyclists(); // of all teams

    void Init();
    void InitIfNeeded();
    // Teams and results as before the first stage; the player's records stay.
    void Reset(int season);

    const std::vector<int>& GetParticipatingTeams() const {
        return StaticData->ParticipatingTeamsIdList;
    }
    // Starts the race with a copy of that team, or with the player's best riders.
    void InitializeWithTeam(const TeamDataPtr& teamData, bool saveData);

    // The first stage that is not passed, else the last one; none without stages.
    EtapeDataPtr GetLastUnlockedEtapeData() const;
    int StarsToUnlock() const;
    int GetAmountOfGatheredStars() const;

private:
    std::vector<CyclistDataPtr> tourCyclists; // empty: to be collected
};
using CompetitionStatePtr = std::shared_ptr<CompetitionStateData>;

} // namespace Kwy

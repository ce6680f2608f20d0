#include "career/CareerStateData.h"
#include "team/TeamData.h"

#include <algorithm>

namespace Kwy {

// Defined here and not in team/, since the results belong to the career, a later folder.
float CyclistData::GetRankingValue(Kwy::JerseyType jerseyType) const {
    const Kwy::CareerStateData& career = Career();
    const TeamDataPtr team = TeamData.lock();
    const CompetitionStatePtr race =
        career.StageOfShownResults
            ? career.StageOfShownResults->CompetitionStateDataReference.lock()
            : career.GetCurrentCompetition();
    if (!race || !team)
        return 0;
    const auto teamPlace =
        std::size_t(std::ranges::find(race->TourTeams, team) - race->TourTeams.begin());
    const auto riderPlace = std::size_t(
        std::ranges::find_if(team->Cyclists,
                             [this](const CyclistDataPtr& rider) { return rider.get() == this; }) -
        team->Cyclists.begin());
    if (teamPlace == race->TourTeams.size() || riderPlace >= TeamRankingData::CYCLISTS)
        return 0;

    const std::int64_t lastStage = career.StageOfShownResults
                                       ? career.StageOfShownResults->StaticData->EtapeId
                                       : career.SelectedEtapeId;
    float sum = 0;
    for (const EtapeDataPtr& stage : race->EtapesDataList) {
        const bool isLast = stage->StaticData->EtapeId == lastStage;
        if (isLast && !career.StageOfShownResults)
            return sum;
        if (teamPlace < stage->Rankings.size()) {
            const TeamRankingData& row = stage->Rankings[teamPlace];
            sum += jerseyType == Kwy::JerseyType::MOUNTAIN_RANKING_JERSEY
                       ? float(row.MountainPoints[riderPlace])
                   : jerseyType == Kwy::JerseyType::SPRINT_RANKING_JERSEY
                       ? float(row.SprintPoints[riderPlace])
                       : row.Time[riderPlace];
        }
        if (isLast)
            return sum;
    }
    return 0; // the selected stage belongs to another race
}

} // namespace Kwy

#include "base/Sorting.h"
#include "career/CareerResultsPopup.h"
#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "team/TeamData.h"
#include "ui/ModalManager.h"

// Rankings of the race and stage that the player looks at. Where the race is known, TourRankings
// tells more.
namespace Kwy {

// Defined here and not in team/, since the results belong to the career, a later folder.
float CyclistData::GetRankingValue(Kwy::JerseyType jerseyType) const {
    const Ref<CareerResultsPopup> popup = ModalManager::Find<CareerResultsPopup>();
    const bool readsResult = popup && popup->IsStillOpen();
    const EtapeDataPtr stage = readsResult ? popup->EtapeData() : Career().GetSelectedStage();
    const auto race = stage ? stage->CompetitionStateDataReference.lock() : nullptr;
    const int counted = stage ? stage->StaticData->EtapeNumber - (readsResult ? 0 : 1) : 0;
    return race ? ResultsAfter(counted, *race, *this).In(jerseyType) : 0;
}

std::vector<CyclistDataPtr> OrderForJerseyRanking(std::vector<CyclistDataPtr> riders,
                                                  JerseyType jerseyType,
                                                  CompetitionType competitionType) {
    std::vector<RankedValues> values;
    for (const CyclistDataPtr& rider : riders)
        values.push_back({rider->TotalTime(), rider->SprintPoints(), rider->MountainPoints(),
                          rider->StaticData ? rider->StaticData->Age : 0,
                          rider->CombinedRankingPoints});
    std::vector<CyclistDataPtr> ranking;
    for (std::size_t i : RankingOrder(values, jerseyType, competitionType))
        ranking.push_back(riders[i]);
    for (std::size_t i = 0; i < riders.size(); ++i)
        riders[i]->CombinedRankingPoints = values[i].CombinedPoints;
    return ranking;
}

std::vector<TeamDataPtr> OrderForTeamRanking(std::vector<TeamDataPtr> teams) {
    SortBy(teams, [](const TeamDataPtr& team) { return team->TotalTime() * 10000; });
    return teams;
}

} // namespace Kwy

#include "team/RaceStatisticsView.h"

#include "career/CareerStateData.h"
#include "data/LocalizationManager.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "online/SpriteLoader.h"
#include "player/CyclistStatisticData.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(CyclistDetailsStatistisTableCell);
REGISTER_COMPONENT(RaceStatisticsView);

void CyclistDetailsStatistisTableCell::Wire(Wiring& w) {
    WIRE(competitionNameLabel);
    WIRE_OPTIONAL(participationCountLabel);
    WIRE(bestRankLabel, background, logo);
    WIRE_OPTIONAL(defaultBackgroundColor1, defaultBackgroundColor2, specialBackgroundColor1,
                  specialBackgroundColor2);
}

void CyclistDetailsStatistisTableCell::Setup(bool backgroundColor, int bestRank,
                                             int participationCount,
                                             const CompetitionStaticData& competition) {
    const bool won = bestRank == 1;
    background->color = won ? backgroundColor ? specialBackgroundColor1 : specialBackgroundColor2
                        : backgroundColor ? defaultBackgroundColor1
                                          : defaultBackgroundColor2;
    const std::string rank = bestRank < 1 ? "-" : Helpers::GetRankText(bestRank);
    bestRankLabel->text = won ? "<color=sun>" + rank + "</color>" : rank;
    competitionNameLabel->text = competition.Name;
    if (participationCountLabel)
        participationCountLabel->text =
            Localized("ID_STATISTICS_PARTICIPATIONS", {fmt::format("\n{}", participationCount)});
    SpriteLoader::LoadSprite(logo, competition.LogoImageAssetBundle, competition.LogoImageName);
}

void RaceStatisticsView::Wire(Wiring& w) {
    WIRE(victoriesLabel, podiumsLabel, statisticsNoDataLabel, table, cell);
}

void RaceStatisticsView::SetStatisticsData(const CyclistStatisticData* data) {
    victoriesLabel->text =
        Localized("ID_STATISTICS_VICTORIES", {std::to_string(data ? data->VictoriesCount : 0)});
    podiumsLabel->text =
        Localized("ID_STATISTICS_PODIUMS", {std::to_string(data ? data->PodiumsCount : 0)});
    for (const Ref<Object>& old : cells)
        if (old)
            old->DestroyNow();
    cells.clear();
    if (data)
        for (const auto& [competitionId, participations] : data->CompetitionsParticipationCounts) {
            const CompetitionPtr competition = Career().FindCompetitionStaticData(competitionId);
            if (!competition)
                continue;
            const auto best = data->BestCompetitionsRanks.find(competitionId);
            Object& row = cell.Make(*table);
            row.Get<CyclistDetailsStatistisTableCell>()->Setup(
                cells.size() % 2 == 1,
                best == data->BestCompetitionsRanks.end() ? -1 : best->second, participations,
                *competition);
            cells.push_back(&row);
        }
    statisticsNoDataLabel->text = Localized("ID_STATISTICS_NO_DATA_COMPETITIONS_NOT_FINISHED_YET");
    statisticsNoDataLabel->visible = cells.empty();
}

} // namespace Kwy

#include "career/TimeTrial.h"

#include "base/Find.h"
#include "base/Random.h"
#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "career/TourRankings.h"
#include "data/GameDataManager.h"
#include "online/OrbituneManager.h"
#include "player/CyclistStatisticData.h"
#include "team/TeamData.h"

#include <algorithm>
#include <utility>

namespace Kwy {

namespace {

constexpr float ENERGY_OF_A_TIME_TRIAL = 2000;

void RecordStatistics(CompetitionStateData& competition, const EtapeData& stage,
                      const TourRankings& rankings) {
    OrbituneManager& manager = OrbituneManager::Instance();
    const std::vector<CyclistDataPtr>& riders = competition.TourCyclists();
    for (const CyclistDataPtr& rider : competition.PlayerTeam->Cyclists) {
        const auto statistics = manager.GetCyclistStatisticsData(rider->CyclistId());
        const int id = int(std::ranges::find(riders, rider) - riders.begin());
        for (const GateDataPtr& gate : stage.EtapeGatesData) {
            const auto place = std::ranges::find(gate->Ranking, id);
            statistics->StageFinishedUpdate(int(place - gate->Ranking.begin()) + 1, false);
        }
    }
    if (competition.EtapesDataList.back().get() == &stage)
        rankings.RecordFinishedTour();
    manager.SendToServerDataAboutCyclistsStatistics(competition.PlayerTeam->Cyclists);
}

// The team of the best rider who does not belong to the player.
std::string BestOtherTeam(CompetitionStateData& competition, const EtapeData& stage) {
    const std::vector<CyclistDataPtr>& riders = competition.TourCyclists();
    for (const int id : stage.EtapeGatesData.back()->Ranking)
        for (const TeamDataPtr& team : competition.TourTeams)
            if (team != competition.PlayerTeam &&
                Contains(team->Cyclists, riders.at(std::size_t(id))))
                return team->Name();
    return "";
}

// On a new phone the player's record has his place, but the stage's results are missing and are
// drawn at random. Then his leader changes places with the rider who was drawn there, so that a
// race that he has won stays won.
void GiveRecordedPlace(CompetitionStateData& competition, EtapeData& stage) {
    const std::vector<CyclistDataPtr>& riders = competition.TourCyclists();
    const std::vector<int>& order = stage.EtapeGatesData.back()->Ranking;
    const EtapeObjectivesPtr record = competition.FindObjectives(stage.StaticData->EtapeId);
    const auto leader = std::ranges::find_if(riders, [&](const CyclistDataPtr& rider) {
        return rider->TeamData.lock() == competition.PlayerTeam && rider->IsLeader();
    });
    if (!record || record->BeTopXRank < 1 || std::size_t(record->BeTopXRank) > order.size() ||
        leader == riders.end())
        return;
    const CyclistData& other = *riders.at(std::size_t(order[std::size_t(record->BeTopXRank) - 1]));
    const float gain = GetStageTime(stage, **leader) - GetStageTime(stage, other);
    AddRankingValues(stage, **leader, -gain, 0, 0);
    AddRankingValues(stage, other, gain, 0, 0);
}

// For the messages of the fans.
void RecordOutcome(bool isWon, std::string bestOtherTeam) {
    CareerStateData& career = Career();
    career.PlayerWonLastStage = isWon;
    career.PlayerAlmostLostLastStage = career.PlayerAlmostWonLastStage = false;
    career.LastStageWasFlat = true;
    career.ClosestEnemyTeam = std::move(bestOtherTeam);
}

} // namespace

void RankingsHelpers::SimulateTimeTrial(CompetitionStateData& competition, EtapeData& stage,
                                        bool isTeamTimeTrial, bool handleOnlyRankings,
                                        Random& random) {
    GameDataManager& data = GameDataManager::Instance();
    const PlayerResult result = DrawStageResults(competition, stage, isTeamTimeTrial,
                                                 data.EtapeGateTypeStaticDataDictionary, random);
    if (handleOnlyRankings)
        GiveRecordedPlace(competition, stage);
    const TourRankings rankings(competition);
    rankings.GiveJerseys();
    if (handleOnlyRankings)
        return;

    RecordOutcome(result.BestPlace == 1, BestOtherTeam(competition, stage));
    for (const CyclistDataPtr& rider : competition.PlayerTeam->Cyclists)
        rider->Energy = std::max(0.0f, rider->Energy - ENERGY_OF_A_TIME_TRIAL);
    competition.EnergyToRefill = true;
    RecordStatistics(competition, stage, rankings);
    const CompetitionStatePtr reachedBefore = Career().GetLastUnlockedCompetition();
    if (const EtapeObjectivesPtr objectives = competition.FindObjectives(stage.StaticData->EtapeId))
        objectives->UpdateObjectives(result.BestPlace, result.SprintPoints, result.MountainPoints);
    Career().LastPlayedGameplayStage = stage.StaticData->EtapeId;
    competition.HandleStageEnd(stage.StaticData->EtapeId, reachedBefore);
    RestTiredCyclists(competition.TourCyclists());
    competition.SaveDynamicData();
}

void CompetitionStateData::CheckIfRankingsGenerationNeeded() {
    const EtapeDataPtr last = CreateMissingRankings();
    if (!last)
        return;
    CareerStateData& career = Career();
    career.SelectedSeason = SeasonNumber;
    career.SelectedCompetition = StaticData->CompetitionId;
    career.SelectedEtapeId = last->StaticData->EtapeId;
}

EtapeDataPtr CompetitionStateData::CreateMissingRankings() {
    if (TourTeams.empty()) // the race has not started, so it has no rankings
        return nullptr;
    Random random;
    EtapeDataPtr last;
    for (const EtapeObjectivesPtr& objectives : StageObjectives) {
        EtapeData& stage = *objectives->EtapeDataReference;
        const bool hasRankings = !stage.Rankings.empty() && stage.Rankings.front().Time[0] > 0;
        if (hasRankings || objectives->GetAchievedStarsAllTime() == 0)
            continue;
        stage.Reset();
        RankingsHelpers::SimulateTimeTrial(*this, stage, false, true, random);
        last = objectives->EtapeDataReference;
    }
    if (last)
        SaveLocalPart();
    return last;
}

} // namespace Kwy

#pragma once

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"

namespace Kwy {

// Brings the career to this stage (from 1): all stages before it are won, with so many stars each,
// and every finished race is paid.
inline CompetitionStatePtr ReachStage(int season, int competitionId, int stage, int stars = 2) {
    CareerStateData& career = Career();
    const CompetitionStatePtr last = career.GetCompetition(season, competitionId);
    for (const auto& races : career.CompetitionStateDataList)
        for (const CompetitionStatePtr& race : races) {
            const bool isBefore =
                race->SeasonNumber < season ||
                (race->SeasonNumber == season && race->StaticData->Order < last->StaticData->Order);
            race->RewardsClaimed = isBefore;
            for (std::size_t i = 0; i < race->StageObjectives.size(); ++i) {
                EtapeObjectivesData& record = *race->StageObjectives[i];
                record.Reset();
                if (!isBefore && (race != last || int(i) + 1 >= stage))
                    continue;
                record.StarsReceived_Masked = (1 << stars) - 1;
                record.BeTopXRank = 7;
            }
            race->SaveDynamicData({}, false);
        }
    career.GetStarsAmount();
    career.SelectedSeason = season;
    career.SelectedCompetition = competitionId;
    return last;
}

// Ends a stage in the career as a race does: the last one, or the one with this number.
inline void FinishStage(int rank, int number = 0) {
    CareerStateData& career = Career();
    CompetitionStateData& race = *career.GetCurrentCompetition();
    EtapeObjectivesData& stage = number > 0 ? *race.StageObjectives.at(std::size_t(number) - 1)
                                            : *race.StageObjectives.back();
    const std::int64_t id = stage.EtapeDataReference->StaticData->EtapeId;
    if (race.TourTeams.empty())
        race.InitializeWithTeam(nullptr, true);
    career.SelectedEtapeId = career.LastPlayedGameplayStage = id;
    stage.UpdateObjectives(rank, 0, 0);
    race.HandleStageEnd(id);
    PlayerProfile::Instance().SaveRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG,
                                         PlayerProfile::Push::NONE);
    race.SaveDynamicData();
    *KWYScreenManager::SCREEN_TO_REDIRECT = KWYScreenManager::ScreenToRedirectType::STAGE;
}

} // namespace Kwy

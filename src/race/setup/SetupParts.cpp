#include "race/setup/SetupParts.h"

#include "data/GameDataManager.h"
#include "runtime/Globals.h"
#include "team/BikeData.h"
#include "team/TeamData.h"

namespace Kwy {

bool AreSpecialScenariosAllowed(int competitionId, int lastUnlockedSeason) {
    return lastUnlockedSeason > 1 ||
           (competitionId != Globals::COMPETITION_ID_1_SPECIAL_SCENARIOS_LOCKED &&
            competitionId != Globals::COMPETITION_ID_2_SPECIAL_SCENARIOS_LOCKED);
}

StartingTeam EnterTeam(const TeamDataPtr& team) {
    StartingTeam start;
    start.Data = team;
    start.Name = team->Name();
    start.IsPlayerTeam = team->IsPlayerTeam;
    start.IsHeadToHeadRival = team->IsHeadToHeadRival;
    start.Value = team->GetValue();
    for (const CyclistDataPtr& rider : team->Cyclists) {
        StartingRider& entry = start.Riders.emplace_back();
        entry.Data = rider;
        entry.StaticData = rider->StaticData;
        entry.IsLeader = rider->IsLeader();
        for (std::size_t skill = 0; skill < SKILL_SETS; ++skill) {
            const CyclistSkillsSetData& trained = *rider->Skills()[skill];
            *entry.Skills.All()[skill] = {SkillSetType(skill),
                                          trained.FlatMainEffectWithTrainingAndBike(),
                                          trained.MountainMainEffectWithTrainingAndBike()};
        }
        entry.OverallValue = rider->GetOverallValue();
        if (const BikeDataPtr bike = rider->BikeData(); bike && bike->StaticData)
            entry.BikeWeight = bike->StaticData->Weight;
        entry.Energy = rider->Energy;
        entry.IsTimeRankingJerseyWearer = rider->IsTimeRankingJerseyWearer;
        entry.IsMountainRankingJerseyWearer = rider->IsMountainRankingJerseyWearer;
        entry.IsSprintRankingJerseyWearer = rider->IsSprintRankingJerseyWearer;
        entry.IsAdditionalRankingJerseyWearer = rider->IsAdditionalRankingJerseyWearer;
    }
    return start;
}

RaceTables CurrentRaceTables() {
    const GameDataManager& data = GameDataManager::Instance();
    RaceTables tables;
    tables.BasicCyclistsTemplates = &data.BasicCyclistsTemplates;
    tables.EtapeGateTypeStaticDataDictionary = &data.EtapeGateTypeStaticDataDictionary;
    tables.AIObjectiveStaticDataList = &data.AIObjectiveStaticDataList;
    tables.BoostersDataList = &data.BoostersDataList;
    tables.Balance = &SimpleBalanceData::Current();
    tables.RecommendedGearscoreForOpponents =
        data.GetSimpleDataFloat("recommended_gearscore_for_opponents", 0.5f);
    tables.EndGameplayWhenLessRidersThan =
        data.GetSimpleDataFloat("end_gameplay_when_less_riders_than", 0.4f);
    return tables;
}

} // namespace Kwy

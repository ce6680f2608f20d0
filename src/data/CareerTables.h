#pragma once

#include "data/RaceTables.h"
#include "runtime/Globals.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Kwy {

struct EtapeStaticData;

// A line across the road, such as a sprint or a summit.
struct EtapeGateStaticData {
    EtapeGateType Type = EtapeGateType::NONE;
    std::string Name;
    float SummitLength = 0, SummitPercentage = 0;
    int TilePosition = 0;
    bool IsFinishLine = false;
    std::weak_ptr<EtapeStaticData> EtapeStaticDataReference;

    bool IsSprintGate() const {
        return Type == EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT ||
               Type == EtapeGateType::GATE_TYPE_FINISH_LINE;
    }
    bool IsMountainGate() const {
        return Type >= EtapeGateType::GATE_TYPE_MOUNTAIN_HC &&
               Type <= EtapeGateType::GATE_TYPE_MOUNTAIN_4;
    }
};
using GatePtr = std::shared_ptr<EtapeGateStaticData>;

struct EtapeMessageStaticData {
    std::string Name, LocalizationTag;
    int TilePosition = 0;
};

// What a tier of a stage asks for.
struct EtapeObjectiveTierStaticData {
    int StarNumber = 0, BeTopX = 0, SprintPointsToGather = 0, MountainPointsToGather = 0;
};

struct EtapeObjectiveRewardTierStaticData {
    int RewardSoftCurrencyDefault = 0;
    float RewardSoftCurrencySeasonMulSeason2 = 1, RewardSoftCurrencySeasonMulSeason3 = 1,
          RewardSoftCurrencySeasonMulSeason4 = 1, RewardSoftCurrencySeasonMulSeason5 = 1;
    int RewardPlayerExperienceDefault = 0, RewardBikeCount = 0;
};
using RewardTierPtr = std::shared_ptr<EtapeObjectiveRewardTierStaticData>;

// Entry t of each list is tier t: none, one, two or three stars.
struct EtapeObjectivesStaticData {
    EtapeObjectivesStaticData() = default;
    // For stages that no table knows. Two stars ask for half of the amounts, three for a third;
    // only the first star pays.
    EtapeObjectivesStaticData(int overrideTopX, int overrideSprintPoints,
                              int overrideMountainPoints, int overrideSoftCurrency, int overrideXp,
                              int overrideBikeParts);

    std::vector<EtapeObjectiveTierStaticData> Objectives;
    std::vector<RewardTierPtr> FirstTryRewardsTiers, RepeatTryRewardsTiers;
};

struct CompetitionStaticData;

// A stage of a race.
struct EtapeStaticData {
    static constexpr int SEASONS = Globals::SEASONS_COUNT;

    int CompetitionId = 0;
    std::int64_t EtapeId = 0;
    int EtapeNumber = 0;
    std::string NameLocalizationId, Name, StartCity, EndCity;
    int StaminaCost = 1;
    float DistanceKM = 0;
    EtapeType Type = EtapeType::ETAPE_TUTORIAL;
    std::vector<CyclistType> RecommendedRiderSpecialities;
    int RecommendedRiderValueSeason1 = 0, RecommendedRiderValueSeason2 = 0,
        RecommendedRiderValueSeason3 = 0, RecommendedRiderValueSeason4 = 0,
        RecommendedRiderValueSeason5 = 0;
    float RecommendedCompatibilityBoostThreshold1 = 0, RecommendedCompatibilityBoostThreshold2 = 0;
    std::vector<float> RecommendedCompatibilitySpeedBoosts, RecommendedCompatibilityEnergyBoosts;
    float BestTimeTrialTime = 0, WorstTimeTrialTime = 0;
    std::string MapFileName;
    EtapeFinishType FinishType = EtapeFinishType::ETAPE_FINISH_FLAT;
    float TimeFakingMultiplicator = 30; // seconds in the results for each that is ridden
    EtapeSubType SubType = EtapeSubType::NORMAL_FLAT;
    int WeatherId = 1;
    WeatherPtr WeatherConfigReference;
    std::string Country;
    EtapeObjectivesStaticData ObjectivesStaticData;
    LeagueCategory BikePartsReward_RaritySeason1 = LeagueCategory::BRONZE,
                   BikePartsReward_RaritySeason2 = LeagueCategory::BRONZE,
                   BikePartsReward_RaritySeason3 = LeagueCategory::BRONZE,
                   BikePartsReward_RaritySeason4 = LeagueCategory::BRONZE,
                   BikePartsReward_RaritySeason5 = LeagueCategory::BRONZE;
    int BikePartsReward_MaxQuality = 3;
    int SoftCurrencyReward_FirstTry_3Star_Season2 = 0,
        SoftCurrencyReward_FirstTry_3Star_Season3 = 0,
        SoftCurrencyReward_FirstTry_3Star_Season4 = 0,
        SoftCurrencyReward_FirstTry_3Star_Season5 = 0;

    // From the stage's map.
    std::vector<GatePtr> EtapeGatesStaticData;
    GatePtr LastGateStaticData;
    std::vector<EtapeMessageStaticData> EtapeMessagesStaticData;
    std::vector<int> RawData; // the height of the road, tile by tile

    // One that exists: an unknown name reads as the first of the available ones.
    std::string EnvironmentTypeName() const;
    void SetEnvironmentTypeName(std::string name) { environment = std::move(name); }

    void InitializeDependencies(const CompetitionStaticData& competition);
    // Seasons below 1 read the first, those above 5 the fifth.
    LeagueCategory GetBikePartsRarity(int season) const;
    float GetRecommendedGearscore(int season) const;
    int GetHighestPossibleSoftCurrencyReward(int season) const;

private:
    std::string environment;
};
using EtapePtr = std::shared_ptr<EtapeStaticData>;

struct CompetitionStaticData {
    int CompetitionId = 0, Order = 0;
    bool IsActive = false;
    std::string NameLocalizationId, Name;
    int RequiredStarsToUnlock = 0, RequiredStarsToUnlockSeasonIncrement = 0;
    std::string BoxImageName, LogoImageName, LogoImageAssetBundle;
    int TypeRawValue = 0; // the rule set that points go by
    CompetitionType Type = CompetitionType::VELMARRE_RULES_COMPETITION;
    std::vector<int> ParticipatingTeamsIdList;
    std::string ImageName, ImageBundleName;
    // Entry n for season n + 1.
    std::vector<int> SoftCurrencyReward, HardCurrencyReward, XpReward, BikePartsReward;
    std::vector<std::string> PackReward;
    std::vector<EtapePtr> EtapeStaticDataList;

    // Stages in all and by their kind, counted when the names are set.
    int NumberOfEtapes = 0, NumberOfSoloTimeTrials = 0, NumberOfTeamTimeTrials = 0,
        NumberOfFlatStages = 0, NumberOfClobberstoneStages = 0, NumberOfAccidentalStages = 0,
        NumberOfMountainStages = 0;
    void InitializeDependencies(); // after the texts are loaded
};
using CompetitionPtr = std::shared_ptr<CompetitionStaticData>;

struct CareerStaticData {
    std::vector<CompetitionPtr> Competitions;
    EtapePtr FindEtapeStaticData(std::int64_t etapeId) const; // none if no competition has it
};

// The entry for a season; nothing beyond the end of the list.
template <typename T>
T OfSeason(const std::vector<T>& list, int season) {
    return season >= 1 && std::size_t(season) <= list.size() ? list[std::size_t(season - 1)] : T();
}

} // namespace Kwy

#pragma once

#include "data/EventTables.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

struct ClanRewardStaticData {
    int RequiredClanFans = 0, PlayerFansGoalMultiplier = 0;
    std::string PackRewardName;
    int ClanRewardLengthInMinutes = 0;
};

struct ClanEventStageRewards {
    int ClanPoints = 2, SoftCurrency = 10, HardCurrency = 1, XP = 1, BikeParts = 1;
};

struct ClanEventsStageConfigStaticData : BikePartsEventsStageConfigStaticData {
    ClanEventStageRewards RewardsForWinning, RewardsForFailing;
};
using ClanEventStages = std::vector<std::shared_ptr<ClanEventsStageConfigStaticData>>;

struct ClanEventStaticData : EventStaticDataWithPackRewards {
    std::string EventName, MainHubBGLink, TabBGLink;
    ClanEventStages StagesEtapeId;
};

// A stage ridden with a rider on loan. Its prize is a rider too, mostly another one.
struct CyclistEventEtapeStaticData {
    int EventId = 0, Number = 0;
    std::int64_t CareerEtapeId = 0;
    int CyclistId = 0, TrainingLevel = 0, BikeLevel = 0;
    int RewardCyclistId = 0, RewardTrainingLevel = 0, RewardBikeLevel = 0;
    LeagueCategory RarityRequirement = LeagueCategory::ANY;
    int RarityRequirementCount = 0, StaminaCost = 1;
    float DifficultyMultiplier = 1;
    std::vector<CyclistType> RecommendedRiderSpecialities;
    float RecommendedCompatibilityBoostThreshold1 = 0, RecommendedCompatibilityBoostThreshold2 = 0;
    std::vector<float> RecommendedCompatibilitySpeedBoosts, RecommendedCompatibilityEnergyBoosts;
    EtapeObjectiveTierStaticData Objective;
    std::string PackReward;
    int SoftCurrencyReward = 0, HardCurrencyReward = 0, XpReward = 0, BikePartsReward = 0;
    int BoostersReward = 0, SpinTokenRewards = 0, StaminaReward = 0;
};
using CyclistEventStages = std::vector<std::shared_ptr<CyclistEventEtapeStaticData>>;

struct CyclistEventStaticData {
    int Id = 0, MatchmakingSystemId = 0;
    DateTime StartTime, EndTime;
    std::string NameLocId, BGImageName, BGBundleName, LogoImageName, LogoBundleName;
    std::shared_ptr<CyclistEventStages> EtapesList; // shared by all events of one configuration
};

} // namespace Kwy

#pragma once

#include "base/Dates.h"
#include "data/CareerTables.h"
#include "data/RiderTables.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

// An event's name as the player reads it: one that begins with "ID_" is a text id.
std::string EventNameLocalized(const std::string& name);

// How a computer team means to win a stage.
enum class CyclistAIObjectiveType {
    WIN_BY_FINAL_SPRINT,
    WIN_BY_ESCAPE,
    FOCUS_ON_POINTS,
    FOCUS_ON_MOUNTAIN_POINTS
};

// For a number of races ridden or, in a cup, won.
struct ParticipationReward {
    int participationsNeeded = 0;
    ItemsCollection reward;
    int BikePartsToGive = 0;

    int SoftCurrencyReward() const;
    int HardCurrencyReward() const;
};

// Three amounts, one for each tier of places.
struct MultiRewardsConfig {
    int Tier1 = 0, Tier2 = 0, Tier3 = 0;
    int GetTier(int tier) const { return tier == 0 ? Tier1 : tier == 1 ? Tier2 : Tier3; }
};

// A weekly race against other teams.
struct MultiEventStaticData {
    std::string EventID;
    CompetitionType Type = CompetitionType::VELMARRE_RULES_COMPETITION;
    std::string EventName, EventNameShort;
    int StaminaCost = 1, MatchmakingSystemId = 0, WeatherId = 1;
    WeatherPtr WeatherConfigReference;
    std::int64_t StageEtapeId = 0;
    std::string StageImage;
    int MaxStageParticipations = 0;
    DateTime StartTime, EndTime;
    std::array<ParticipationReward, 3> ParticipationRewards;
    std::array<PrizeReward, 3> YellowJerseyRewards, GreenJerseyRewards, PolkaDotJerseyRewards;
};

// One stage of a cup: the rows that share their boards belong together.
struct CompetitionEventStaticData {
    using Tiers = std::array<PrizeReward, 4>;

    std::string EventID, EventName, EventNameShort, CompetitionEventName, EndCity,
        RewardsDescriptionLocalizationID;
    std::string CompetitionLeaderboardNameYellow, CompetitionLeaderboardNameGreen,
        CompetitionLeaderboardNamePolka;
    std::string ButtonImageName, ButtonImageBundleName, PopupImageName, PopupImageBundleName;
    DateTime StartTime, EndTime;
    int StaminaCost = 1, MatchmakingSystemId = 0, StageEventParam = 1, RewardsHighlightType = 0,
        ButtonImageOffset = 0, WeatherId = 1;
    CompetitionType Type = CompetitionType::VELMARRE_RULES_COMPETITION;
    bool ShowLogo = false;
    std::int64_t StageEtapeId = 0;
    WeatherPtr WeatherConfigReference;
    std::array<ParticipationReward, 3> DailyGoalRewards;
    Tiers YellowJerseyCompRewards, GreenJerseyCompRewards, PolkaDotJerseyCompRewards;

    // Sprint is green and mountain polka-dot, all others are yellow.
    const Tiers& RewardsOf(JerseyType jersey) const;
    // 1 to 4, the first that holds the place; 0 for none.
    int GetRewardTier(int rank, JerseyType jersey) const;
    // What a place pays: the tier's amounts times the player's level, riders included; bike parts
    // are not drawn yet. None without a tier.
    std::optional<PrizeReward> GetJerseyRewardDataForRank(int rank, JerseyType jersey,
                                                          int level) const;
    static CyclistPtr GetCyclistRewardFromCollection(const PrizeReward& tier); // the first rider
    CyclistPtr FindMainCyclistReward() const; // of the yellow, then green, then polka-dot tiers
    bool MainRewardsContainCyclist(LeagueCategory rarity) const;
    bool DailyGoalRewardsContainSoftCurrency() const;
    bool DailyGoalRewardsContainHardCurrency() const;
    bool DailyGoalRewardsContainBikeParts() const;
};

struct PackRewardStaticData {
    int PointsNeededToGetReward = 0;
    std::string RewardPackName;
};

// The base of events that collect points towards four packs.
struct EventStaticDataWithPackRewards {
    std::string EventID;
    DateTime StartTime, EndTime;
    int StaminaCost = 1, MatchmakingSystemId = 0;
    CompetitionType Type = CompetitionType::VELMARRE_RULES_COMPETITION;
    PackRewardStaticData RewardLevel1, RewardLevel2, RewardLevel3, RewardLevel4;
    int TopXLevel1 = 0, TopXLevel1Points = 0, TopXLevel2 = 0, TopXLevel2Points = 0;
    int SprintPointsModificator = 0, MountainPointsModificator = 0;

    const PackRewardStaticData* GetPackReward(int index) const; // 0 to 3, else none
    int GetPointsForRank(int rank) const;
    int GetScoreTierReachedFromScore(int score) const; // 1 to 4; 0 for none
};

struct PackEventStaticData : EventStaticDataWithPackRewards {
    std::string EventName, EventNameShort, LogoName;
    int AmountOfComingSoonNotifications = 0;
    std::int64_t StageEtapeId = 0;
    int WeatherId = 1;
    WeatherPtr WeatherConfigReference;

    std::string EventNameLocalized() const { return Kwy::EventNameLocalized(EventName); }
};

struct BikePartsEventPackStaticData {
    std::string PackId, ImageName, ImageBundleName;
    int BikePartsAmount = 1;
};
using BikePartsPackPtr = std::shared_ptr<BikePartsEventPackStaticData>;

struct BikePartsRewardStaticData {
    BikePartsRewardStaticData() = default;
    BikePartsRewardStaticData(int points, int soft, int hard,
                              BikePartsPackPtr pack); // logs a missing pack

    int PointsNeededToGetReward = 0, SoftReward = 0, HardReward = 0;
    BikePartsPackPtr RewardPack;
};

// A stage of an event in its weather.
struct BikePartsEventsStageConfigStaticData {
    std::int64_t StageId = 0;
    int WeatherId = 1;
    WeatherPtr WeatherConfigReference;
};
using EventStages = std::vector<std::shared_ptr<BikePartsEventsStageConfigStaticData>>;

struct BikePartsEventStaticData {
    std::string OriginalEventID, EventID, EventName;
    int DayOfWeek = 0, DurationInDays = 0; // from the Sunday that opens a week
    int StaminaCost = 1, PointsForWinning = 0, PointsForLosing = 0, MatchmakingSystemId = 0;
    DateTime StartTime, EndTime;
    EventStages StagesEtapeId;
    BikePartsRewardStaticData RewardLevel1, RewardLevel2, RewardLevel3, RewardLevel4, RewardLevel5;

    // Its own list of the same stages, its own rewards with the same packs.
    BikePartsEventStaticData Clone() const { return *this; }

    std::string EventNameLocalized() const { return Kwy::EventNameLocalized(EventName); }
    const BikePartsRewardStaticData* GetPackReward(int index) const; // 0 to 4, else none
    int GetScoreTierReachedFromScore(int score) const;               // 1 to 5; 0 for none
};

struct DailyChallengeStaticData {
    std::string ChallengeID, ChallengeName;
    DateTime StartTime, EndTime;
    int StaminaCost = 1, MatchmakingSystemId = 0, MaxParticipations = 0;
    CyclistAIObjectiveType OpponentStrategy = CyclistAIObjectiveType::FOCUS_ON_POINTS;
    Kwy::JerseyType JerseyType = Kwy::JerseyType::TIME_RANKING_JERSEY;
    std::array<ParticipationReward, 3> ParticipationRewards;
    std::array<PrizeReward, 3> Rewards;
};

} // namespace Kwy

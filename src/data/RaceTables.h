#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/Kinds.h"
#include "runtime/Globals.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {

struct WeatherConfigStaticData {
    int WeatherId = 0;
    Kwy::WeatherType WeatherType = Kwy::WeatherType::SUN;
    float StaminaInfluence = 0, SpeedInfluence = 0; // above 0 it helps, below it hinders
};
using WeatherPtr = std::shared_ptr<WeatherConfigStaticData>;

// The points of one rule set; entry r - 1 of a list belongs to rank r.
struct EtapeGateTypeStaticData {
    int CompetitionTypeId = 0;
    bool ShouldPointsBeDoubledForMountainGatesOnFinishLine = false;
    std::vector<int> SprintFinishFlat, SprintFinishMediumMountains, SprintFinishHardMountains,
        SprintFinishTimeTrial, SprintIntermediate;
    std::vector<int> MountainHC, MountainCAT1, MountainCAT2, MountainCAT3, MountainCAT4;
    std::vector<int> BonusTimeOnArrival; // seconds
};

// The constants of the balance by which a race is ridden.
struct RaceBalance {
    int HARDER_TO_RIDE_GROUP_QUANTITY = 5;
    float MAX_CYCLIST_SKILL_RATING = 300;
    float ENERGY_CONSUMATION_MODIFIER = 1.1f;
    int ENERGY_REGENERATION_MODIFIER_FLAT = 100, ENERGY_REGENERATION_MODIFIER_LIGHT_ASC = 50,
        ENERGY_REGENERATION_MODIFIER_HARD_ASC = 0, ENERGY_REGENERATION_MODIFIER_LIGHT_DESC = 110,
        ENERGY_REGENERATION_MODIFIER_HARD_DESC = 125;
};

// An invented opponent for races against others, for when too few real ones fit.
struct MultiplayerPlayerStaticData {
    int Id = 1;
    std::string Name = "Error";
    int Cyclist1Id = 1, Cyclist2Id = 1, Cyclist3Id = 1, Cyclist4Id = 1, Cyclist5Id = 1;
    int Cyclist1TrainingLevel = 0, Cyclist2TrainingLevel = 0, Cyclist3TrainingLevel = 0,
        Cyclist4TrainingLevel = 0, Cyclist5TrainingLevel = 0;
    int BikePart1UpgradeLevel = 1, BikePart2UpgradeLevel = 1, BikePart3UpgradeLevel = 1,
        BikePart4UpgradeLevel = 1, BikePart5UpgradeLevel = 1;
};

// What a player needs for each level and gets on reaching the next one. Levels count from 1; asking
// for one that does not exist is a mistake of the caller.
class LevelStaticData {
public:
    static constexpr int TEAM_SLOTS = Globals::PLAYER_TEAMS_SLOTS_MAX;

    std::vector<int> ExpRequiredForNextLevel; // in all, at which the level ends
    std::array<int, TEAM_SLOTS> LevelsRequiredForTeamSlots{};
    std::vector<ItemsCollection> RewardsForLevels;
    int LevelRequiredForOneOnOne = 6;
    int LevelRequiredForEvents = 5;
    std::vector<bool> ShouldFullStaminaRefillHappen;
    std::vector<int> HowManyStaminaToGive;

    int GetPlayerLevelNeededToUnlockTeamSlot(int teamSlotIndex) const;
    int GetSoftCurrencyNeededToUnlockTeamSlot(int teamSlotIndex) const;
    int GetHardCurrencyNeededToUnlockTeamSlot(int teamSlotIndex) const;
    int GetTeamSlotRewardForLevel(int level) const;
    int GetSoftCurrencyRewardForLevel(int level) const;
    int GetHardCurrencyRewardForLevel(int level) const;

private:
    const ItemsCollection& RewardsOf(int level) const;
};

// Stamina, which the design calls tickets.
struct TicketsStaticData {
    int MinutesToRefill = 5;
    int MaxTickets = 5;
    float AppearStaminaOffer1 = 0.5f, AppearStaminaOffer2 = 0.2f;
    int Delay = 4;
    int StaminaToGiveForAdsOffer = 2, StaminaToGiveForAdsDefault = 1;
    int RefillAmountForA = 1, RefillPriceForA = 20;
    int RefillAmountForB = 10, RefillPriceForB = 100;
};

// A range of ranks and what it pays, the better rank being the high threshold.
struct PrizeReward {
    int LowThreshold = 0, HighThreshold = 0;
    ItemsCollection reward;
    int bikeRewardsCountOverride = 0;
};

struct OrbituneLeagueStaticData {
    std::string LeagueInternalName;
    int SoftCurrencyLeaguePromotionReward = 0, HardCurrencyLeaguePromotionReward = 0;
    int HeadToHeadMatchSoftReward = 0, HeadToHeadMatchXpReward = 0, HeadToHeadMatchFansReward = 0;
};

struct TutorialStepStaticData {
    Kwy::TutorialType TutorialType = Kwy::TutorialType::NONE;
    int StepNumber = 0, PositionIndex = 0;
    std::string TextLocalizationId;
    bool IsSpecialActionNeeded = false, ShouldPauseGameplay = false;
    int SpecialValue = 0;
    std::string ScreenToTriggerOn;
};

struct TutorialStaticData {
    std::vector<TutorialStepStaticData> StepsList;
    Kwy::TutorialType TutorialType() const {
        return StepsList.empty() ? Kwy::TutorialType::NONE : StepsList.front().TutorialType;
    }
};

// A message that may appear after the last stage of a race.
struct CareerTweetData {
    int tweetId = 0;
    std::vector<std::string> availableAuthors;
    std::string messageLocId;
    bool stageWonRequired = false, stageObjReachedRequired = false, stageAlmostLost = false,
         stageAlmostWon = false;
    int firstCompetitionFinished = 0, kwyCompetitionFinished = 0, ostranaCompetitionFinished = 0;
    int stageTypeFinished = 0;
    bool displayedAsSecondTweet = false;
    int probabilityOfDisplaying = 0;
};

// How opponents are picked by the rating of their teams.
struct MatchmakingSystemStaticData {
    int Id = 0, Type = 0, DefaultOffset = 0, DefaultRange = 0, FixedBottom = 0, FixedTop = 0;
    int RangeTopIncrement = 0, RangeBottomIncrement = 0, RangeIncrementMax = 0;
};

} // namespace Kwy

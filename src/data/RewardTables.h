#pragma once

#include "base/Dates.h"

#include <optional>
#include <string>
#include <vector>

namespace Kwy {

class TableRow;

// A message that greets the player, perhaps with a present.
struct CustomMessageData {
    int ID = 0;
    DateTime dateStart, dateEnd;
    int fromDay = 0; // since the player began: he has enough to read at first
    std::optional<std::vector<std::string>> countryCodes;
    std::string title, bodyText, link;
    int countOfDisplays = 0, softCurrency = 0, hardCurrency = 0;
    std::string packNameLockID;
    bool staminaRefill = false;
    int bikeCount = 0;
};

// The reward of one day in a series of days.
struct DailyRewardData {
    DailyRewardData() = default;
    explicit DailyRewardData(const TableRow& row);

    int DayInRow = 0, XpRequired = 0;
    float softCurrencyRewardMultiplierOfCareer = 0;
    int softCurrency = 0, hardCurrency = 0;
    bool isCurrency = false;
    int bikePartsAmount = 0;
    bool isBikeParts = false;
    std::string packName;
    bool isPack = false;
    int ExtraHardCurrencyToSelect = 0;
    float extraSoftCurrencyToSelectMultiplierOfCareer = 0;
    int ExtraSoftCurrencyToSelect = 0;
    int ExtraBikeFramesToSelect = 0, ExtraBikeHandlebarsToSelect = 0,
        ExtraBikeCranksetsToSelect = 0, ExtraBikeDerailleursToSelect = 0,
        ExtraBikeWheelsToSelect = 0;
    int ExtraBooster1ToSelect = 0, ExtraBooster2ToSelect = 0, ExtraBooster3ToSelect = 0;
    std::vector<int> Slot1Probabilities, Slot2Probabilities, Slot3Probabilities;

    // The soft amounts follow the player's career.
    void MultiplyCareerDependantRewards(int baseReward);
};

// A segment of the wheel of fortune.
struct WoFReward {
    int Order = 0;
    std::string Name;
    int quantity = 0;
    float Probability = 0;
    bool serialized = false; // restored from a save: its quantity is final
};

struct WoFRewardKwy : WoFReward {
    WoFRewardKwy(int order, std::string name, int quantity, float probability, bool serialized);

    std::string LocalizedName;
    bool IsHardCurrency = false, IsSoftCurrency = false, IsBikeParts = false, IsSpinToken = false,
         IsStamina = false, IsPack = false;
};

struct WoFConfiguration {
    WoFConfiguration(int id, std::vector<WoFRewardKwy> rewards, int priceInTokens, int type,
                     int conditionRarity, int conditionRarityAmount); // sorts the rewards

    int Id, PriceInTokens, Type, ConditionRarity, ConditionRarityAmount;
    std::vector<WoFRewardKwy> RewardsList;
};

struct RewardsConfigStaticData {
    int Id = 1, SoftAmount = 0, HardAmount = 0, BikePartsAmount = 0, XPAmount = 0;
};

// The goals of a day for players of one level; each names the reward that it pays.
struct DailyTasksStaticData {
    int Id = 0, ForPlayerAtXPLevel = 0;
    DateTime StartTime; // none: they hold until others begin
    bool ForPayer = false, FinishAllAbove = false;
    int FinishAllAboveRewardId = 0;
    int PlayXCareer = 0, PlayXCareerRewardId = 0;
    int PlayXDailyChallenge = 0, PlayXDailyChallengeRewardId = 0;
    int PlayXMultiEvents = 0, PlayXMultiEventsRewardId = 0;
    int CollectXSoft = 0, CollectXSoftRewardId = 0;
    int CollectXBike = 0, CollectXBikeRewardId = 0;
    int TrainXCyclists = 0, TrainXCyclistsRewardId = 0;
    int UseXBoosters = 0, UseXBoostersRewardId = 0;
    int SpentXStamina = 0, SpentXStaminaRewardId = 0;
    int WinXCareerStages = 0, WinXCareerStagesRewardId = 0;
    int WinXDailyChallenge = 0, WinXDailyChallengeRewardId = 0;
    int WinXMultiEvent = 0, WinXMultiEventRewardId = 0;
    int WinXOneOnOneInARow = 0, WinXOneOnOneInARowRewardId = 0;
    int SpinWheelOfFortuneXTimes = 0, SpinWheelOfFortuneXTimesRewardId = 0;
};

enum class RateAppConditionType {
    GAMEPLAY_WIN_SUM = 1,
    HARD_CURRENCY_RECEIVED,
    GOLD_CYCLIST_RECEIVED,
    COMPETITION_FINISHED,
    GAMEPLAY_WIN_IN_ROW
};

struct RateAppConditionStaticData {
    RateAppConditionType ConditionType = RateAppConditionType::GAMEPLAY_WIN_SUM;
    int ConditionValue = 0;
    int TimeInMinutesToNotShowAgain = 0, TimeInMinutesToNotShowAgainAnything = 0;
    int ShowRateAppAfterThisAmountOfSessions = 0, BlockForAmountOfSessionIfNotLiked = 0;
};

} // namespace Kwy

#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kwy {

enum class PromotionWhenToStart {
    SCREEN_EXIT,
    GAME_LAUNCH,
    AFTER_GAMEPLAY,
    ON_GAME_LAUNCH_OR_AFTER_GAMEPLAY,
    AFTER_PURCHASE,
    ON_TUTORIAL_END,
    ON_XP_LEVEL_UP
};

enum class PayerType {
    NON_PAYER = 0,
    SMALL = 1,
    MEDIUM = 2,
    ADVANCED = 3,
    BIG = 4,
    ANY_PAYER = 8,
    ANY_PLAYER_PAYER_OR_NOT = 9
};

// Who may see an offer, and when.
struct PromotionTriggerStaticData {
    int TriggerId = 0;
    int AmountOfUSDollarsSpentRequired = 0, AmountOfIAPMadeRequired = 0;
    int HowManyDaysNotPlayedToTriggerPromotion = 0, BackToPromotionsLoopAfterDays = 10;
    int WhenToShow = 0;
    std::string WhenToShowScreenName;
    std::optional<std::vector<int>> PaywallReached_ListOfCompetitions;
    int PaywallReached_AfterWhichStageToTrigger = -1, PaywallReached_TriggerAfterLose = -1;
    std::optional<std::vector<int>> Gameplay_ListOfCompetitionsToIgnoreFirstSeason;
    int Gameplay_AmountOfStagesLostInARow = -1, Gameplay_AmountOfStagesWonInARow = -1;
    int RequirementOfTimeNotTriggeredBeforeInMin = 0;

    PromotionWhenToStart WhenToShowTypeValue() const {
        return WhenToShow < 0 || WhenToShow > int(PromotionWhenToStart::ON_XP_LEVEL_UP)
                   ? PromotionWhenToStart::GAME_LAUNCH
                   : PromotionWhenToStart(WhenToShow);
    }
};
using TriggerPtr = std::shared_ptr<PromotionTriggerStaticData>;

// An offer of limited time. A condition of -1 asks for nothing.
struct PromotionStaticData {
    int Id = 0;
    bool IsActive = false;
    PayerType PayerTierDay14 = PayerType::ANY_PLAYER_PAYER_OR_NOT;
    bool IsFirst = false, IsPossibleToBuyOnlyOnce = true;
    int TierId = -1, HigherTierId = -1, LowerTierId = -1, Type = 0, Priority = 0;
    int TimeInMinutes = 0, RenewTimeInMinutes = 0, RenewTimeInMinutesWhenNotBought = 0,
        RenewTimeInMinutesWhenNotBoughtTwoTimesInARow = 0;
    std::vector<TriggerPtr>
        PromotionTriggerStaticDataReferenceList; // none where an id names no trigger

    int ConditionMasterRiderLevel = -1, ConditionMasterRiderLevelAmount = -1;
    int ConditionDiamondRiderLevel = -1, ConditionDiamondRiderLevelAmount = -1;
    int ConditionPlatinumRiderLevel = -1, ConditionPlatinumRiderLevelAmount = -1;
    int ConditionGoldRiderLevel = -1, ConditionGoldRiderLevelAmount = -1;
    int ConditionSilverRiderLevel = -1, ConditionSilverRiderLevelAmount = -1;
    int ConditionBikePartsAmount = -1, ConditionBoostersAmount = -1, ConditionSpinTokensAmount = -1;
    int ConditionSoftCurrencyAmount = -1, ConditionHardCurrencyAmount = -1,
        ConditionStaminaAmount = -1;

    std::string TitleLocalizationId, PopupTextLocalizationId, ShopTextLocalizationId;
    std::optional<std::vector<std::string>> PopupTextLocalizationIdsList;
    std::string PriceIAPDefault;
    std::optional<std::vector<std::string>> PriceIAPsDefaultList;
    int PriceQuantity = 0;
    std::string PriceItemType;
    float PromoValue = 0;

    int SoftCurrencyToGive = 0, HardCurrencyToGive = 0, StaminaToGive = 0, BoostersAmountToGive = 0,
        SpinTokensAmountToGive = 0;
    std::string PackNameToGive = "0";
    int BikePartsToGive_Quality1 = 0, BikePartsToGive_Quality2 = 0, BikePartsToGive_Quality3 = 0;
    int CyclistToGive_TrainingMinimum = -1;
    int CyclistToGive_TrainingLevelMaster_LowerThanAvg = -1,
        CyclistToGive_TrainingLevelDiamond_LowerThanAvg = -1,
        CyclistToGive_TrainingLevelPlatinum_LowerThanAvg = -1,
        CyclistToGive_TrainingLevelGold_LowerThanAvg = -1,
        CyclistToGive_TrainingLevelSilver_LowerThanAvg = -1;
    int CyclistToGive_TrainingLevelMin = -1, CyclistToGive_TrainingLevelMax = -1;
    int CyclistToGive_RarityDeciderForMaster = -1, CyclistToGive_RarityDeciderForDiamond = -1,
        CyclistToGive_RarityDeciderForPlatinum = -1, CyclistToGive_RarityDeciderForGold = -1;
    int CyclistToGive_ForcedRarity = -1, CyclistToGive_ForcedType = -1,
        BikeToGive_ForcedRarity = -1;
    int AdditionalSoftCurrencyToGive = 0, AdditionalHardCurrencyToGive = 0,
        AdditionalStaminaToGive = 0, AdditionalBikePartsAmountToGive = 0,
        AdditionalBoostersAmountToGive = 0, AdditionalSpinTokensAmountToGive = 0;

    bool ShouldGiveCyclist() const; // one of the settings of his rarity and training is there
    bool ShouldGivePack() const { return PackNameToGive.size() > 1; }
};

} // namespace Kwy

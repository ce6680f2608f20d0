#include "shop/offers/PromotionRules.h"

#include "base/Find.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "shop/boosters/BoostersManager.h"
#include "shop/offers/PromotionData.h"
#include "shop/offers/PromotionHistory.h"
#include "team/BikeManager.h"
#include "team/TrainingManager.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace Kwy {

namespace {

bool Lists(const std::optional<std::vector<int>>& list, int value) {
    return list && Contains(*list, value);
}

bool HasEntries(const std::optional<std::vector<int>>& list) {
    return list && std::any_of(list->begin(), list->end(), [](int entry) { return entry > 0; });
}

// If the player had no offer of this type for long enough, it starts again with its first tier.
void LeadBackToFirstTier(const PromotionStaticData& offer) {
    int lowest = std::numeric_limits<int>::max();
    for (const PromotionStaticData& other : GameDataManager::Instance().PromotionsStaticDataList)
        if (other.IsActive && other.Type == offer.Type && other.TierId > 0)
            lowest = std::min(lowest, other.TierId);
    if (lowest == std::numeric_limits<int>::max())
        lowest = PlayerProfile::Instance().GetPlayerPromotionTierFallBackValue();
    PromotionHistory& history = PromotionHistory::Instance();
    if (history.GetPlayerPromoTier(offer.Type) != lowest)
        history.SetPlayerPromoTier(offer.Type, lowest);
}

bool IsPlaceFree(const PromotionStaticData& offer, DateTime now) {
    const auto& running = PlayerState().CurrentPlayerPromotions;
    return std::ranges::none_of(running, [&](const PromotionPtr& promotion) {
        const PromotionStaticData* other = promotion->StaticData();
        return other && now < promotion->PromotionEndTime &&
               (other->Type == offer.Type || other->Id == Globals::STARTER_PROMOTION_ID);
    });
}

bool HasPrice(const PromotionStaticData& offer) {
    return offer.PriceQuantity > 0 || !offer.PriceIAPDefault.empty() || offer.PriceIAPsDefaultList;
}

// One offer with a price a day is enough, also after a purchase.
bool HasMetPriceToday(DateTime now) {
    const DateTime yesterday = now - TimeSpan::FromDays(1);
    GameDataManager& data = GameDataManager::Instance();
    for (const PromotionPtr& promotion : PlayerState().CurrentPlayerPromotions) {
        const PromotionStaticData* offer = promotion->StaticData();
        if (offer && HasPrice(*offer) &&
            promotion->PromotionEndTime - TimeSpan::FromMinutes(offer->TimeInMinutes) > yesterday)
            return true;
    }
    PromotionHistory& history = PromotionHistory::Instance();
    return std::ranges::any_of(
        data.PromotionsStaticDataList, [&](const PromotionStaticData& offer) {
            return HasPrice(offer) && history.GetAmountOfBoughtPromotion(offer.Type) > 0 &&
                   history.AmountOfTimePromotionNotBought(offer.Type) == 0 &&
                   history.GetLastPromotionDate(offer.Type) > yesterday;
        });
}

bool HasRiders(const PromotionStaticData& offer) {
    struct Wish {
        LeagueCategory rarity;
        int level, amount;
    };
    const Wish wishes[] = {
        {LeagueCategory::MASTER, offer.ConditionMasterRiderLevel,
         offer.ConditionMasterRiderLevelAmount},
        {LeagueCategory::DIAMOND, offer.ConditionDiamondRiderLevel,
         offer.ConditionDiamondRiderLevelAmount},
        {LeagueCategory::PLATINUM, offer.ConditionPlatinumRiderLevel,
         offer.ConditionPlatinumRiderLevelAmount},
        {LeagueCategory::GOLD, offer.ConditionGoldRiderLevel, offer.ConditionGoldRiderLevelAmount},
        {LeagueCategory::SILVER, offer.ConditionSilverRiderLevel,
         offer.ConditionSilverRiderLevelAmount}};
    return std::all_of(std::begin(wishes), std::end(wishes), [](const Wish& wish) {
        return wish.level < 1 || wish.amount < 1 ||
               TrainingManager::Instance().FindAmountOfCyclistsWithTrainingLevel(
                   wish.rarity, wish.level) >= wish.amount;
    });
}

// Strictly more than the condition says.
bool HasItems(const PromotionStaticData& offer) {
    const auto hasMore = [](int condition, auto count) {
        return condition < 1 || count() > condition;
    };
    const PlayerInventory& inventory = PlayerInventory::Instance();
    return hasMore(offer.ConditionSoftCurrencyAmount,
                   [&] { return inventory.SoftCurrencyAmount(); }) &&
           hasMore(offer.ConditionHardCurrencyAmount,
                   [&] { return inventory.HardCurrencyAmount(); }) &&
           hasMore(offer.ConditionSpinTokensAmount,
                   [&] { return inventory.GetAmountOfItems("SPIN_TOKEN"); }) &&
           hasMore(offer.ConditionStaminaAmount, [] { return PlayerState().TourTickets(); }) &&
           hasMore(offer.ConditionBoostersAmount,
                   [] { return BoostersManager::Instance().GetTotalAmountOfBoosters(); }) &&
           hasMore(offer.ConditionBikePartsAmount,
                   [] { return BikeManager::Instance().GetTotalAmountOfBikeParts(); });
}

bool IsMoment(const PromotionTriggerStaticData& trigger, const PromotionMoment& moment) {
    using enum PromotionWhenToStart;
    const PromotionWhenToStart wanted = trigger.WhenToShowTypeValue();
    if (moment.WhatHappened == SCREEN_EXIT)
        return wanted == SCREEN_EXIT && !trigger.WhenToShowScreenName.empty() &&
               trigger.WhenToShowScreenName == moment.ExitingScreenName;
    return wanted == moment.WhatHappened ||
           (wanted == ON_GAME_LAUNCH_OR_AFTER_GAMEPLAY &&
            (moment.WhatHappened == GAME_LAUNCH || moment.WhatHappened == AFTER_GAMEPLAY));
}

// Some offers come back later if the player did not buy the last one, and later still if he did not
// buy the last two.
TimeSpan WaitFor(const PromotionStaticData& offer, int notBought) {
    return TimeSpan::FromMinutes(notBought <= 0 ? offer.RenewTimeInMinutes
                                 : notBought == 1
                                     ? offer.RenewTimeInMinutesWhenNotBought
                                     : offer.RenewTimeInMinutesWhenNotBoughtTwoTimesInARow);
}

bool IsPayer(const PromotionTriggerStaticData& trigger) {
    const Player::PlayerStateData& player = PlayerState();
    if (trigger.AmountOfUSDollarsSpentRequired == 0 && trigger.AmountOfIAPMadeRequired == 0)
        return player.totalMoneySpentOnIAPs == 0 && player.InAppPurchasesMade() == 0;
    return player.totalMoneySpentOnIAPs >= float(trigger.AmountOfUSDollarsSpentRequired) ||
           player.InAppPurchasesMade() >= trigger.AmountOfIAPMadeRequired;
}

bool HasNoGameplayConditions(const PromotionTriggerStaticData& trigger) {
    return !HasEntries(trigger.PaywallReached_ListOfCompetitions) &&
           !HasEntries(trigger.Gameplay_ListOfCompetitionsToIgnoreFirstSeason) &&
           trigger.PaywallReached_AfterWhichStageToTrigger == -1 &&
           trigger.PaywallReached_TriggerAfterLose == -1 &&
           trigger.Gameplay_AmountOfStagesLostInARow == -1 &&
           trigger.Gameplay_AmountOfStagesWonInARow == -1;
}

bool IsGameplayMet(const PromotionTriggerStaticData& trigger, bool playedCareer) {
    if (HasNoGameplayConditions(trigger))
        return true;
    if (playedCareer) {
        CareerStateData& career = Career();
        const CompetitionStatePtr race = career.GetLastUnlockedCompetition();
        const int id = race ? race->StaticData->CompetitionId : 0;
        if (race && Lists(trigger.PaywallReached_ListOfCompetitions, id)) {
            const EtapeDataPtr stage = race->GetLastUnlockedEtapeData();
            const int after = trigger.PaywallReached_AfterWhichStageToTrigger;
            if ((after >= 0 && stage && stage->StaticData->EtapeNumber >= after) ||
                (trigger.PaywallReached_TriggerAfterLose == 1 && !career.PlayerWonLastStage))
                return true;
        }
        const auto& ignored = trigger.Gameplay_ListOfCompetitionsToIgnoreFirstSeason;
        if ((!race || race->SeasonNumber < 2) && ignored && !ignored->empty() &&
            (!race || Lists(ignored, id)))
            return false;
    }
    const int inARow = PlayerState().GameplaysInARow;
    const int wanted = inARow < 0 ? trigger.Gameplay_AmountOfStagesLostInARow
                                  : trigger.Gameplay_AmountOfStagesWonInARow;
    return inARow != 0 && wanted >= 0 && std::abs(inARow) >= wanted;
}

bool DoesTriggerStart(const PromotionStaticData& offer, const PromotionTriggerStaticData& trigger,
                      const PromotionMoment& moment, DateTime now) {
    PromotionHistory& history = PromotionHistory::Instance();
    const DateTime last = history.GetLastPromotionDateForTimeRequirement(offer.Type);
    if (trigger.BackToPromotionsLoopAfterDays > 0 &&
        last + TimeSpan::FromDays(trigger.BackToPromotionsLoopAfterDays) < now)
        LeadBackToFirstTier(offer);
    // The moment is checked first: it costs nothing, and rules out nearly all offers.
    const Player::PlayerStateData& player = PlayerState();
    const int daysAway = player.DaysNotPlayed,
              pause = trigger.RequirementOfTimeNotTriggeredBeforeInMin;
    return IsMoment(trigger, moment) &&
           (offer.TierId < 0 || offer.IsFirst ||
            offer.TierId == history.GetPlayerPromoTier(offer.Type)) &&
           (pause == 0 || last + TimeSpan::FromMinutes(pause) < now) &&
           (daysAway == -1 || daysAway >= trigger.HowManyDaysNotPlayedToTriggerPromotion) &&
           history.GetLastPromotionDate(offer.Type) +
                   WaitFor(offer, history.AmountOfTimePromotionNotBought(offer.Type)) <
               now &&
           player.DoesPlayerMatchType(offer.PayerTierDay14) && IsPlaceFree(offer, now) &&
           !(HasPrice(offer) && HasMetPriceToday(now)) &&
           IsGameplayTriggerRequirementMet(offer, moment.PlayedCareer) && IsPayer(trigger) &&
           HasItems(offer) && HasRiders(offer);
}

} // namespace

bool ShouldPromotionBeStarted(const PromotionStaticData& offer, const PromotionMoment& moment) {
    if (!offer.IsActive)
        return false;
    const DateTime now = ServerTime::Now();
    for (const TriggerPtr& trigger : offer.PromotionTriggerStaticDataReferenceList)
        if (trigger && DoesTriggerStart(offer, *trigger, moment, now))
            return true;
    return false;
}

bool IsGameplayTriggerRequirementMet(const PromotionStaticData& offer, bool playedCareer) {
    const auto& triggers = offer.PromotionTriggerStaticDataReferenceList;
    return std::ranges::any_of(triggers, [&](const TriggerPtr& trigger) {
        return trigger && IsGameplayMet(*trigger, playedCareer);
    });
}

} // namespace Kwy

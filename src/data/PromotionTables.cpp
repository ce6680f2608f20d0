#include "data/PromotionTables.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "data/SaveHelper.h"
#include "data/TableRow.h"

#include <algorithm>

namespace Kwy::SaveHelper {

namespace {

constexpr int MINUTES_A_DAY = 1440;

using Ints = std::optional<std::vector<int>>;

// "1,2,x" is 1, 2 and 0. A text of one character is a number of its own, or none.
Ints TryReadInts(const std::string& text) {
    if (text.size() < 2) {
        const auto number = TryParseInt(text);
        return number ? Ints({*number}) : std::nullopt;
    }
    std::vector<int> numbers;
    for (const std::string& piece : Split(text, ','))
        numbers.push_back(TryParseInt(piece).value_or(0));
    return numbers;
}

Ints TryReadInts(const TableRow& row, std::string_view column) {
    return row.Has(column) ? TryReadInts(row.Get<std::string>(column)) : std::nullopt;
}

int ValueAt(const Ints& numbers, std::size_t place, int fallback) {
    return numbers && numbers->size() > place ? (*numbers)[place] : fallback;
}

// Three competitions, a number, and another one.
void ReadCondition(const Ints& numbers, Ints& competitions, int& fourth, int& fifth) {
    if (numbers && numbers->size() >= 3)
        competitions = std::vector<int>(numbers->begin(), numbers->begin() + 3);
    fourth = ValueAt(numbers, 3, fourth);
    fifth = ValueAt(numbers, 4, fifth);
}

// One text, or several with commas between them.
void ReadOneOrMore(const std::string& text, std::string& one,
                   std::optional<std::vector<std::string>>& more) {
    if (text.find(',') == std::string::npos)
        one = text;
    else
        more = Split(text, ',');
}

void ReadRenewTimes(const TableRow& row, PromotionStaticData& promotion) {
    const Ints hours = TryReadInts(row.Get<std::string>("renew_time"));
    const auto minutes = [&](std::size_t place, int fallback) {
        return hours && hours->size() > place ? row.HoursAsMinutes("renew_time", (*hours)[place])
                                              : fallback;
    };
    promotion.RenewTimeInMinutes = minutes(0, MINUTES_A_DAY);
    promotion.RenewTimeInMinutesWhenNotBought = minutes(1, promotion.RenewTimeInMinutes);
    promotion.RenewTimeInMinutesWhenNotBoughtTwoTimesInARow =
        minutes(2, promotion.RenewTimeInMinutesWhenNotBought);
}

void LinkTriggers(const TableRow& row, const std::vector<TriggerPtr>& triggers,
                  PromotionStaticData& promotion) {
    auto& links = promotion.PromotionTriggerStaticDataReferenceList;
    if (row.GetOr<std::string>("trigger_id", "").empty()) {
        links.push_back(triggers.empty() ? std::make_shared<PromotionTriggerStaticData>()
                                         : triggers.front());
        return;
    }
    for (const int id : triggers.empty() ? std::vector<int>() : row.Ints("trigger_id", ';')) {
        const auto found = FindBy(triggers, &PromotionTriggerStaticData::TriggerId, id);
        if (!found)
            Log::Error("SaveHelper::LoadPromotionsData - the promotion " +
                       std::to_string(promotion.Id) + " names the trigger " + std::to_string(id) +
                       ", which does not exist");
        links.push_back(found);
    }
}

} // namespace

std::vector<TriggerPtr> LoadPromotionsTriggersData() {
    return ReadTable(
        "kwy2018_static_promotions_triggers",
        [](const TableRow& row) {
            auto trigger = std::make_shared<PromotionTriggerStaticData>();
            row("id", trigger->TriggerId);
            const Ints payer = TryReadInts(row.Get<std::string>("payer_quality"));
            trigger->AmountOfUSDollarsSpentRequired = ValueAt(payer, 0, 0);
            trigger->AmountOfIAPMadeRequired = ValueAt(payer, 1, 0);
            row("not_played", trigger->HowManyDaysNotPlayedToTriggerPromotion);
            row("not_played_back", trigger->BackToPromotionsLoopAfterDays, 10);
            row("when", trigger->WhenToShow);
            row("screen", trigger->WhenToShowScreenName);
            ReadCondition(TryReadInts(row, "wall"), trigger->PaywallReached_ListOfCompetitions,
                          trigger->PaywallReached_AfterWhichStageToTrigger,
                          trigger->PaywallReached_TriggerAfterLose);
            ReadCondition(TryReadInts(row, "ingame"),
                          trigger->Gameplay_ListOfCompetitionsToIgnoreFirstSeason,
                          trigger->Gameplay_AmountOfStagesLostInARow,
                          trigger->Gameplay_AmountOfStagesWonInARow);
            trigger->RequirementOfTimeNotTriggeredBeforeInMin = row.HoursAsMinutes("time_trig");
            return trigger;
        },
        Missing::IS_EMPTY);
}

PromotionStaticData ReadPromotionEntry(const TableRow& row,
                                       const std::vector<TriggerPtr>& triggers) {
    PromotionStaticData p;
    row("id", p.Id);
    row("active", p.IsActive);
    row("pay_tier_d14", p.PayerTierDay14, PayerType::ANY_PLAYER_PAYER_OR_NOT);
    row("first", p.IsFirst, false);
    row("tier_id", p.TierId, -1);
    row("tier_unlock", p.HigherTierId, -1);
    row("tier_downgrade", p.LowerTierId, -1);
    row("type", p.Type, 0);
    row("priority", p.Priority, 0);
    row("one_time", p.IsPossibleToBuyOnlyOnce, true);
    p.TimeInMinutes = row.HoursAsMinutes("time");
    ReadRenewTimes(row, p);
    LinkTriggers(row, triggers, p);

    row("cond_master_lvl", p.ConditionMasterRiderLevel, -1);
    row("cond_master_lvl_amount", p.ConditionMasterRiderLevelAmount, -1);
    row("cond_diamond_lvl", p.ConditionDiamondRiderLevel, -1);
    row("cond_diamond_lvl_amount", p.ConditionDiamondRiderLevelAmount, -1);
    row("cond_platinum_lvl", p.ConditionPlatinumRiderLevel, -1);
    row("cond_platinum_lvl_amount", p.ConditionPlatinumRiderLevelAmount, -1);
    row("cond_gold_lvl", p.ConditionGoldRiderLevel, -1);
    row("cond_gold_lvl_amount", p.ConditionGoldRiderLevelAmount, -1);
    row("cond_silver_lvl", p.ConditionSilverRiderLevel, -1);
    row("cond_silver_lvl_amount", p.ConditionSilverRiderLevelAmount, -1);
    row("cond_bike_parts", p.ConditionBikePartsAmount, -1);
    row("cond_booster", p.ConditionBoostersAmount, -1);
    row("cond_spin", p.ConditionSpinTokensAmount, -1);
    row("cond_soft", p.ConditionSoftCurrencyAmount, -1);
    row("cond_hard", p.ConditionHardCurrencyAmount, -1);
    row("cond_stamina", p.ConditionStaminaAmount, -1);

    row("loc_title", p.TitleLocalizationId);
    ReadOneOrMore(row.Get<std::string>("loc_popup"), p.PopupTextLocalizationId,
                  p.PopupTextLocalizationIdsList);
    row("loc_shop", p.ShopTextLocalizationId, "");
    ReadOneOrMore(row.GetOr<std::string>("price_iap", ""), p.PriceIAPDefault,
                  p.PriceIAPsDefaultList);
    row("price", p.PriceQuantity, 0);
    row("price_currency", p.PriceItemType, "");
    row("promo_value", p.PromoValue, 0);

    row("p_soft", p.SoftCurrencyToGive, 0);
    row("p_hard", p.HardCurrencyToGive, 0);
    row("p_stamina", p.StaminaToGive, 0);
    row("p_boosters", p.BoostersAmountToGive, 0);
    row("p_spin_token", p.SpinTokensAmountToGive, 0);
    row("p_pack", p.PackNameToGive, "0");
    row("p_bike_parts_Q1", p.BikePartsToGive_Quality1, 0);
    row("p_bike_parts_Q2", p.BikePartsToGive_Quality2, 0);
    row("p_bike_parts_Q3", p.BikePartsToGive_Quality3, 0);
    row("min_lvl_rider", p.CyclistToGive_TrainingMinimum, -1);
    row("master_rider_modif", p.CyclistToGive_TrainingLevelMaster_LowerThanAvg, -1);
    row("diamond_rider_modif", p.CyclistToGive_TrainingLevelDiamond_LowerThanAvg, -1);
    row("platinum_rider_modif", p.CyclistToGive_TrainingLevelPlatinum_LowerThanAvg, -1);
    row("gold_rider_modif", p.CyclistToGive_TrainingLevelGold_LowerThanAvg, -1);
    row("silver_rider_modif", p.CyclistToGive_TrainingLevelSilver_LowerThanAvg, -1);
    if (Split(row.GetOr<std::string>("min_max_modif", ""), ';').size() >= 2) {
        const std::vector<int> levels = row.Ints("min_max_modif", ';');
        p.CyclistToGive_TrainingLevelMin = levels[0];
        p.CyclistToGive_TrainingLevelMax = levels[1];
    }
    row("rarity_diamond", p.CyclistToGive_RarityDeciderForMaster, -1);
    row("rarity_platinum", p.CyclistToGive_RarityDeciderForDiamond, -1);
    row("rarity_gold", p.CyclistToGive_RarityDeciderForPlatinum, -1);
    row("rarity_silver", p.CyclistToGive_RarityDeciderForGold, -1);
    row("rarity_override", p.CyclistToGive_ForcedRarity, -1);
    row("rider_class", p.CyclistToGive_ForcedType, -1);
    row("rarity_override_bike", p.BikeToGive_ForcedRarity, -1);
    row("p_soft_low", p.AdditionalSoftCurrencyToGive, 0);
    row("p_hard_low", p.AdditionalHardCurrencyToGive, 0);
    row("p_stamina_low", p.AdditionalStaminaToGive, 0);
    row("p_bike_parts_low", p.AdditionalBikePartsAmountToGive, 0);
    row("p_boosters_low", p.AdditionalBoostersAmountToGive, 0);
    row("p_spin_token_low", p.AdditionalSpinTokensAmountToGive, 0);
    return p;
}

// The most important first; equals take turns from run to run.
std::vector<PromotionStaticData> LoadPromotionsData(const std::vector<TriggerPtr>& triggers) {
    std::vector<PromotionStaticData> promotions = ReadTable(
        "kwy2017_static_promotions",
        [&triggers](const TableRow& row) { return ReadPromotionEntry(row, triggers); },
        Missing::IS_EMPTY);
    static PerRun<Random> order;
    order->Shuffle(promotions);
    std::ranges::stable_sort(promotions,
                             [](const auto& a, const auto& b) { return a.Priority > b.Priority; });
    return promotions;
}

} // namespace Kwy::SaveHelper

namespace Kwy {

bool PromotionStaticData::ShouldGiveCyclist() const {
    return std::max({CyclistToGive_RarityDeciderForMaster, CyclistToGive_RarityDeciderForDiamond,
                     CyclistToGive_RarityDeciderForPlatinum, CyclistToGive_RarityDeciderForGold,
                     CyclistToGive_TrainingMinimum, CyclistToGive_TrainingLevelMaster_LowerThanAvg,
                     CyclistToGive_TrainingLevelDiamond_LowerThanAvg,
                     CyclistToGive_TrainingLevelPlatinum_LowerThanAvg,
                     CyclistToGive_TrainingLevelGold_LowerThanAvg,
                     CyclistToGive_TrainingLevelSilver_LowerThanAvg, CyclistToGive_TrainingLevelMin,
                     CyclistToGive_TrainingLevelMax}) >= 0 ||
           CyclistToGive_ForcedRarity > 0;
}

} // namespace Kwy

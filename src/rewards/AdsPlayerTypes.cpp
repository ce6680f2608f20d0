#include "rewards/AdsPlayerTypes.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Value.h"
#include "data/GameDataManager.h"
#include "runtime/ServerTime.h"

namespace Kwy {

using Type = AdsPlayerTypeConfiguration;

std::optional<Type> Type::Read(const std::string& name, const Value& settings) {
    Type type;
    type.configurationName = name;
    const struct {
        const char* key;
        int& field;
    } numbers[] = {{"active_days", type.condition_ActiveDaysPlayed},
                   {"iap_period", type.condition_PeriodOfIAPsActivity},
                   {"competitionId", type.condition_StartedCompetitionID},
                   {"etapeId", type.condition_StartedEtapeID},
                   {"default_stages_ads", type.spanBetweenAdsAfterDefaultStages},
                   {"short_stages_ads", type.spanBetweenAdsAfterShortStages},
                   {"stamina_refill", type.staminaRefillMultiplier},
                   {"race_rewards", type.increaseRewardMultiplier},
                   {"upgrade_speedups", type.speedupsUpgradeMultiplier}};
    const Value* const spent = settings.Find("iap_value");
    bool isWhole = spent != nullptr;
    for (const auto& [key, field] : numbers) {
        isWhole &= settings.Has(key);
        field = settings[key].IntOr(0);
    }
    if (!isWhole) {
        Log::Warning("AdsManager::OnPlayerTypesReceived - " + name + " lacks a key");
        return {};
    }
    if (spent->IsList() && spent->Items().size() == 2) {
        type.leastSpent = (*spent)[0].FloatOr(0);
        type.mostSpent = (*spent)[1].FloatOr(0);
    }
    return type;
}

AdsRewardsConfiguration AdsRewardsConfiguration::FromSimpleData() {
    const GameDataManager& data = GameDataManager::Instance();
    return {data.GetSimpleDataFloat("rewarded_ads_currency_multi", 1.5f),
            data.GetSimpleDataInt("rewarded_ads_bike_parts", 1),
            data.GetSimpleDataInt("rewarded_ads_results_increase_rewards", 3),
            data.GetSimpleDataInt("rewarded_ads_stamina_refill", 1)};
}

float GetIAPsValueFromSpecificPeriod(int daysOfHistory,
                                     const std::vector<std::pair<float, DateTime>>& iapsHistory) {
    const DateTime since = ServerTime::Now() - TimeSpan::FromDays(daysOfHistory);
    float value = 0;
    for (const auto& [amount, date] : iapsHistory)
        if (date > since)
            value += amount;
    return value;
}

static bool HasReached(const AdsPlayer& player, const Type& type) {
    if (!player.firstSeason)
        return true;
    const AdsPlayer::Place& place = *player.firstSeason;
    return type.competitionOrder && (place.competitionOrder > *type.competitionOrder ||
                                     (place.competitionOrder == *type.competitionOrder &&
                                      place.etapeId >= type.condition_StartedEtapeID));
}

static bool IsLaterInSeason(const Type& type, const Type* than) {
    if (!than || !than->competitionOrder)
        return true;
    return type.competitionOrder &&
           (*than->competitionOrder < *type.competitionOrder ||
            (than->competitionOrder == type.competitionOrder &&
             than->condition_StartedEtapeID < type.condition_StartedEtapeID));
}

const Type* FindCorrectPlayerConfiguration(const AdsTypes& types, const AdsPlayer& player) {
    if (!player.predefinedType.empty() && !types.empty()) {
        return FindBy(types, &Type::configurationName, player.predefinedType);
    }
    const Type* pick = nullptr;
    for (const Type& type : types) {
        const bool hasDays = type.condition_ActiveDaysPlayed <= player.activeDays;
        const bool hasReached = HasReached(player, type);
        if (type.IsFree()) {
            const bool isLater = (hasDays && (!pick || pick->condition_ActiveDaysPlayed <
                                                           type.condition_ActiveDaysPlayed)) ||
                                 (hasReached && IsLaterInSeason(type, pick));
            if ((!pick || pick->IsFree()) && isLater)
                pick = &type;
        } else if (type.leastSpent <= player.moneySpent && player.moneySpent <= type.mostSpent &&
                   (!pick || pick->mostSpent < type.mostSpent) && (hasDays || hasReached)) {
            pick = &type;
        }
    }
    return pick;
}

const Type* FindPayerConfiguration(const AdsTypes& types, float spent) {
    const Type* pick = nullptr;
    for (const Type& type : types)
        if (!type.IsFree() && type.leastSpent <= spent && spent <= type.mostSpent &&
            (!pick || pick->mostSpent < type.mostSpent))
            pick = &type;
    return pick;
}

} // namespace Kwy

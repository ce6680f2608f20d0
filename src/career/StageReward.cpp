#include "career/StageReward.h"

#include "base/Numbers.h"
#include "career/CompetitionStateData.h"
#include "career/OpenResults.h"
#include "player/CampBenefits.h"
#include "player/Neighbours.h"
#include "team/BikeManager.h"

#include <algorithm>

namespace Kwy {

StarsReward RewardForStars(const EtapeData& stage, int stars, int starsBefore) {
    const EtapeObjectivesStaticData& tables = stage.StaticData->ObjectivesStaticData;
    const int season = stage.CompetitionStateDataReference.lock()->SeasonNumber;
    StarsReward reward;
    for (int tier = std::min(stars, 1); tier <= stars; ++tier) {
        const auto& rows =
            tier > starsBefore ? tables.FirstTryRewardsTiers : tables.RepeatTryRewardsTiers;
        const EtapeObjectiveRewardTierStaticData& row = *rows.at(std::size_t(tier));
        reward.coins += RewardSoftCurrency(row, season);
        reward.experience += row.RewardPlayerExperienceDefault;
        reward.bikeParts += row.RewardBikeCount;
    }
    return reward;
}

// What a bonus adds, without the errors of rounding.
static int Bonus(float factor, int amount) {
    return int(CeilAmount(factor, std::uint32_t(amount))) - amount;
}

StageReward RewardForResult(OpenResult& result, const EtapeDataPtr& stage) {
    const int stars = result.RunOn(stage).GetAchievedStarsLastRun();
    const auto [coins, experience, parts] = RewardForStars(*stage, stars, result.StarsBefore);
    if (!result.Parts) {
        result.Parts = EtapeObjectivesData::ShortenBikePartsList(
            BikeManager::RandomizeBikePartRewards({.totalCountToGive = parts, .stage = stage}));
        OpenResults::Keep(result);
    }
    const float shop = Neighbours::CampInfluence("march_shop", 1),
                staff = GetBenefitEffectAsFloat("benefit_s_staff_manager_rewards_career");
    return {result.Factor * coins, result.Factor * Bonus(shop, coins),
            result.Factor * Bonus(1 + staff, coins), experience, *result.Parts};
}

} // namespace Kwy

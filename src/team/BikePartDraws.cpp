#include "base/Find.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "team/BikeManager.h"

namespace Kwy {

constexpr int MOST_ATTEMPTS = 1001;
constexpr int LOWER_QUALITIES_TRIED = 5;

static const PerRun<Random> rewardRandom;

// The parts that a stage gives: their rarity, and the chances of the qualities 1 to 3.
struct PartChances {
    LeagueCategory rarity = LeagueCategory::BRONZE;
    float first = 1, second = 0, third = 0;
};

static EtapeDataPtr StageOfCareer(bool takeSelectedStage) {
    CareerStateData& career = Career();
    if (const EtapeDataPtr stage = takeSelectedStage ? career.GetSelectedStage() : nullptr)
        return stage;
    const CompetitionStatePtr race =
        takeSelectedStage ? career.GetCurrentCompetition() : career.GetLastUnlockedCompetition();
    return race ? race->GetLastUnlockedEtapeData() : nullptr;
}

static PartChances ChancesOf(const EtapeDataPtr& stage) {
    GameDataManager& data = GameDataManager::Instance();
    PartChances chances;
    if (!stage)
        return chances;
    const auto race = stage->CompetitionStateDataReference.lock();
    chances.rarity = stage->StaticData->GetBikePartsRarity(race->SeasonNumber);
    const int bestQuality = stage->StaticData->BikePartsReward_MaxQuality;
    if (bestQuality >= 3) {
        chances.first = data.GetSimpleDataFloat("bike_parts_distribution_max3_1", 0.6923f);
        chances.second = data.GetSimpleDataFloat("bike_parts_distribution_max3_2", 0.2308f);
        chances.third = data.GetSimpleDataFloat("bike_parts_distribution_max3_3", 0.0769f);
    } else if (bestQuality == 2) {
        chances.first = data.GetSimpleDataFloat("bike_parts_distribution_max2_1", 0.75f);
        chances.second = data.GetSimpleDataFloat("bike_parts_distribution_max2_2", 0.25f);
    }
    return chances;
}

static int DrawQuality(const PartChances& chances) {
    const float drawn = rewardRandom->Between(0.0f, 1.0f);
    return drawn < chances.first                                     ? 1
           : drawn < chances.first + chances.second                  ? 2
           : drawn <= chances.first + chances.second + chances.third ? 3
                                                                     : 1;
}

// The part of that quality, or the best one below it.
static std::shared_ptr<const BikePartItem> FindPart(BikePartType type, LeagueCategory rarity,
                                                    int quality) {
    const auto& parts = *ItemDatabase::Instance().GetBikePartList(type);
    for (int lower = 0; lower <= LOWER_QUALITIES_TRIED; ++lower)
        for (const auto& part : parts)
            if (part->Rarity == rarity && part->Quality == quality - lower)
                return part;
    return nullptr;
}

std::vector<BikePartItemReward> BikeManager::RandomizeBikePartRewards(const Draw& draw) {
    std::vector<BikePartItemReward> rewards;
    if (draw.totalCountToGive < 1)
        return rewards;
    PartChances chances =
        ChancesOf(draw.stage ? draw.stage : StageOfCareer(draw.takeSelectedStage));
    int left = draw.totalCountToGive;
    for (int attempt = 0; attempt < MOST_ATTEMPTS && left > 0; ++attempt) {
        int quality = DrawQuality(chances);
        if (draw.forcedQuality > 0)
            quality = draw.forcedQuality;
        BikePartType type = BikePartType(rewardRandom->Between(0, BIKE_PARTS - 1));
        if (draw.requiredType)
            type = *draw.requiredType;
        if (int(rewards.size()) >= draw.maximumAllowedAmountOfDifferentTypes) {
            const BikePartItem& again = *rewardRandom->Choice(rewards).Item;
            type = again.Type;
            quality = again.Quality;
            chances.rarity = again.Rarity;
        }
        const auto part = FindPart(type, chances.rarity, quality);
        if (!part)
            continue;
        auto* same = FindWhere(rewards, [&](const BikePartItemReward& reward) {
            return reward.Item->Type == type && reward.Item->Quality == quality &&
                   reward.Item->Rarity == chances.rarity;
        });
        if (same)
            ++same->Quantity;
        else
            rewards.push_back({part, 1});
        --left;
    }
    return rewards;
}

std::vector<BikePartItemReward> BikeManager::GetGenericListOfBikePartsRewards(int count) {
    const auto& frames = *ItemDatabase::Instance().GetBikePartList(BikePartType::FRAME);
    if (count <= 0 || frames.empty())
        return {};
    return {{frames.front(), count, true}};
}

std::vector<BikePartItemReward>
BikeManager::SelectBikePartsRewardFromDistribution(const BikePartsCampProductionDistrib&, int) {
    return {};
}

ItemsCollection
BikeManager::ParseBikeRewardsToItemsCollection(const std::vector<BikePartItemReward>& rewards,
                                               ItemsCollection addToCollection) {
    for (const BikePartItemReward& reward : rewards)
        if (reward.Item)
            addToCollection[reward.Item->Label()] += std::uint32_t(reward.Quantity);
    return addToCollection;
}

} // namespace Kwy

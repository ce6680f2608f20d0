#include "career/CareerStateData.h"
#include "data/DynamicData.h"
#include "data/EventTables.h"
#include "data/GameDataManager.h"
#include "data/RewardTables.h"

#include <algorithm>
#include <limits>

// Rewards outside the career that depend on what the player's next career stage pays: the tables
// hold factors of it.
namespace Kwy {

namespace {

int LastRaceCoins() {
    return Career().GetLastCompetitionRewardCoins();
}

void Multiply(ItemsCollection& reward, std::uint64_t by) {
    for (const auto& [label, factor] : ItemsCollection(reward))
        reward[label] = std::uint32_t(
            std::min<std::uint64_t>(factor * by, std::numeric_limits<std::uint32_t>::max()));
}

template <typename Tiers>
void MultiplyAll(Tiers& tiers, std::uint64_t by) {
    for (auto& tier : tiers)
        Multiply(tier.reward, by);
}

} // namespace

DYNAMIC_DATA(DAILY_REWARD_AMOUNTS) {
    for (DailyRewardData& day : GameDataManager::Instance().DailyRewardsList)
        day.MultiplyCareerDependantRewards(LastRaceCoins());
}

// When another player logs in without new tables, the old factors are needed again. So they are
// kept.
DYNAMIC_DATA(EVENT_REWARDS) {
    struct Factors {
        std::vector<DailyChallengeStaticData> challenges;
        std::vector<MultiEventStaticData> events;
    };
    static const PerRun<Factors> factors;
    auto& challenges = GameDataManager::Instance().DailyChallengesStaticDataList;
    auto& events = GameDataManager::Instance().WeeklyEventStaticDataList;
    if (std::exchange(GameDataManager::RecalculationOfEventsRewardsNeeded(), false))
        *factors = {challenges, events};
    challenges = factors->challenges;
    events = factors->events;
    const auto coins = std::uint64_t(std::max(0, LastRaceCoins()));
    for (DailyChallengeStaticData& challenge : challenges) {
        MultiplyAll(challenge.Rewards, coins);
        MultiplyAll(challenge.ParticipationRewards, coins);
    }
    for (MultiEventStaticData& event : events) {
        MultiplyAll(event.YellowJerseyRewards, coins);
        MultiplyAll(event.GreenJerseyRewards, coins);
        MultiplyAll(event.PolkaDotJerseyRewards, coins);
        MultiplyAll(event.ParticipationRewards, coins);
    }
}

} // namespace Kwy

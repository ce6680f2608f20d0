#include "base/Find.h"
#include "data/EventTables.h"

#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "data/TableRow.h"
#include "runtime/Globals.h"

// The functions of the rows of events.
namespace Kwy {

std::string EventNameLocalized(const std::string& name) {
    return name.starts_with("ID_") ? Localized(name) : name;
}

static int AmountOf(const ItemsCollection& items, const char* label) {
    return ShownAmount(items.ValueOr(label, 0));
}

int ParticipationReward::SoftCurrencyReward() const {
    return AmountOf(reward, Globals::SOFT_KEY);
}

int ParticipationReward::HardCurrencyReward() const {
    return AmountOf(reward, Globals::HARD_KEY);
}

// --- Packs and bike parts

const PackRewardStaticData* EventStaticDataWithPackRewards::GetPackReward(int index) const {
    const PackRewardStaticData* const tiers[] = {&RewardLevel1, &RewardLevel2, &RewardLevel3,
                                                 &RewardLevel4};
    return index >= 0 && index < int(std::size(tiers)) ? tiers[index] : nullptr;
}

const BikePartsRewardStaticData* BikePartsEventStaticData::GetPackReward(int index) const {
    const BikePartsRewardStaticData* const tiers[] = {&RewardLevel1, &RewardLevel2, &RewardLevel3,
                                                      &RewardLevel4, &RewardLevel5};
    return index >= 0 && index < int(std::size(tiers)) ? tiers[index] : nullptr;
}

// The highest tier is asked first, so that a slip in the table never takes a better reward away.
template <typename Event>
static int TierReached(const Event& event, int tiers, int score) {
    while (tiers > 0 && score < event.GetPackReward(tiers - 1)->PointsNeededToGetReward)
        --tiers;
    return tiers;
}

int EventStaticDataWithPackRewards::GetScoreTierReachedFromScore(int score) const {
    return TierReached(*this, 4, score);
}

int BikePartsEventStaticData::GetScoreTierReachedFromScore(int score) const {
    return TierReached(*this, 5, score);
}

int EventStaticDataWithPackRewards::GetPointsForRank(int rank) const {
    if (TopXLevel1 > 0 && rank <= TopXLevel1)
        return TopXLevel1Points;
    return TopXLevel2 > 0 && rank <= TopXLevel2 ? TopXLevel2Points : 0;
}

// --- Cups

const CompetitionEventStaticData::Tiers&
CompetitionEventStaticData::RewardsOf(JerseyType jersey) const {
    return jersey == JerseyType::SPRINT_RANKING_JERSEY     ? GreenJerseyCompRewards
           : jersey == JerseyType::MOUNTAIN_RANKING_JERSEY ? PolkaDotJerseyCompRewards
                                                           : YellowJerseyCompRewards;
}

int CompetitionEventStaticData::GetRewardTier(int rank, JerseyType jersey) const {
    const Tiers& tiers = RewardsOf(jersey);
    const auto found = std::ranges::find_if(tiers, [rank](const PrizeReward& tier) {
        return rank > 0 && tier.HighThreshold <= rank && rank <= tier.LowThreshold;
    });
    return found == tiers.end() ? 0 : int(found - tiers.begin()) + 1;
}

std::optional<PrizeReward> CompetitionEventStaticData::GetJerseyRewardDataForRank(int rank,
                                                                                  JerseyType jersey,
                                                                                  int level) const {
    const int number = GetRewardTier(rank, jersey);
    if (!number)
        return {};
    PrizeReward tier = RewardsOf(jersey)[std::size_t(number) - 1];
    for (auto& [label, amount] : tier.reward)
        amount *= std::uint32_t(level);
    return tier;
}

CyclistPtr CompetitionEventStaticData::GetCyclistRewardFromCollection(const PrizeReward& tier) {
    constexpr std::string_view RIDER = "I_Cyclist_";
    for (const auto& [label, amount] : tier.reward) {
        if (label.find(RIDER) == std::string::npos)
            continue;
        const auto id = TryParseInt(ReplaceAll(label, RIDER, ""));
        const auto& riders = GameDataManager::Instance().CyclistsStaticDataList;
        return FindWhere(riders,
                         [&](const CyclistPtr& rider) { return id && rider->CyclistId == *id; });
    }
    return nullptr;
}

CyclistPtr CompetitionEventStaticData::FindMainCyclistReward() const {
    for (const Tiers* tiers :
         {&YellowJerseyCompRewards, &GreenJerseyCompRewards, &PolkaDotJerseyCompRewards})
        for (const PrizeReward& tier : *tiers)
            if (CyclistPtr rider = GetCyclistRewardFromCollection(tier))
                return rider;
    return nullptr;
}

bool CompetitionEventStaticData::MainRewardsContainCyclist(LeagueCategory rarity) const {
    for (const Tiers* tiers :
         {&YellowJerseyCompRewards, &GreenJerseyCompRewards, &PolkaDotJerseyCompRewards})
        for (const PrizeReward& tier : *tiers)
            if (const CyclistPtr rider = GetCyclistRewardFromCollection(tier);
                rider && rider->LeagueLevel == rarity)
                return true;
    return false;
}

static bool AnyGoal(const std::array<ParticipationReward, 3>& goals, auto gives) {
    return std::ranges::any_of(goals,
                               [&](const ParticipationReward& goal) { return gives(goal) > 0; });
}

bool CompetitionEventStaticData::DailyGoalRewardsContainSoftCurrency() const {
    return AnyGoal(DailyGoalRewards, [](const auto& goal) { return goal.SoftCurrencyReward(); });
}

bool CompetitionEventStaticData::DailyGoalRewardsContainHardCurrency() const {
    return AnyGoal(DailyGoalRewards, [](const auto& goal) { return goal.HardCurrencyReward(); });
}

bool CompetitionEventStaticData::DailyGoalRewardsContainBikeParts() const {
    return AnyGoal(DailyGoalRewards, [](const auto& goal) { return goal.BikePartsToGive; });
}

} // namespace Kwy

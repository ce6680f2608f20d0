#include "multiplayer/EventPanels.h"

#include "base/Numbers.h"
#include "data/NameHelpers.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "multiplayer/ParticipationBarManager.h"
#include "runtime/Globals.h"
#include "runtime/SoundManager.h"

#include <fmt/format.h>

namespace Kwy {

REGISTER_COMPONENT(JerseyTiers);
REGISTER_COMPONENT(WideGap);
REGISTER_COMPONENT(EventSteps);

constexpr const char* WITH_ENDING = "{}<size=-14><color=#EAB625FF>{}</color></size>";

std::string RankText(int rank) {
    return rank > 0 ? fmt::format(fmt::runtime(WITH_ENDING), rank, Helpers::GetRankSuffix(rank))
                    : "–";
}

std::string GetRanksString(int high, int low) {
    return high == low ? RankText(high) : RankText(high) + " – " + RankText(low);
}

void JerseyTiers::Wire(Wiring& w) {
    WIRE(jerseyImage, rankLabel, tierLabels, rewardLabels, marks, coins, cash, partsLabels,
         partsRows);
}

void JerseyTiers::Show(int rank, const std::array<PrizeReward, 3>& tiers) {
    rankLabel->text = RankText(rank);
    for (std::size_t i = 0; i < tiers.size(); ++i) {
        const PrizeReward& tier = tiers[i];
        tierLabels[i]->text = GetRanksString(tier.HighThreshold, tier.LowThreshold);
        const auto soft = tier.reward.ValueOr(Globals::SOFT_KEY, 0);
        const auto hard = tier.reward.ValueOr(Globals::HARD_KEY, 0);
        rewardLabels[i]->text = GroupedText(hard > 0 ? hard : soft);
        coins[i]->SetActive(hard == 0);
        cash[i]->SetActive(hard > 0);
        partsLabels[i]->text = std::to_string(tier.bikeRewardsCountOverride);
        partsRows[i]->SetActive(tier.bikeRewardsCountOverride > 0);
        marks[i]->SetActive(tier.HighThreshold <= rank && rank <= tier.LowThreshold);
    }
}

void WideGap::Wire(Wiring& w) {
    WIRE(content, least);
}

void WideGap::OnUpdate() {
    content->SetActive(object->Area().width >= least);
}

void EventSteps::Wire(Wiring& w) {
    WIRE(needLabels, amountLabels, dueLabels, openSteps, dueSteps, ticks, participationBar);
    w.Action("Claim", &EventSteps::Claim);
}

void EventSteps::Show(const std::array<ParticipationReward, 3>& steps, int races, int paid) {
    for (std::size_t i = 0; i < steps.size(); ++i) {
        const ParticipationReward& step = steps[i];
        const auto soft = step.reward.ValueOr(Globals::SOFT_KEY, 0);
        const std::string amount =
            GroupedText(soft > 0 ? soft : step.reward.ValueOr(Globals::HARD_KEY, 0));
        const bool isDue = races >= step.participationsNeeded && int(i) >= paid;
        needLabels[i]->text = std::to_string(step.participationsNeeded);
        amountLabels[i]->text = dueLabels[i]->text = amount;
        dueSteps[i]->SetActive(isDue);
        openSteps[i]->SetActive(!isDue);
        ticks[i]->SetActive(int(i) < paid);
    }
    participationBar->SetObjectives(steps[0].participationsNeeded, steps[1].participationsNeeded,
                                    steps[2].participationsNeeded);
    participationBar->SetParticipationCount(races);
}

void EventSteps::Claim() {
    SoundManager::Instance().PlaySound("CLAIM_REWARD");
    claimed();
}

} // namespace Kwy

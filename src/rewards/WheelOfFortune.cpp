#include "rewards/WheelOfFortune.h"

#include "base/Log.h"
#include "base/PerRun.h"
#include "base/Random.h"
#include "shop/packs/PacksController.h"

#include <algorithm>

namespace Kwy {

constexpr int FREE_WHEEL = 1, GOLDEN_WHEEL = 2;

void WheelOfFortune::Init(std::vector<WoFConfiguration>& configurations, ISpinTokenHandler& tokens,
                          IDateProvider& dates, IRewardKeeper& keeper, ISpinEventsHandler& events) {
    rewardsConfigurations = &configurations;
    std::ranges::stable_sort(configurations, {}, &WoFConfiguration::Id);
    tokenHandler = &tokens;
    dateProvider = &dates;
    rewardKeeper = &keeper;
    spinHandler = &events;
    CleanAndRefreshRewards();
}

void WheelOfFortune::CleanAndRefreshRewards() {
    rotationStarted = rotationFinished = false;
    rotationProgress = targetRotation = 0;
    wonReward.reset();
    lastConfiguration.reset();
}

// --- Which wheel

const WoFConfiguration* WheelOfFortune::GetCurrentConfiguration() const {
    if (!rewardsConfigurations)
        return nullptr;
    const bool isFirstOfDay =
        dateProvider->GetDateOfLastSpinUTC().Date() != dateProvider->GetCurrentDateUTC().Date() ||
        tokenHandler->GetNumberOfSpinsPerformedToday() == 0;
    const int type =
        isFirstOfDay || tokenHandler->GetNumberOfBlueSpinTokens() > 0 ? FREE_WHEEL : GOLDEN_WHEEL;
    std::vector<const WoFConfiguration*> wheels;
    for (const WoFConfiguration& wheel : *rewardsConfigurations)
        if (wheel.Type == type)
            wheels.push_back(&wheel);
    std::ranges::stable_sort(wheels, std::greater(), &WoFConfiguration::Id);
    for (const WoFConfiguration* wheel : wheels)
        if (PacksController::RarityConditionsMet(LeagueCategory(wheel->ConditionRarity),
                                                 wheel->ConditionRarityAmount, false,
                                                 LeagueCategory::ANY, true, false))
            return wheel;
    if (wheels.empty())
        return nullptr;
    // No wheel fits a player who owns all riders, or none, as in the gallery. He gets the best one.
    static const PerRun<bool> isReported;
    if (!std::exchange(*isReported, true))
        Log::Warning("WheelOfFortune::GetCurrentConfiguration - no WoFConfiguration met "
                     "conditions - chosen first one");
    return wheels.front();
}

bool WheelOfFortune::CanSpin(const WoFConfiguration* wheel) const {
    return wheel && !wheel->RewardsList.empty() &&
           (tokenHandler->GetNumberOfSpinTokens() >= wheel->PriceInTokens ||
            tokenHandler->GetNumberOfBlueSpinTokens() > 0);
}

bool WheelOfFortune::CanSpinTheWheel() {
    const WoFConfiguration* const current = GetCurrentConfiguration();
    lastConfiguration = current ? std::optional(*current) : std::nullopt;
    return CanSpin(current);
}

// --- The spin

void WheelOfFortune::SpinTheWheel() {
    if (!CanSpinTheWheel())
        return OnStartSpinFailure();
    spinTriggered = true;
    Random random;
    wonReward = lastConfiguration->RewardsList[SelectTheReward(
        *lastConfiguration, random.Between(0.0f, probabilityRange))];
    rewardKeeper->SavePendingReward(*wonReward, *lastConfiguration,
                                    Bind([this] { OnSelectedRewardSaved(); }),
                                    Bind([this] { OnStartSpinFailure(); }));
}

void WheelOfFortune::OnSelectedRewardSaved() {
    spinTriggered = false;
    targetRotation = CalculateTargetRotation(*lastConfiguration, wonReward->Order, DrawTurns());
    tokenHandler->ConsumeSpinTokens(std::max(0, lastConfiguration->PriceInTokens),
                                    Bind([this] { OnConsumeSpinTokensSuccess(); }),
                                    Bind([this] { OnConsumeSpinTokensFailure(); }));
}

void WheelOfFortune::OnConsumeSpinTokensFailure() {
    const auto failed = Bind([this] { OnStartSpinFailure(); });
    rewardKeeper->ClearPendingReward(failed, failed);
}

void WheelOfFortune::OnConsumeSpinTokensSuccess() {
    const auto counted = Bind([this] { OnStartSpinSuccess(); });
    const DateTime now = dateProvider->GetCurrentDateUTC();
    if (dateProvider->GetDateOfLastSpinUTC().Date() == now.Date())
        tokenHandler->SetNumberOfSpinsPerformedToday(
            tokenHandler->GetNumberOfSpinsPerformedToday() + 1, counted);
    else
        dateProvider->SetDateOfLastSpinUTC(
            now,
            Bind([this, counted] { tokenHandler->SetNumberOfSpinsPerformedToday(1, counted); }));
}

void WheelOfFortune::OnStartSpinSuccess() {
    spinTriggered = false;
    rotationStarted = true;
    animationTimer = 0;
    spinHandler->OnSpinStarted();
}

void WheelOfFortune::OnStartSpinFailure() {
    spinTriggered = false;
    CleanAndRefreshRewards();
    spinHandler->OnSpinFailure();
}

std::size_t WheelOfFortune::SelectTheReward(const WoFConfiguration& wheel, float drawn) {
    const auto& rewards = wheel.RewardsList;
    float total = 0;
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        total += rewards[i].Probability;
        if (total >= drawn)
            return i;
    }
    // The chances in the table don't add up to the whole range. Then the likeliest prize wins.
    const auto likeliest = std::ranges::max_element(rewards, {}, &WoFReward::Probability);
    return std::size_t(likeliest - rewards.begin());
}

// --- The rotation

int WheelOfFortune::DrawTurns() const {
    Random random;
    return random.Between(minNumberOfTurnsAfterSpin, maxNumberOfTurnsAfterSpin);
}

float WheelOfFortune::CalculateTargetRotation(const WoFConfiguration& wheel, int order, int turns) {
    const auto& rewards = wheel.RewardsList;
    const auto won = std::ranges::find(rewards, order, &WoFReward::Order);
    return rewards.empty() ? 0
                           : float(turns) * 360 + 360 / float(rewards.size()) *
                                                      (float(won - rewards.begin()) + 0.5f);
}

void WheelOfFortune::AnimateTheWheel(float seconds) {
    if (!rotationStarted || rotationFinished)
        return;
    animationTimer += seconds;
    const float share = animationTimer / spinAnimationLength;
    rotationProgress = share < 1 ? spinAnimationPace.At(share) : 1;
    if (share < 1)
        return;
    rotationFinished = true;
    spinTriggered = false;
    spinHandler->OnSpinFinished();
}

bool WheelOfFortune::RestorePendingReward() {
    wonReward = rewardKeeper->GetPendingReward();
    lastConfiguration = rewardKeeper->GetPendingConfiguration();
    if (!wonReward || !lastConfiguration) {
        CleanAndRefreshRewards();
        return false;
    }
    targetRotation = CalculateTargetRotation(*lastConfiguration, wonReward->Order, DrawTurns());
    rotationStarted = rotationFinished = true;
    rotationProgress = 1;
    return true;
}

} // namespace Kwy

#include "rewards/AdsManager.h"

#include "data/GameDataManager.h"

namespace Kwy {

void AdsManager::Init() {}

bool AdsManager::CheckIfRewardedAdsAvailable(TypeOfRewardedAdvertisement) {
    return false;
}

bool AdsManager::IsRewardedVideoAvailable() const {
    return false;
}

bool AdsManager::ConditionsForRewardFulfilled(TypeOfRewardedAdvertisement) {
    return false;
}

void AdsManager::ShowRewardedAdvertisement(TypeOfRewardedAdvertisement, Callback<>,
                                           Callback<> failCallback) {
    failCallback();
}

int AdsManager::GetRewardedAdsRewardsMultiplier() const {
    return GameDataManager::Instance().GetSimpleDataInt("ads_rewarded_ad_rewards_multiplier", 3);
}

void AdsManager::IncreaseGameplaysSinceLastReward(bool, bool) {}
void AdsManager::RefreshPlayerConfiguration() {}

bool AdsManager::NoAdsAfterIAP(const Larkvane::Orbitune::Entities::IAPPackage&) {
    return false;
}

} // namespace Kwy

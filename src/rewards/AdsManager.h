#pragma once // open to all folders

#include "runtime/Singleton.h"

namespace Larkvane::Orbitune::Entities {
struct IAPPackage;
}

namespace Kwy {

// Videos that the player may watch for a reward: who is offered one, and how often. How many he has
// seen, and how many races ago, stands in his profile.
class AdsManager : public Singleton<AdsManager> {
public:
    enum class TypeOfRewardedAdvertisement { INCREASE_REWARD, STAMINA_REFILL };

    void Init(); // by the hub, once a run

    // Whether to offer one of this kind now, by the rules for players like him.
    bool CheckIfRewardedAdsAvailable(TypeOfRewardedAdvertisement adsType);
    // Whether there is any to show, whatever the rules say.
    bool IsRewardedVideoAvailable() const;
    // Whether enough races have passed since the last one of this kind.
    bool ConditionsForRewardFulfilled(TypeOfRewardedAdvertisement adsType);

    // One of the callbacks follows: the first once he has earned his reward, the other when there
    // was no video or he has left it before its end.
    void ShowRewardedAdvertisement(TypeOfRewardedAdvertisement adsType, Callback<> successCallback,
                                   Callback<> failCallback = {});
    int GetRewardedAdsRewardsMultiplier() const; // of what a race pays

    void IncreaseGameplaysSinceLastReward(bool isShortStage, bool save); // at the end of a race
    void RefreshPlayerConfiguration();                                   // after a purchase
    // Whether this purchase would make him one of those who see no others.
    bool NoAdsAfterIAP(const Larkvane::Orbitune::Entities::IAPPackage& package);
};

} // namespace Kwy

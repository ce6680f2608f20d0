#pragma once // open to all folders

#include "rewards/AdsPlayerTypes.h"
#include "runtime/Singleton.h"

namespace Larkvane::Orbitune::Entities {
struct IAPPackage;
struct Setting;
} // namespace Larkvane::Orbitune::Entities

namespace Kwy {

// Videos that the player may watch for a reward: who is offered one, and how often. How many he has
// seen, and how many races ago, is in his profile.
class AdsManager : public Singleton<AdsManager> {
public:
    enum class TypeOfRewardedAdvertisement { INCREASE_REWARD, STAMINA_REFILL, SPEEDUP_UPGRADE };

    void Init(); // by the hub, once a run

    // Whether to offer one of this kind now, by the rules for players like him.
    bool CheckIfRewardedAdsAvailable(TypeOfRewardedAdvertisement adsType);
    // Whether there is any to show, whatever the rules say.
    bool IsRewardedVideoAvailable() const;

    // Whether enough races have passed since the last one of this kind.
    bool ConditionsForRewardFulfilled(TypeOfRewardedAdvertisement adsType);

    // One of the callbacks follows: the first once he has earned his reward, the other when there
    // was no video or he has left it before its end. The game may begin anew behind a video, so
    // what it gives belongs to the player and not to the popup that has shown it.
    void ShowRewardedAdvertisement(TypeOfRewardedAdvertisement adsType, Callback<> successCallback,
                                   Callback<> failCallback = {});
    int GetRewardedAdsRewardsMultiplier() const; // of what a race pays

    void IncreaseGameplaysSinceLastReward(bool isShortStage, bool save); // at the end of a race
    void RefreshPlayerConfiguration();                                   // after a purchase
    // Whether after this purchase he would see only videos for rewards.
    bool NoAdsAfterIAP(const Larkvane::Orbitune::Entities::IAPPackage& package);

private:
    // What the service has reported of the video on the screen.
    struct Video {
        TypeOfRewardedAdvertisement type{};
        Callback<> successCallback;
        bool hasFailed = false, wasHidden = false, isRewarded = false;
    };

    void OnPlayerTypesReceived(const std::vector<Larkvane::Orbitune::Entities::Setting>& settings);
    const AdsPlayerTypeConfiguration* Configuration(); // chosen now where it is not known yet
    Task Show(TypeOfRewardedAdvertisement adsType, Callback<> successCallback,
              Callback<> failCallback);
    void OnRewarded();
    void Uncover();
    void SendAnalyticsEventsOncePerDay();

    AdsTypes playerConfigs;
    AdsRewardsConfiguration rewardsConfiguration;
    std::string chosenConfiguration; // the name of the last one; empty before
    std::string chosenFor;           // the player's id
    Video video;
    TaskHandle rewardedShowTask;
    bool isInitialized = false, isCovered = false;
};

} // namespace Kwy

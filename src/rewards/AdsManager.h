#pragma once // open to all folders

#include "rewards/AdsPlayerTypes.h"
#include "runtime/Singleton.h"

namespace Larkvane::Orbitune::Entities {
struct IAPPackage;
struct Setting;
} // namespace Larkvane::Orbitune::Entities

namespace Kwy {

// Videos that the player may watch for a reward: whether one is offered, and how often. His profile
// holds how many he has watched, and how many races he has ridden since.
class AdsManager : public Singleton<AdsManager> {
public:
    enum class TypeOfRewardedAdvertisement { INCREASE_REWARD, STAMINA_REFILL, SPEEDUP_UPGRADE };

    void Init(); // called by the hub, once in each run

    // Whether to offer a video of this kind now, by the rules for the player's type.
    bool CheckIfRewardedAdsAvailable(TypeOfRewardedAdvertisement adsType);
    // Whether the service has a video to show, whatever the rules say.
    bool IsRewardedVideoAvailable() const;

    // Whether enough races have been ridden since the last video of this kind.
    bool ConditionsForRewardFulfilled(TypeOfRewardedAdvertisement adsType);

    // Calls one of the two: the first when the player has earned the reward, the second if there
    // was no video or he has left it early. The game may restart during a video. So the callback
    // must give the reward to the player, not to the popup that offered it.
    void ShowRewardedAdvertisement(TypeOfRewardedAdvertisement adsType, Callback<> successCallback,
                                   Callback<> failCallback = {});
    int GetRewardedAdsRewardsMultiplier() const; // for the rewards of a race

    void IncreaseGameplaysSinceLastReward(bool isShortStage, bool save); // at the end of a race
    void RefreshPlayerConfiguration();                                   // called after a purchase
    // Whether this purchase would end all ads but the videos for rewards.
    bool NoAdsAfterIAP(const Larkvane::Orbitune::Entities::IAPPackage& package);

private:
    // What the service has reported of the video on the screen.
    struct Video {
        TypeOfRewardedAdvertisement type{};
        Callback<> successCallback;
        bool hasFailed = false, wasHidden = false, isRewarded = false;
    };

    void OnPlayerTypesReceived(const std::vector<Larkvane::Orbitune::Entities::Setting>& settings);
    const AdsPlayerTypeConfiguration* Configuration(); // chooses it if the last choice is outdated
    Task Show(TypeOfRewardedAdvertisement adsType, Callback<> successCallback,
              Callback<> failCallback);
    void OnRewarded();
    void Uncover();
    void SendAnalyticsEventsOncePerDay();

    AdsTypes playerConfigs;
    AdsRewardsConfiguration rewardsConfiguration;
    std::string chosenConfiguration; // the name of the last one; empty before the first choice
    std::string chosenFor;           // the player's id
    float spentAtChoice = 0;         // the money that he had spent in the store by then
    Video video;
    TaskHandle rewardedShowTask;
    bool isInitialized = false, isCovered = false;
};

} // namespace Kwy

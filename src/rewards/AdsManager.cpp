#include "rewards/AdsManager.h"

#include "backend/model/Resources.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "career/CareerStateData.h"
#include "career/CompetitionStateData.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/PlayerIsThere.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/SoundManager.h"
#include "ui/AbstractModalController.h"
#include "ui/ModalManager.h"

#include <algorithm>

namespace Kwy {

namespace {

using Kind = AdsManager::TypeOfRewardedAdvertisement;

constexpr double WAIT_FOR_VIDEO = 5, WAIT_FOR_REWARD = 3; // seconds

Ads& Service() {
    return *Phone::Current().ads;
}

// Counts up, and begins at 0 again after `span` values. With a span of 0 it never does.
int Next(int value, int span) {
    return span > 0 && value + 1 >= span ? 0 : value + 1;
}

AdsPlayer ThisPlayer() {
    const PlayerProfile& profile = PlayerProfile::Instance();
    AdsPlayer player;
    player.predefinedType =
        profile.GetPropertyAsString(Globals::PREDEFINED_TYPE_PROPERTY_NAME).value_or("");
    player.activeDays = profile.GetActiveDaysOfPlaying();
    player.moneySpent = PlayerState().totalMoneySpentOnIAPs;
    const CompetitionStatePtr last = Career().GetLastUnlockedCompetition();
    if (last && last->SeasonNumber <= 1)
        player.firstSeason = {last->StaticData->Order,
                              last->GetLastUnlockedEtapeData()->StaticData->EtapeId};
    return player;
}

} // namespace

void AdsManager::Init() {
    if (std::exchange(isInitialized, true))
        return;
    Ads& ads = Service();
    ads.Start(Globals::ADS_ANDROID_APP_KEY());
    ads.rewarded.Add(Bind([this] { OnRewarded(); }));
    ads.closed.Add(Bind([this] { video.wasHidden = true; }));
    ads.showFailed.Add(Bind([this](const std::string& error) {
        video.hasFailed = true;
        Log::Warning("[Ads] Error occured:" + (error.empty() ? "NULL" : error));
    }));
    ads.ShowBanner(true);
    rewardsConfiguration = AdsRewardsConfiguration::FromSimpleData();
    OrbituneManager::Instance().GetAdsPlayerTypesSettings(
        Bind([this](const std::vector<Larkvane::Orbitune::Entities::Setting>& settings) {
            OnPlayerTypesReceived(settings);
        }),
        {});
}

void AdsManager::OnPlayerTypesReceived(
    const std::vector<Larkvane::Orbitune::Entities::Setting>& settings) {
    if (settings.empty())
        return;
    CareerStateData& career = Career();
    career.InitInside(); // the career may not be initialized yet
    playerConfigs.clear();
    for (const auto& setting : settings) {
        const Value none;
        const Value& data =
            setting.Content && setting.Content->Data ? *setting.Content->Data : none;
        auto type = AdsPlayerTypeConfiguration::Read(setting.Label.value_or(""), data);
        if (!type)
            continue;
        if (const auto race = career.GetCompetition(1, type->condition_StartedCompetitionID))
            type->competitionOrder = race->StaticData->Order;
        playerConfigs.push_back(std::move(*type));
    }
    std::ranges::stable_sort(playerConfigs, [](const auto& a, const auto& b) {
        return a.condition_ActiveDaysPlayed < b.condition_ActiveDaysPlayed;
    });
    SendAnalyticsEventsOncePerDay();
}

// --- Players who fit no type get no videos for rewards

const AdsPlayerTypeConfiguration* AdsManager::Configuration() {
    // An offer or the camp may have sold him something since the last choice.
    if (chosenConfiguration.empty() || chosenFor != PlayerSide::ProfileId() ||
        spentAtChoice != PlayerState().totalMoneySpentOnIAPs)
        RefreshPlayerConfiguration();
    return FindBy(playerConfigs, &AdsPlayerTypeConfiguration::configurationName,
                  chosenConfiguration);
}

void AdsManager::RefreshPlayerConfiguration() {
    const auto* type = FindCorrectPlayerConfiguration(playerConfigs, ThisPlayer());
    chosenConfiguration = type ? type->configurationName : "";
    chosenFor = PlayerSide::ProfileId();
    spentAtChoice = PlayerState().totalMoneySpentOnIAPs;
}

bool AdsManager::CheckIfRewardedAdsAvailable(TypeOfRewardedAdvertisement adsType) {
    if (playerConfigs.empty() || !IsRewardedVideoAvailable())
        return false;
    const auto* type = Configuration();
    return type && (adsType == Kind::INCREASE_REWARD  ? type->increaseRewardMultiplier
                    : adsType == Kind::STAMINA_REFILL ? type->staminaRefillMultiplier
                                                      : type->speedupsUpgradeMultiplier) > 0;
}

bool AdsManager::ConditionsForRewardFulfilled(TypeOfRewardedAdvertisement adsType) {
    const auto* type = Configuration();
    const PlayerProfile& profile = PlayerProfile::Instance();
    switch (adsType) {
    case Kind::STAMINA_REFILL:
        return type && profile.GetGameplaysSinceLastRefill() >=
                           rewardsConfiguration.amountOfGameplaysBetweenRefill *
                               type->staminaRefillMultiplier;
    case Kind::INCREASE_REWARD:
        return type && profile.GetGameplaysSinceLastReward() >=
                           rewardsConfiguration.amountOfGameplaysBetweenRewards *
                               type->increaseRewardMultiplier;
    case Kind::SPEEDUP_UPGRADE:
        break;
    }
    return true;
}

bool AdsManager::IsRewardedVideoAvailable() const {
    return isInitialized && Service().IsVideoReady();
}

int AdsManager::GetRewardedAdsRewardsMultiplier() const {
    return GameDataManager::Instance().GetSimpleDataInt("ads_rewarded_ad_rewards_multiplier", 3);
}

bool AdsManager::NoAdsAfterIAP(const Larkvane::Orbitune::Entities::IAPPackage& package) {
    const auto* type = Configuration();
    if (!type ||
        (type->spanBetweenAdsAfterDefaultStages < 1 && type->spanBetweenAdsAfterShortStages < 1) ||
        type->configurationName.find(AdsPlayerTypeConfiguration::PAYER) != std::string::npos)
        return false;
    const float spent = PlayerState().totalMoneySpentOnIAPs +
                        package.GetValueFromProperties("Proposed_Prize").FloatOr(0);
    const auto* next = FindPayerConfiguration(playerConfigs, spent);
    return next &&
           next->configurationName.find(AdsPlayerTypeConfiguration::PAYER) != std::string::npos;
}

// --- The video

void AdsManager::ShowRewardedAdvertisement(TypeOfRewardedAdvertisement adsType,
                                           Callback<> successCallback, Callback<> failCallback) {
    rewardedShowTask.Stop();
    Uncover();
    Start(rewardedShowTask, Show(adsType, std::move(successCallback), std::move(failCallback)));
}

// The cover belongs to the scene and may be gone, so it is looked up each time.
static Ref<AbstractModalController> Cover() {
    return ModalManager::Find<AbstractModalController>("OpaqueWaitingModal");
}

void AdsManager::Uncover() {
    if (!std::exchange(isCovered, false))
        return;
    SoundManager::Instance().TemporarilyDisableMusicAndSounds(true);
    if (const auto cover = Cover())
        cover->Close();
}

Task AdsManager::Show(TypeOfRewardedAdvertisement adsType, Callback<> successCallback,
                      Callback<> failCallback) {
    video = {adsType, std::move(successCallback)};
    isCovered = true;
    if (const auto cover = Cover())
        cover->Open();
    SoundManager::Instance().TemporarilyDisableMusicAndSounds(false);
    const double asked = SecondsSinceStart();
    co_await Until([asked] {
        return Service().IsVideoReady() || SecondsSinceStart() - asked >= WAIT_FOR_VIDEO;
    });
    PlayerProfile& profile = PlayerProfile::Instance();
    if (Service().IsVideoReady()) {
        if (adsType == Kind::STAMINA_REFILL) {
            profile.SetStaminaRefillAdsDisplayed(profile.GetStaminaRefillAdsDisplayed() + 1);
            profile.SetGameplaysSinceLastRefill(0);
        } else if (adsType == Kind::INCREASE_REWARD) {
            profile.SetGameplaysSinceLastReward(0);
            profile.SetIncreaseRewardAdsDisplayed(profile.GetIncreaseRewardAdsDisplayed() + 1);
        }
        profile.UpdateProfile();
        Service().ShowVideo(adsType == Kind::STAMINA_REFILL ? "stamina" : "reward");
        co_await Until([this] { return video.hasFailed || video.wasHidden; });
    }
    // Some services close the video first and reward a moment later.
    const double closed = SecondsSinceStart();
    co_await Until([this, closed] {
        return video.isRewarded || SecondsSinceStart() - closed >= WAIT_FOR_REWARD;
    });
    if (!video.isRewarded) {
        video.successCallback = {};
        failCallback();
    }
    Uncover();
    profile.SetAmountOfAdsWatched();
}

static Task GiveReward(Callback<> give) {
    co_await Player::PlayerIsThere();
    give();
}

void AdsManager::OnRewarded() {
    if (!rewardedShowTask.IsRunning())
        return; // too late
    video.wasHidden = video.isRewarded = true;
    Start(GiveReward(std::exchange(video.successCallback, {})));
    if (video.type != Kind::INCREASE_REWARD)
        return;
    PlayerProfile& profile = PlayerProfile::Instance();
    for (const char* type : {"", "Payer", "NonPayer"})
        profile.SetIncreaseRewardAdsWatched(profile.GetIncreaseRewardAdsWatched(type) + 1, type);
    profile.UpdateProfile();
}

// --- Counters

void AdsManager::IncreaseGameplaysSinceLastReward(bool isShortStage, bool save) {
    PlayerProfile& profile = PlayerProfile::Instance();
    RefreshPlayerConfiguration();
    const auto* type = Configuration();
    if (isShortStage)
        profile.SetShortStagesSinceAd(
            Next(profile.GetShortStagesSinceAd(), type ? type->spanBetweenAdsAfterShortStages : 0));
    else
        profile.SetDefaultStagesSinceAd(Next(profile.GetDefaultStagesSinceAd(),
                                             type ? type->spanBetweenAdsAfterDefaultStages : 0));
    profile.SetGameplaysSinceLastReward(profile.GetGameplaysSinceLastReward() + 1);
    profile.SetGameplaysSinceLastRefill(profile.GetGameplaysSinceLastRefill() + 1);
    profile.SetGameplaysSinceLastSpeedup(profile.GetGameplaysSinceLastSpeedup() + 1);
    if (save)
        profile.UpdateProfile();
}

void AdsManager::SendAnalyticsEventsOncePerDay() {
    PlayerProfile& profile = PlayerProfile::Instance();
    const DateTime now = ServerTime::Now();
    const auto last = TryParseLong(profile.GetLastTimeOfDailyAdsAnalytics().value_or(""));
    if (last && now - DateTime{*last} < TimeSpan::FromDays(1))
        return;
    profile.SetLastTimeOfDailyAdsAnalytics(std::to_string(now.ticks));
    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design("Ads:IncreaseReward:Displayed", profile.GetIncreaseRewardAdsDisplayed());
    analytics.Design("Ads:IncreaseReward:Watched", profile.GetIncreaseRewardAdsWatched(""));
    analytics.Design("Ads:StaminaRefill:Displayed", profile.GetStaminaRefillAdsDisplayed());
    if (const auto* type = Configuration()) {
        const bool isPayer = LowerCase(type->configurationName).find("payer") != std::string::npos;
        const std::string name = isPayer ? "Payer" : "NonPayer";
        analytics.Design("Ads:IncreaseReward:Watched" + name,
                         profile.GetIncreaseRewardAdsWatched(name));
    }
    profile.UpdateProfile();
}

} // namespace Kwy

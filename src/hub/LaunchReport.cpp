#include "hub/LaunchReport.h"

#include "career/CareerStateData.h"
#include "engine/Phone.h"
#include "online/SocialManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/ServiceLocator.h"
#include "shop/packs/PlayerBehaviourDataService.h"

#include <algorithm>
#include <string>

namespace Kwy {

namespace {

// Gives the label of the first step that the value is above. The steps begin with the highest one.
struct Step {
    double above;
    const char* label;
};
template <std::size_t COUNT>
std::string LabelOf(double value, const Step (&steps)[COUNT], const std::string& below) {
    for (const Step& step : steps)
        if (value > step.above)
            return step.label;
    return below;
}

std::string PayerLabel(double spent) {
    constexpr Step STEPS[] = {
        {20, "PayerType_Whale"}, {5, "PayerType_Heavy"}, {1, "PayerType_Middle"}};
    return LabelOf(spent, STEPS, "PayerType_Light");
}

std::string AgeLabel(int days) {
    constexpr Step STEPS[] = {{90, "Days_90_Above"},
                              {30, "Days_31_90"},
                              {15, "Days_16_30"},
                              {7, "Days_8_15"},
                              {3, "Days_4_7"}};
    return LabelOf(days, STEPS, days < 0 ? "Days_Unknown" : "Days_" + std::to_string(days));
}

void ReportPurchases(Analytics& analytics, PlayerProfile& profile) {
    Player::PlayerStateData& player = PlayerState();
    const float spent = player.IAPAnalyticsSumOfPurchases;
    const int day = profile.GetNumberOfDaysFromProfileCreation();
    if (spent <= 0 || player.IAPAnalyticsSentForDay == day)
        return;
    const std::string payer = PayerLabel(player.totalMoneySpentOnIAPs), age = AgeLabel(day);
    analytics.Design("IAP:SumSpentPerDay:" + payer, spent);
    analytics.Design("IAP:SumSpentPerDay:" + age, spent);
    analytics.Design("IAP_SumSpentPerDay:" + payer + ":" + age, spent);
    analytics.Design("IAP_SumSpentPerDay:" + age + ":" + payer, spent);
    auto& days = player.SumOfPurchasesLast14Days;
    std::copy_backward(days.begin(), days.end() - 1, days.end());
    days.front() = spent;
    player.IAPAnalyticsSumOfPurchases = 0;
    player.IAPAnalyticsSentForDay = day;
    player.ShouldBeSaved = true;
    profile.SavePlayerStateData();
}

void ReportDay(Analytics& analytics, PlayerProfile& profile) {
    if (!profile.ShouldSendOnceADayAnalytics())
        return;
    const std::string level = ":PlayerLevel_" + std::to_string(PlayerState().Level());
    analytics.Design("Gameplay:Boosters:UsedTotalLastDay", profile.GetBoostersUsedCount(true));
    analytics.Design("Ads:DailyWatchedMandatory" + level,
                     profile.GetAmountOfMandatoryAdsWatched(true));
    analytics.Design("Ads:DailyWatchedRewarded" + level, profile.GetAmountOfAdsWatched(true));
    analytics.Design("DailyTasks:FinishedInADayCount", profile.GetDailyTasksFinishedCount(true));
    CareerStateData& career = Career();
    career.InitInside();
    career.SendWinRatioAnalytics(true);
}

} // namespace

void LaunchReport::Send() {
    ServiceLocator::Instance().PlayerBehaviour->GameLaunched();
    Analytics& analytics = *Phone::Current().analytics;
    PlayerProfile& profile = PlayerProfile::Instance();
    analytics.Design("Kwy:GameLaunched");
    SocialManager::Instance().Auth(true);
    ReportPurchases(analytics, profile);
    ReportDay(analytics, profile);
    // If the login gets lost, the error report names the player's profile by this id.
    Phone::Current().saves->Write("LarkvaneOrbituneOtherSourcePlayerProfile",
                                  profile.GetProfile()->Id.value_or(""));
    const int session = PlayerState().SessionNumber;
    if (session >= 2 && session <= 19)
        analytics.Design("Kwy:PlayTime:Session_" + std::to_string(session - 1),
                         profile.GetPreviousSessionPlayTime(true));
}

} // namespace Kwy

#include "team/BikeReports.h"

#include "base/Numbers.h"
#include "engine/Phone.h"
#include "online/SocialManager.h"
#include "player/PlayerProfile.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"

#include <string>
#include <utility>

namespace Kwy {

constexpr double HOURS_OF_A_DAY = 24;
constexpr int DAYS_OF_A_WEEK = 7, DAYS_OF_A_MONTH = 30;

void ReportBikeUpgrade(BikePartType part, bool fromSpeedUp) {
    constexpr const char* NAMES[BIKE_PARTS] = {"PEDAL", "WHEEL", "HANDLEBAR", "FRAME", "SHIFTER"};
    Analytics& analytics = *Phone::Current().analytics;
    PlayerProfile& profile = PlayerProfile::Instance();
    if (fromSpeedUp) {
        analytics.Design("BikeUpgrade:SpeedUp:SingleDone");
        profile.SetBikeSpeedupsFromLastDay(profile.GetBikeSpeedupsFromLastDay() + 1);
        profile.SetBikeSpeedupsTotal(profile.GetBikeSpeedupsTotal() + 1);
    }
    analytics.Design("BikeUpgrade:Upgrades:SingleDone");
    analytics.Design(std::string("BikeUpgrade:Upgrades:") + NAMES[int(part)]);
    profile.SetBikeUpgradesFromLastDay(profile.GetBikeUpgradesFromLastDay() + 1);
    profile.SetBikeUpgradesFromLastWeek(profile.GetBikeUpgradesFromLastWeek() + 1);
    profile.SetBikeUpgradesFromLastMonth(profile.GetBikeUpgradesFromLastMonth() + 1);
    profile.SetBikeUpgradesTotal(profile.GetBikeUpgradesTotal() + 1);
    profile.UpdateProfile();
}

// Counts only days on which the game is played. On the first one it reports only the totals.
void ReportBikesOncePerDay() {
    PlayerProfile& profile = PlayerProfile::Instance();
    const DateTime now = ServerTime::Now();
    int days = 0;
    if (const auto last = TryParseLong(profile.GetLastTimeOfDailyBikeAnalytics().value_or(""))) {
        if ((now - DateTime{*last}).TotalHours() < HOURS_OF_A_DAY)
            return;
        days = profile.GetActiveDaysOfPlaying() + 1;
        profile.SetActiveDaysOfPlaying(days);
    }
    profile.SetLastTimeOfDailyBikeAnalytics(std::to_string(now.ticks));

    Analytics& analytics = *Phone::Current().analytics;
    const std::string upgrades = "BikeUpgrade:Upgrades:", speedUps = "BikeUpgrade:SpeedUp:";
    analytics.Design(upgrades + "TotalUpgrades", profile.GetBikeUpgradesTotal());
    analytics.Design(speedUps + "TotalSpeedUps", profile.GetBikeSpeedupsTotal());
    if (days > 0) {
        analytics.Design(speedUps + "FromLastDay", profile.GetBikeSpeedupsFromLastDay());
        profile.SetBikeSpeedupsFromLastDay(0);
        const int ofDay = profile.GetBikeUpgradesFromLastDay();
        analytics.Design(upgrades + "FromLastDay", ofDay);
        analytics.Design(upgrades + "ActiveDay" + std::to_string(days), ofDay);
        profile.SetBikeUpgradesFromLastDay(0);
        if (days % DAYS_OF_A_WEEK == 0) {
            analytics.Design(upgrades + "ActiveWeek" + std::to_string(days / DAYS_OF_A_WEEK),
                             profile.GetBikeUpgradesFromLastWeek());
            profile.SetBikeUpgradesFromLastWeek(0);
        }
        if (days % DAYS_OF_A_MONTH == 0) {
            analytics.Design(upgrades + "ActiveMonth" + std::to_string(days / DAYS_OF_A_MONTH),
                             profile.GetBikeUpgradesFromLastMonth());
            profile.SetBikeUpgradesFromLastMonth(0);
        }
    }
    profile.UpdateProfile();
}

void ReportFrame(int generatedBikeId) {
    constexpr std::pair<int, ChallengeType> ACHIEVEMENTS[] = {
        {3, ChallengeType::BIKE_UPGRADED_TO_LEVEL_3},
        {5, ChallengeType::BIKE_UPGRADED_TO_LEVEL_5},
        {10, ChallengeType::BIKE_UPGRADED_TO_LEVEL_10}};
    const BikeDataPtr bike = BikeManager::Instance().GetBikeData(generatedBikeId);
    for (const auto& [level, achievement] : ACHIEVEMENTS)
        if (bike && bike->GetCurrentUpgradeLevelOfPart(BikePartType::FRAME) == level)
            SocialManager::Instance().ReportAchievement(achievement);
}

} // namespace Kwy

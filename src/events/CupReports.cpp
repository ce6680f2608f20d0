#include "events/CupReports.h"

#include "base/Numbers.h"
#include "data/EventTables.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"

#include <fmt/format.h>

namespace Kwy {

constexpr double DAYS_OF_REPORTS = 7;

static void Send(const std::string& eventId) {
    PlayerProfile& profile = PlayerProfile::Instance();
    Analytics& analytics = *Phone::Current().analytics;
    const int races = profile.GetPropertyAsInt("CompEvAnaP");
    analytics.Design(fmt::format("CompEvent:DailyGoalReward:RewardTier_{}",
                                 profile.GetPropertyAsInt("CompEvAnaRR")));
    analytics.Design("CompEvent:Wins", profile.GetPropertyAsInt("CompEvAnaW"));
    analytics.Design("CompEvent:Participation", races);
    // Reports put four levels together, up to level 44.
    const int level = PlayerState().Level();
    const int first = (level - 1) / 4 * 4 + 1;
    analytics.Design("CompEvent:ParticipationByXP:XP_" +
                         (level > 44 ? "45_Above" : fmt::format("{}_{}", first, first + 3)),
                     races);
    profile.SetProperty("CompEvAnalyticsSent", eventId);
    for (const char* counter : {"CompEvAnaRR", "CompEvAnaP", "CompEvAnaW"})
        profile.SetProperty(counter, 0);
    profile.UpdateProfile();
}

// Later stages have higher ids, so the last reported id is enough to report each only once.
void CupReports::SendDue() {
    const auto number = [](const std::string& id) { return TryParseInt(id).value_or(0); };
    const PlayerProfile& profile = PlayerProfile::Instance();
    const GameDataManager& data = GameDataManager::Instance();
    for (const auto* slot :
         {&data.CompetitionEventStaticDataList, &data.CompetitionEventStaticDataListSecondSlot})
        for (const CompetitionEventStaticData& stage : *slot) {
            const double days = (ServerTime::Now() - stage.EndTime).TotalDays();
            if (0 < days && days < DAYS_OF_REPORTS &&
                number(profile.GetPropertyAsString("CompEvAnalyticsSent").value_or("")) <
                    number(stage.EventID))
                Send(stage.EventID);
        }
}

} // namespace Kwy

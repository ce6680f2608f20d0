#include "race/view/RaceAnalytics.h"

#include "career/CareerStateData.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "integration/FacebookManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

namespace Kwy {

void SendRaceAnalytics(const Race& race, const std::string& eventName, bool progressInCareer) {
    if (TutorialController::IsMandatoryTutorialInProgress() || !race.Setup.Objectives)
        return;
    Player::PlayerStateData& player = PlayerProfile::Instance().PlayerStateData();
    player.BoughtStaminaRefill = false;
    CareerStateData& career = GameDataManager::Instance().CareerStateData();
    const CompetitionStatePtr competition = career.GetCurrentCompetition();
    if (!competition)
        return;
    const EtapeStaticData& stage = *race.Map.StaticData;
    const CompetitionStatePtr last = career.GetLastUnlockedCompetition();
    const int season = last ? last->SeasonNumber : 0;
    const std::string seasonText = season > 9 ? "10+" : fmt::format("{:02}", season);
    const std::string place = fmt::format(":CompetitionId_{}:EtapeId_{}",
                                          competition->StaticData->CompetitionId, stage.EtapeId);

    Analytics& analytics = *Phone::Current().analytics;
    analytics.Design(fmt::format("{}:CareerSeason_{}:{}{}",
                                 player.InAppPurchasesMade() > 0 ? "Payer" : "NonPayer", seasonText,
                                 eventName, place),
                     race.Teams.front().Start.Value);
    analytics.Design(fmt::format("TeamPower:CareerSeason_{}:{}{}", seasonText, eventName, place));
    analytics.Design(eventName + place);
    analytics.Design("GameplayCount:" + eventName + ":Career");
    FacebookManager::Instance().LogFacebookEvent("CareerStage_" + eventName, {}, stage.EtapeNumber,
                                                 progressInCareer, 0);
}

} // namespace Kwy

#include "race/view/RaceAnalytics.h"

#include "career/CareerStateData.h"
#include "engine/Phone.h"
#include "online/FacebookManager.h"
#include "player/PlayerStateData.h"
#include "race/engine/Race.h"
#include "runtime/RunningLesson.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace Kwy {

void SendRaceAnalytics(const Race& race, const std::string& eventName, bool progressInCareer) {
    if (RunningLesson::IsMandatoryTutorialInProgress() || !race.Setup.Objectives)
        return;
    Player::PlayerStateData& player = PlayerState();
    player.BoughtStaminaRefill = false;
    CareerStateData& career = Career();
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
                     race.PlayerCyclists.front()->Team.Start.Value);
    analytics.Design(fmt::format("TeamPower:CareerSeason_{}:{}{}", seasonText, eventName, place));
    analytics.Design(eventName + place);
    analytics.Design("GameplayCount:" + eventName + ":Career");
    FacebookManager::Instance().LogFacebookEvent("CareerStage_" + eventName, {}, stage.EtapeNumber,
                                                 progressInCareer, 0);
}

void RaceTimes::Count(float seconds, float speed, bool autoplay) {
    constexpr float LONGEST_FRAME = 1; // a phone call is no time of play
    seconds = std::min(seconds, LONGEST_FRAME);
    atSpeed[speed < 1.9f ? 0 : speed < 3.9f ? 1 : speed < 5.9f ? 2 : 3] += seconds;
    (autoplay ? autoplayOn : autoplayOff) += seconds;
}

static std::string LevelRange(int level) {
    struct Range {
        int from;
        const char* name;
    };
    constexpr Range RANGES[] = {
        {46, "46_Above"}, {31, "31_45"}, {16, "16_30"}, {8, "8_15"}, {5, "5_7"}};
    for (const Range& range : RANGES)
        if (level >= range.from)
            return range.name;
    return level >= 1 ? std::to_string(level) : "Unknown";
}

void RaceTimes::Send() const {
    Analytics& analytics = *Phone::Current().analytics;
    constexpr const char* SPEEDS[] = {"X1", "X2", "X4", "X8"};
    for (std::size_t i = 0; i < std::size(SPEEDS); ++i)
        analytics.Design(std::string("Gameplay:FastForwarding:") + SPEEDS[i], atSpeed[i]);

    const Player::PlayerStateData& player = PlayerState();
    const std::string payer = player.InAppPurchasesMade() < 1 ? "-NonPayer" : "-Payer";
    const std::string on = "Gameplay:AutoplayTime:On", off = "Gameplay:AutoplayTime:Off";
    const std::string range = "Gameplay:AutoplayTimeByXP:XPLevel_" + LevelRange(player.Level());
    const std::string level = fmt::format("Gameplay:AutoplayTimeByXPAll:{:02}", player.Level());
    const std::pair<std::string, float> times[] = {{on, autoplayOn},
                                                   {off, autoplayOff},
                                                   {on + payer, autoplayOn},
                                                   {off + payer, autoplayOff},
                                                   {range + "_ON", autoplayOn},
                                                   {range + "_OFF", autoplayOff},
                                                   {level + "_ON", autoplayOn},
                                                   {level + "_OFF", autoplayOff}};
    for (const auto& [name, seconds] : times)
        analytics.Design(name, seconds);
}

} // namespace Kwy

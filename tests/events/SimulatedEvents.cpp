#include "events/SimulatedEvents.h"

#include "data/GameDataManager.h"
#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"

#include <fmt/format.h>

namespace Kwy {

using State = MultiplayerStateData;

constexpr int EVENTS = 100, HOURS = 8, POINTS = 10, OUT_OF_REACH = 1'000'000;
constexpr std::string_view SECTIONS[SimulatedEvents::KINDS] = {
    State::PACK_EVENT, State::BIKE_PARTS_EVENT, State::COMPETITION_EVENT};

void SimulatedEvents::Fill(DateTime first, const std::string& pack) {
    GameDataManager& data = GameDataManager::Instance();
    for (int i = 0; i < EVENTS; ++i) {
        const DateTime begin = first + TimeSpan::FromHours(i * HOURS),
                       end = begin + TimeSpan::FromHours(HOURS);
        PackEventStaticData hunt;
        hunt.EventID = std::to_string(i);
        hunt.StartTime = begin, hunt.EndTime = end;
        hunt.TopXLevel1 = 1, hunt.TopXLevel1Points = POINTS;
        hunt.RewardLevel1 = {POINTS, pack};
        hunt.RewardLevel2 = hunt.RewardLevel3 = hunt.RewardLevel4 = {OUT_OF_REACH, ""};
        data.PackEventsStaticDataList.push_back(hunt);

        BikePartsEventStaticData workshop;
        workshop.EventID = std::to_string(i);
        workshop.StartTime = begin, workshop.EndTime = end;
        workshop.PointsForWinning = POINTS;
        workshop.RewardLevel1.PointsNeededToGetReward = POINTS;
        workshop.RewardLevel1.SoftReward = WORKSHOP_COINS;
        for (auto* tier : {&workshop.RewardLevel2, &workshop.RewardLevel3, &workshop.RewardLevel4,
                           &workshop.RewardLevel5})
            tier->PointsNeededToGetReward = OUT_OF_REACH;
        data.BikePartsEventsStaticDataList.push_back(workshop);

        CompetitionEventStaticData cup;
        cup.EventID = std::to_string(i);
        cup.StartTime = begin, cup.EndTime = end;
        cup.CompetitionLeaderboardNameYellow = fmt::format("Victories_{}", i);
        cup.CompetitionLeaderboardNameGreen = fmt::format("Sprints_{}", i);
        cup.CompetitionLeaderboardNamePolka = fmt::format("Climbs_{}", i);
        cup.DailyGoalRewards.fill({OUT_OF_REACH, {}, 0});
        cup.DailyGoalRewards[0] = {1, {{"C_SOFT", CUP_COINS}}, 0};
        data.CompetitionEventStaticDataList.push_back(cup);
    }
}

std::string SimulatedEvents::Ride(std::size_t kind) {
    MultiplayerState().UpdateRecord(SECTIONS[kind]);
    if (!MultiplayerState().FindRecord(SECTIONS[kind]) || MultiplayerState().IsOver(SECTIONS[kind]))
        return "";
    FinishEventRace(SECTIONS[kind], {.won = true, .bestPlace = 1});
    if (const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>())
        cup->IsStarted = true;
    return fmt::format("wins a race of {} {}", SECTIONS[kind],
                       MultiplayerState().FindRecord(SECTIONS[kind])->EventId());
}

std::string SimulatedEvents::Claim(std::size_t kind) {
    const std::string_view section = SECTIONS[kind];
    MultiplayerState().UpdateRecord(section);
    const bool isOver = MultiplayerState().IsOver(section);
    const auto record = MultiplayerState().FindRecord(section);
    if (!record)
        return "";
    const std::string claims = fmt::format("claims {} {}", section, record->EventId());
    if (const auto cup = std::dynamic_pointer_cast<CompetitionEventData>(record)) {
        const bool hasWon = cup->AreThereDailyGoalRewardsToClaim();
        if (isOver)
            cup->ClaimRewardsAndFinish({});
        else
            cup->ClaimParticipationReward({});
        return hasWon ? claims : "";
    }
    if (!isOver || !record->MayHaveWon())
        return "";
    if (const auto hunt = std::dynamic_pointer_cast<PackEventData>(record))
        hunt->ClaimPackEventsRewardsAndFinish({});
    if (const auto workshop = std::dynamic_pointer_cast<BikePartsEventData>(record))
        workshop->ClaimEventRewardsAndFinish({});
    return claims;
}

std::set<std::string> SimulatedEvents::Won() {
    std::set<std::string> payments;
    const auto hunt = MultiplayerState().CurrentPackEventData<PackEventData>();
    if (hunt && hunt->CurrentScore > 0)
        payments.insert(HUNT + hunt->EventId());
    const auto workshop = MultiplayerState().CurrentBikePartsEventData<BikePartsEventData>();
    if (workshop && workshop->CurrentScore > 0)
        payments.insert(WORKSHOP + workshop->EventId());
    const auto cup = MultiplayerState().CurrentCompetitionEventData<CompetitionEventData>();
    if (cup && cup->AreThereDailyGoalRewardsToClaim())
        payments.insert(CUP + cup->EventId() + "_1");
    return payments;
}

} // namespace Kwy

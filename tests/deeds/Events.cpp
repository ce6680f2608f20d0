#include "deeds/Deeds.h"

#include "events/BikePartsEventData.h"
#include "events/CompetitionEventData.h"
#include "events/CyclistEventData.h"
#include "events/FinishedEventRace.h"
#include "events/PackEventData.h"
#include "multiplayer/HeadToHeadRivalData.h"
#include "multiplayer/MultiEventData.h"
#include "multiplayer/OrbituneHeadToHeadManager.h"
#include "multiplayer/OrbituneLeaguesManager.h"
#include "multiplayer/Unsent.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

using State = MultiplayerStateData;

// One of the two runs in each week.
std::string_view Cup() {
    for (const std::string_view slot :
         {State::COMPETITION_EVENT, State::COMPETITION_EVENT_SECOND_SLOT}) {
        if (!MultiplayerState().FindRecord(slot))
            MultiplayerState().Refresh(slot);
        if (MultiplayerState().FindRecord(slot))
            return slot;
    }
    throw std::runtime_error("no cup runs");
}

// Wins so many points that his places in a cup don't depend on the teams that it draws.
void Ride(std::string_view section) {
    if (!MultiplayerState().FindRecord(section))
        MultiplayerState().Refresh(section);
    if (const auto cup = MultiplayerState().Record<CompetitionEventData>(section))
        cup->IsStarted = true; // opening its screen starts it
    FinishEventRace(section,
                    {.won = true, .bestPlace = 1, .sprintPoints = 300, .mountainPoints = 300});
}

// Rides some races, and waits until the event is over.
void RideToTheEnd(DeedGame& game, std::string_view section, int days) {
    GainExperience(game);
    for (int race = 0; race < 4; ++race) {
        Ride(section);
        game.Step(0.5);
    }
    Unsent::Send();
    game.Settle();
    game.Wait(days * DAY);
}

void TakeHuntsPack(DeedGame&) {
    if (const auto hunt = MultiplayerState().Record<PackEventData>(State::PACK_EVENT))
        hunt->ClaimPackEventsRewardsAndFinish({});
}
void TakeParts(DeedGame&) {
    if (const auto workshop =
            MultiplayerState().Record<BikePartsEventData>(State::BIKE_PARTS_EVENT))
        workshop->ClaimEventRewardsAndFinish({});
}
void TakeStar(DeedGame&) {
    if (const auto star = MultiplayerState().Record<CyclistEventData>(State::CYCLIST_EVENT))
        star->Claim({});
}
void TakeCupsRewards(DeedGame& game) {
    const auto cup = MultiplayerState().Record<CompetitionEventData>(Cup());
    if (!cup)
        return;
    cup->FetchCurrentLeaderboardsAndRanks({});
    game.Step(3);
    if (cup->WereAllRead())
        cup->ClaimRewardsAndFinish({});
}

void RideRacesOfTheWeek(DeedGame& game) {
    GainExperience(game);
    MultiplayerState().StartEvent(TournamentType::STANDARD);
    const auto week = MultiplayerState().GetMultiEventData(TournamentType::STANDARD);
    week->StageParticipations = week->StaticData()->MaxStageParticipations;
    MultiplayerState().SaveToProfile();
}
void TakeWeeksSteps(DeedGame&) {
    MultiplayerState().GetMultiEventData(TournamentType::STANDARD)->ClaimParticipationReward();
}

OrbituneHeadToHeadManager& Duels() {
    return OrbituneHeadToHeadManager::Current();
}
void OpenDuels(DeedGame& game) {
    GainExperience(game);
    game.Settle();
    game.WaitUntil([] { return Duels().AllInitialized; });
}
void WinADuel(DeedGame&) {
    Duels().PlayRivalFinished(HeadToHeadRivalData::FromInvented(1), true);
}
void TakeDuelsPay(DeedGame& game) {
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::LeaguesScreen);
    TakeRacesPay(game);
}

const DeedRows EVENTS{
    {"race of a hunt", GainExperience, [](DeedGame&) { Ride(State::PACK_EVENT); }},
    {"race of a workshop", GainExperience, [](DeedGame&) { Ride(State::BIKE_PARTS_EVENT); }},
    {"race with a star", GainExperience, [](DeedGame&) { Ride(State::CYCLIST_EVENT); }},
    {"race of a cup", GainExperience, [](DeedGame&) { Ride(Cup()); }},
    {"hunt's pack", [](DeedGame& game) { RideToTheEnd(game, State::PACK_EVENT, 7); }, TakeHuntsPack,
     Comes::ONCE},
    {"workshop's parts", [](DeedGame& game) { RideToTheEnd(game, State::BIKE_PARTS_EVENT, 7); },
     TakeParts, Comes::ONCE},
    {"star of an event", [](DeedGame& game) { RideToTheEnd(game, State::CYCLIST_EVENT, 14); },
     TakeStar, Comes::ONCE},
    {"cup's rewards", [](DeedGame& game) { RideToTheEnd(game, Cup(), 14); }, TakeCupsRewards,
     Comes::ONCE},
    {"steps of the week", RideRacesOfTheWeek, TakeWeeksSteps, Comes::ONCE},
    {"new league", OpenDuels,
     [](DeedGame&) { OrbituneLeaguesManager::Current().ClaimLeagueLevelUpRewards(); }, Comes::ONCE},
    {"duel", OpenDuels, WinADuel},
    {"duel's pay", After<OpenDuels, WinADuel>, TakeDuelsPay, Comes::ONCE},
};

} // namespace
} // namespace Kwy

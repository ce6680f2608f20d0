#include "deeds/Deeds.h"

#include "base/Formats.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/events/ClanEventRiders.h"
#include "data/ClanTables.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "events/FinishedEventRace.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"

namespace Kwy {
namespace {

void OpenClan(DeedGame& game, ClanView view) {
    ClanSystem::LoadView(view);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
    game.Step(2);
}
void TapButtonIn(DeedGame& game, std::string_view room, std::size_t number = 0) {
    const auto corners = game.Find(room).FindAll<Button>().at(number)->object->Corners();
    game.TapAt((corners[0] + corners[2]) / 2);
}

// A clan of computer players.
void JoinAClan(DeedGame& game) {
    GiveMoney(game);
    PlayerState().GrantXP(2000);
    bool hasJoined = false;
    ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(
        Md5("clan/Col Hunters"),
        game.TheApp().Runner().Bind([&hasJoined](bool success) { hasJoined = success; }));
    game.WaitUntil([&hasJoined] { return hasJoined; });
    OpenClan(game, ClanView::List);
    game.WaitUntil([] { return ClanSystem::IsInClan(); });
    game.Settle();
}

void AskForAPart(DeedGame& game) {
    OpenClan(game, ClanView::Market);
    TapButtonIn(game, "partsRoom", 1);
    game.Step(0.5);
    game.Tap("askButton");
}
void AskAndGoAway(DeedGame& game) {
    AskForAPart(game);
    game.Step(1);
    KWYScreenManager::Instance()->ToMainHub();
}

void ReachClansGoal(DeedGame& game) {
    JoinAClan(game);
    game.WaitUntil([] { return !ClanGoalHistory::Current().History.empty(); });
    ClanGoalHistory& goals = ClanGoalHistory::Current();
    goals.History.front().JoinedClanAfterGoalDefined = false;
    goals.AddFansToCurrentClanGoal(1'000'000);
    goals.Store(true);
}
void TakeClansPack(DeedGame& game) {
    OpenClan(game, ClanView::Progress);
    game.Tap("claimRoom");
}

// His clan mates ask for parts that he has.
void JoinWithParts(DeedGame& game) {
    game.Give({{"I_PEDAL_1_1", 5}});
    JoinAClan(game);
}
void GiveAPart(DeedGame& game) {
    OpenClan(game, ClanView::Market);
    game.WaitUntil([&game] { return game.Find("donateButton").IsActive(); });
    game.Tap("donateButton");
}

// Joins a clan, and waits for the first event that begins after that.
void JoinForAnEvent(DeedGame& game) {
    JoinAClan(game);
    game.Wait(3 * DAY);
    game.KillAndStart();
    OpenClan(game, ClanView::Event);
    game.Settle();
}
void LendRiders(DeedGame& game) {
    OpenClan(game, ClanView::Event);
    game.TapInTurn({"assignButton", "assignAllButton"});
}
void RideForTheClan(DeedGame&) {
    const ClanEventDataPlayer& player = ClanEventDataPlayer::Current();
    for (const int rider : player.AssignedCyclistsIds)
        if (!player.HasTeam())
            ClanEventSelectRidersForGameplay::Pick(rider);
    FinishEventRace(MultiplayerStateData::CLAN_EVENT, {.won = true, .bestPlace = 1});
}
void EndClansRace(DeedGame& game) {
    After<JoinForAnEvent, LendRiders>(game);
    RideForTheClan(game);
}
template <bool WITH_VIDEO>
void TakeClansPay(DeedGame& game) {
    OpenClan(game, ClanView::Event);
    TakeRacesPay(game, WITH_VIDEO);
}

void WinClansEvent(DeedGame& game) {
    JoinForAnEvent(game);
    ClanEventHistoryData& events = ClanEventHistoryData::Current();
    ClanEventData& event = *events.RunningEvent();
    event.AddPoints(TiersOf(*event.StaticData()).front().PointsNeededToGetReward);
    events.SaveAll(true);
    game.Settle();
    game.Wait((event.EndTime() - ServerTime::Now()).TotalSeconds() + 60);
}
void TakeEventsPack(DeedGame& game) {
    OpenClan(game, ClanView::Event);
    game.WaitUntil([&game] { return game.Find("claimView").IsActive(); });
    TapButtonIn(game, "claimView");
}

const DeedRows CLANS{
    {"part asked of a clan", JoinAClan, AskForAPart},
    {"parts that a clan has given", After<JoinAClan, AskAndGoAway, 49>,
     [](DeedGame& game) { OpenClan(game, ClanView::Market); }, Comes::ONCE},
    {"part given to a clan mate", JoinWithParts, GiveAPart},
    {"clan's goal", ReachClansGoal, TakeClansPack, Comes::ONCE},
    {"riders lent to a clan", JoinForAnEvent, LendRiders},
    {"race for a clan", After<JoinForAnEvent, LendRiders>, RideForTheClan},
    {"result for a clan", EndClansRace, TakeClansPay<false>, Comes::ONCE},
    {"result for a clan with its video", EndClansRace, TakeClansPay<true>, Comes::ONCE},
    {"clan event's pack", WinClansEvent, TakeEventsPack, Comes::ONCE},
};

} // namespace
} // namespace Kwy

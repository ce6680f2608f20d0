#include "deeds/Deeds.h"

#include "base/Formats.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

void OpenClan(DeedGame& game, ClanView view) {
    ClanSystem::LoadView(view);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::ClanScreen);
    game.Step(2);
}

// One of those that computer players have.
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
}

void AskForAPart(DeedGame& game) {
    OpenClan(game, ClanView::Market);
    const auto tile = game.Find("partsRoom").FindAll<Button>()[1]->object->Corners();
    game.TapAt((tile[0] + tile[2]) / 2);
    game.Step(0.5);
    game.Tap("askButton");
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

const DeedRows CLANS{
    {"part asked of a clan", JoinAClan, AskForAPart},
    {"clan's goal", ReachClansGoal, TakeClansPack},
};

} // namespace
} // namespace Kwy

#include "deeds/Deeds.h"

#include "data/GameDataManager.h"
#include "data/RewardTables.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerStateData.h"
#include "rewards/CustomMessageModal.h"
#include "rewards/PlayerDailyTasks.h"
#include "rewards/Wheel.h"
#include "runtime/Globals.h"

namespace Kwy {
namespace {

void TakeDaysPresent(DeedGame& game) {
    KWYScreenManager::Instance()->OpenInteractiveElement("ClaimDailyRewardModal");
    game.TapInTurn({"confirmButton"});
}

// Spins, and always wins the same.
void Spin(DeedGame&) {
    for (WoFConfiguration& wheel : GameDataManager::Instance().WheelOfFortuneConfigs)
        wheel.RewardsList = {WoFRewardKwy(1, Globals::SOFT_KEY, 250, 100, true)};
    Wheel::Spin({});
}
void TakePrize(DeedGame&) {
    if (const auto prize = Wheel::PendingPrize())
        Wheel::Claim(*prize, {});
}
void GiveTokens(DeedGame& game) {
    After<Spin, TakePrize>(game); // the free one
    game.Give({{Globals::SPIN_TOKEN, 2}});
}

void ReachAGoal(DeedGame&) {
    PlayerDailyTasks& goals = PlayerDailyTasks::Current();
    goals.CheckIfDailyTasksShouldReset();
    const DailyTaskData& goal = goals.CurrentDailyTasks.front();
    goals.HandleTask(goal.DailyTaskType, goal.Goal);
}
void TakeGoalsReward(DeedGame&) {
    PlayerDailyTasks& goals = PlayerDailyTasks::Current();
    if (goals.AmountOfDailyTaskRewardToClaim() > 0)
        goals.Claim(goals.CurrentDailyTasks.front(), {});
}

void ReachALevel(DeedGame&) {
    PlayerState().GrantXP(PlayerState().XPNeededForNextLevel() - PlayerState().XP());
}

void ReadMessage(DeedGame& game) {
    const auto messages = MessagesValidToShow();
    if (messages.empty())
        return; // he has read it
    ModalManager::Find<CustomMessageModal>()->Setup({messages.front()});
    game.TapInTurn({"confirm"});
}

const DeedRows REWARDS{
    {"day's present", BringNothing, TakeDaysPresent, Comes::ONCE},
    {"free spin", BringNothing, Spin, Comes::ONCE},
    {"golden spin", GiveTokens, Spin},
    {"prize of the wheel", After<BringNothing, Spin>, TakePrize, Comes::ONCE},
    {"prize of the golden wheel", After<GiveTokens, Spin>, TakePrize, Comes::ONCE},
    {"goal of the day", ReachAGoal, TakeGoalsReward, Comes::ONCE},
    {"new level", BringNothing, ReachALevel},
    {"present in a message", BringNothing, ReadMessage, Comes::ONCE},
};

} // namespace
} // namespace Kwy

#include "data/GameDataManager.h"
#include "events/CompetitionEventData.h"
#include "menu/KWYScreenManager.h"
#include "menu/TellInTurn.h"
#include "player/ItemSums.h"
#include "player/Neighbours.h"
#include "player/OwedRewards.h"
#include "rewards/RewardsService.h"
#include "rewards/SpecialEventCyclistRewardInfoModal.h"
#include "runtime/Globals.h"
#include "runtime/ServiceLocator.h"
#include "team/BikePartRewards.h"

// The rewards of a cup are shown when they have arrived: the rider first, then the parts.
namespace Kwy {

static void ShowRider(const ItemsCollection& items) {
    PrizeReward prize;
    prize.reward = items;
    const auto screens = ScreenManager::Instance();
    if (const auto popup = screens ? screens->SpecialEventCyclistRewardInfoModal() : nullptr)
        popup->Setup(CompetitionEventStaticData::GetCyclistRewardFromCollection(prize), true);
}

WHEN_PAID(CompetitionEventData::REWARD_SOURCE) {
    const auto parts = GetBikePartsFromItemCollection(reward.items);
    if (const auto& rewards = ServiceLocator::Instance().Rewards)
        rewards->SendSourceBikePartsAnalytics(parts, reward.note.TextOr("MAINCompetitionEvent"),
                                              false);
    co_await Until([] { return !RaceIsRunning(); }); // the player would not see them there
    if (payment == Player::Payment::CAME_BEFORE)
        co_return; // another phone may have drawn other parts
    Neighbours::RefreshTopBar();
    TellInTurn([items = reward.items] { ShowRider(items); }, KWYScreenManager::Turn::NEW_PARTS);
    ShowNewParts(parts);
}

} // namespace Kwy

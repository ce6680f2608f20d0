#include "ReachedStage.h"
#include "StartedGame.h"
#include "app/hub/KWYScreenManager.h"
#include "data/ItemDatabase.h"
#include "localbackend/Backend.h"
#include "player/PlayerInventory.h"

namespace Kwy {
namespace {

using LocalBackend::FaultKind;

// What the end of a race pays, taken from its card, on a network that loses the answer.
TEST(RaceRewards, AreTakenOnceWithTheirPack) {
    StartedGame game;
    ReachStage(1, 1003, 1, 3);
    CompetitionStateData& race =
        *GameDataManager::Instance().CareerStateData().GetCompetition(1, 1002);
    race.RewardsClaimed = false;
    const PlayerInventory& inventory = PlayerInventory::Instance();
    const auto pack = ItemDatabase::Instance().FindShopPack(race.StaticData->PackReward.front());
    ASSERT_TRUE(pack);
    const int packs = inventory.GetAmountOfItems(pack->Label());
    const int coins = inventory.SoftCurrencyAmount();

    game.Step(1);
    game.Tap("careerButton");
    game.Step(2);
    game.Tap("rewardsButton");
    game.Step(1);
    game.Backend()->AddFault({FaultKind::ANSWER_LOST, 1, "/inventory/modify"});
    game.Tap("claimButton");
    game.Step(30);
    EXPECT_EQ(inventory.SoftCurrencyAmount(), coins + race.StaticData->SoftCurrencyReward.front());
    EXPECT_EQ(inventory.GetAmountOfItems(pack->Label()), packs + 1);
    game.KillAndStart();
    game.Step(10);
    EXPECT_EQ(PlayerInventory::Instance().GetAmountOfItems(pack->Label()), packs + 1);
    EXPECT_TRUE(
        GameDataManager::Instance().CareerStateData().GetCompetition(1, 1002)->RewardsClaimed);
}

} // namespace
} // namespace Kwy

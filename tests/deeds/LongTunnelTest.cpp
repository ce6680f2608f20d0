#include "backend/TestClient.h"
#include "camp/CampDataHandler.h"
#include "deeds/Deeds.h"
#include "engine/phone/PhoneSheet.h"
#include "multiplayer/Unsent.h"
#include "player/OwedRewards.h"
#include "player/PlayerStateData.h"
#include "runtime/ServerTime.h"
#include "shop/ui/PurchasePageController.h"
#include "shop/ui/ShopScreen.h"
#include "team/TrainingManager.h"

#include <algorithm>

namespace Kwy {

// What he has paid and won on the way into the tunnel is sent again less and less often.
TEST(LongTunnel, IsOverForAllAtOnce) {
    DeedGame game;
    GiveMoney(game);
    game.WaitUntil([] { return IAPManager::Instance().IsInitialized(); });
    PhoneSheet::AnswerNext({0}); // pays
    ShopScreen::Open(ShopScreen::COINS);
    game.Step(1);

    // He has paid for all three, and gets no answer.
    const auto isBuilding = [] {
        return !CampBuilder::TheCamp()->GetOngoingBuildingsUpgrades().empty();
    };
    const auto isTraining = [] { return TrainingManager::Instance().IsCyclistInTraining(1); };
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 1000, "/iap/google/purchase"});
    game.Backend()->AddFault({LocalBackend::FaultKind::ANSWER_LOST, 1000, "/upgrades/start"});
    game.TheApp().FindAll<PurchaseCardView>().front()->onConfirm();
    TrainingManager::Instance().TrainCyclist(FindCyclistStaticData(1), false, {}, {});
    CampBuilder::TheCamp()->GetBuilding("training_ground")->StartUpgrade();
    game.Step(3);
    game.LoseNetwork(25 * 60);
    game.Backend()->ClearFaults();
    Unsent::AddPoints("LB_OF_LAST_YEAR", 3, 1, ServerTime::Now() + TimeSpan::FromDays(1));
    Unsent::Send();
    Player::Owe({"Cup", {{"C_SOFT", 1}}});
    game.Play(25 * 60);
    EXPECT_TRUE(IAPManager::Instance().DoesAnythingWait());
    EXPECT_FALSE(isTraining());
    EXPECT_FALSE(isBuilding());
    EXPECT_TRUE(Unsent::IsWaiting());
    EXPECT_TRUE(Player::IsOwed("Cup"));

    game.Play(15);
    EXPECT_FALSE(IAPManager::Instance().DoesAnythingWait());
    EXPECT_TRUE(isTraining());
    EXPECT_TRUE(isBuilding());
    EXPECT_FALSE(Unsent::IsWaiting());
    EXPECT_FALSE(Player::IsOwed("Cup"));
}

} // namespace Kwy

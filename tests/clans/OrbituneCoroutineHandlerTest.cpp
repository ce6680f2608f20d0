#include "clans/OrbituneCoroutineHandler.h"

#include "clans/ClanTypes.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "team/TeamGame.h"

namespace Kwy {

TEST(OrbituneCoroutineHandler, TakesThePriceOfEachClanOnce) {
    TeamGame game;
    game.Give({{Globals::SOFT_KEY, 50000}});
    const std::string player = PlayerProfile::Instance().GetProfile()->Id.value_or("");
    OrbituneCoroutineHandler& backend = OrbituneCoroutineHandler::Instance();
    Component& runner = game.TheApp().Runner();
    const auto charge = [&] {
        bool success = false;
        const TaskHandle task = runner.Start(backend.RemovePlayerClanCostCurrency(
            player, 0, runner.Bind([&success](bool isPaid) { success = isPaid; })));
        game.WaitUntil([&task] { return !task.IsRunning(); }, 300);
        return success;
    };
    const auto coins = [&] {
        int left = 0;
        const TaskHandle task = runner.Start(backend.GetPlayerCurrency(
            player, runner.Bind([&left](int amount, bool) { left = amount; })));
        game.WaitUntil([&task] { return !task.IsRunning(); });
        return left;
    };
    const int before = coins();
    EXPECT_TRUE(charge());
    EXPECT_TRUE(charge());
    EXPECT_EQ(coins(), before - 2 * ClanConstants::CLAN_CREATION_PRICE);
    // Tried again because no answer has said that it is paid.
    game.BreakNetwork(0, LocalBackend::FaultKind::ANSWER_LOST);
    EXPECT_FALSE(charge());
    game.MendNetwork();
    EXPECT_TRUE(charge());
    EXPECT_EQ(coins(), before - 3 * ClanConstants::CLAN_CREATION_PRICE);
}

} // namespace Kwy

#include "StartedGame.h"

#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "data/GameDataManager.h"

#include <gtest/gtest.h>

namespace Kwy {

static std::string AccountOf(StartedGame& game) {
    const RunScope scope(game.TheApp().OwnRun());
    const auto session = Larkvane::Orbitune::Services::Registry::SessionProvider().Session();
    return session ? session->AccountId.value_or("") : "";
}

TEST(StartedGame, BringsANewPlayerToTheHubAndFindsHimAgain) {
    StartedGame game;
    EXPECT_EQ(game.TheApp().ActiveScene(), "MainMenu");
    const std::string account = AccountOf(game);
    EXPECT_FALSE(account.empty());
    game.KillAndStart();
    EXPECT_EQ(AccountOf(game), account);
    EXPECT_FALSE(GameDataManager::Instance().CyclistsStaticDataList.empty());

    StartedGame::Options neighbour;
    neighbour.backend = game.Backend();
    StartedGame other(neighbour);
    EXPECT_NE(AccountOf(other), account);
}

} // namespace Kwy

#include "career/SeasonPlayer.h"

#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "shop/market/MarketBuilding.h"
#include "shop/market/MarketHouses.h"
#include "team/TeamData.h"

namespace Kwy {
namespace {

// Plays the first race from the hub to its reward, on a phone that dies twice.
TEST(SeasonPlayer, WinsTheFirstRaceAndIsPaidOnce) {
    std::string lines = SeasonPlayer::Heading();
    SeasonPlayer player(1, [&lines](const std::string& line) { lines += "\n" + line; });
    player.DieAt({SeasonPlayer::Moment::RESULT_OPEN, SeasonPlayer::Moment::PAYING});
    EXPECT_NO_THROW(player.RideRace(1, 1)) << lines;
    EXPECT_TRUE(player.HasWon(1, 1));
}

// A pack may bring a rider who is still offered on the market. Then he is in the team, and can't be
// bought.
TEST(TeamBuyer, BuysNoRiderTwice) {
    ShopGame game;
    game.TheApp().Runner().Start(BuildMarketHouses());
    game.Step(1);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::RiderMarket);
    game.Step(1);
    const int id = PlayerProfile::Instance().GetMarketProposedIds(MarketType::RIDER).front();
    const std::string card = ItemDatabase::Instance().GetCyclistItemByID(id)->Label();
    game.Give({{card, 1}, {Globals::SOFT_KEY, 1000000}});
    const TeamDataPtr team = PlayerState().TeamDataList.front();
    PlayerState().ReplaceCyclist(0, 0,
                                 std::make_shared<CyclistData>(FindCyclistStaticData(id), team));
    TeamBuyer buyer(game);
    EXPECT_NO_THROW(buyer.Reach(TeamBuyer::TeamValue() + 60));
}

} // namespace
} // namespace Kwy

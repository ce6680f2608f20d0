#include "career/CareerResultsPopup.h"
#include "career/ReachedStage.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerStateData.h"
#include "rewards/ReadyAds.h"

namespace Kwy {
namespace {

TEST(Videos, FillTheBottleOnlyWhenWatched) {
    StartedGame game;
    game.Step(1);
    const auto ads = GiveVideos(game);
    Player::PlayerStateData& player = PlayerState();
    for (const bool isWatched : {false, true}) {
        ads->isWatched = isWatched;
        player.SetTourTickets(2);
        KWYScreenManager::Instance()->OpenInteractiveElement("StaminaOfferModal");
        game.Step(1);
        game.Tap("watchButton");
        game.Step(6);
        EXPECT_EQ(player.TourTickets(), isWatched ? 6 : 2);
        EXPECT_EQ(KWYScreenManager::Instance()->getElement("StaminaOfferModal")->IsActive(),
                  !isWatched);
    }
}

TEST(Videos, DoubleWhatARacePays) {
    StartedGame game;
    game.Step(2); // the settings of videos arrive
    GiveVideos(game);
    const CompetitionStatePtr race = ReachStage(1, 1002, 2);
    ReachStage(1, 1002, int(race->StageObjectives.size()));
    FinishStage(1);
    game.TheApp().LoadScene("MainMenu");
    game.WaitUntil([&game] { return game.TheApp().Find<CareerResultsPopup>(); });
    game.Step(3);
    game.Tap("hideRankings");
    const auto coins = [&game] { return game.Find<Text>("rewardAmountLabel").text; };
    const int once = std::stoi(coins());
    game.Tap("rewardedAdButton");
    game.Step(6);
    EXPECT_EQ(std::stoi(coins()), 2 * once);
    EXPECT_FALSE(game.Find("rewardedAdButton").IsActive()) << "one video a race";
}

} // namespace
} // namespace Kwy

#include "BeginsAnew.h"
#include "career/CareerResultsPopup.h"
#include "career/ReachedStage.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "rewards/ReadyAds.h"
#include "shop/ui/NotEnoughStaminaModalController.h"
#include "shop/ui/ShopScreen.h"

namespace Kwy {
namespace {

TEST(Videos, RefillStaminaOnlyWhenWatched) {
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

void WaitForResult(StartedGame& game) {
    game.WaitUntil([&game] { return game.TheApp().Find<CareerResultsPopup>(); });
    game.Step(3);
    game.Tap("hideRankings");
}

int CoinsOfResult(StartedGame& game) {
    return std::stoi(game.Find<Text>("rewardAmountLabel").text);
}

int ShowResult(StartedGame& game) {
    const CompetitionStatePtr race = ReachStage(1, 1002, 2);
    ReachStage(1, 1002, int(race->StageObjectives.size()));
    FinishStage(1);
    game.TheApp().LoadScene("MainMenu");
    WaitForResult(game);
    return CoinsOfResult(game);
}

TEST(Videos, DoubleWhatARacePays) {
    StartedGame game;
    game.Step(2); // until the settings for videos have arrived
    GiveVideos(game);
    const int once = ShowResult(game);
    game.Tap("rewardedAdButton");
    game.Step(6);
    EXPECT_EQ(CoinsOfResult(game), 2 * once);
    EXPECT_FALSE(game.Find("rewardedAdButton").IsActive()) << "one video a race";
}

// The video runs until the test raises `rewarded`.
struct LongVideo : ReadyAds {
    using ReadyAds::ReadyAds;
    void ShowVideo(const std::string&) override {}
};

std::shared_ptr<Ads> GiveLongVideos(StartedGame& game) {
    const auto ads = std::make_shared<LongVideo>(*game.Phone().ads);
    game.Phone().ads = ads;
    return ads;
}

// The popup that has started the video is gone by then.
TEST(Videos, GiveWhatTheyPromiseThoughTheGameBeginsAnew) {
    StartedGame game;
    game.Step(1);
    const auto ads = GiveLongVideos(game);
    const struct {
        void (*open)();
        const char* button;
    } cases[] = {
        {[] { KWYScreenManager::Instance()->OpenInteractiveElement("StaminaOfferModal"); },
         "watchButton"},
        {NotEnoughStaminaModalController::Show, "refillCostForVideo"},
        {[] { ShopScreen::Open(ShopScreen::STAMINA); }, "freeLabel"},
    };
    for (const auto& [open, button] : cases) {
        SCOPED_TRACE(button);
        PlayerState().SetTourTickets(2);
        PlayerProfile::Instance().SavePlayerStateData();
        open();
        game.Step(1);
        game.Tap(button);
        game.Step(1);
        BeginAnew(game);
        ads->rewarded.Raise();
        game.WaitForScene("MainMenu");
        game.Step(1);
        EXPECT_GT(PlayerState().TourTickets(), 2);
    }
}

TEST(Videos, DoubleARaceThatIsShownOnceMore) {
    StartedGame game;
    game.Step(2); // until the settings for videos have arrived
    const auto ads = GiveLongVideos(game);
    const int once = ShowResult(game);
    game.Tap("rewardedAdButton");
    game.Step(1);
    BeginAnew(game);
    ads->rewarded.Raise();
    WaitForResult(game);
    EXPECT_EQ(CoinsOfResult(game), 2 * once);
    EXPECT_FALSE(game.Find("rewardedAdButton").IsActive());
}

} // namespace
} // namespace Kwy

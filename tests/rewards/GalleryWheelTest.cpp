#include "HeadlessGame.h"
#include "engine/Widgets.h"
#include "ui/ScreenManager.h"

namespace Kwy {
namespace {

void OpenWheel(HeadlessGame& game) {
    game.TheApp().LoadScene("Gallery");
    game.Step(1);
    ScreenManager::Instance()->GoTo("GalleryWheel");
    game.Step(1);
}

TEST(GalleryWheel, KeepsItsPrizeAndCountsSpins) {
    HeadlessGame game;
    for (int run = 0; run < 2; ++run)
        game.Expect("no WoFConfiguration met conditions"); // the gallery's player owns no riders
    OpenWheel(game);
    game.Tap("spinButton"); // he has no token
    game.Step(6);
    EXPECT_EQ(game.Find<Text>("won").text, "");
    game.Tap("buyButton");
    game.Tap("spinButton");
    game.KillAndLaunch();
    OpenWheel(game);
    const std::string won = game.Find<Text>("won").text;
    EXPECT_NE(won, "");
    game.Tap("spinButton"); // the prize must be claimed first
    game.Step(6);
    EXPECT_EQ(game.Find<Text>("won").text, won);

    game.Tap("claimButton");
    game.Step(1);
    EXPECT_NE(game.Find<Text>("owned").text.find(" " + won.substr(0, won.find(' '))),
              std::string::npos);
    EXPECT_FALSE(game.Find<Button>("spinButton").interactable); // it turns once a day
    game.Tap("clearButton");
    game.Tap("buyButton");
    EXPECT_TRUE(game.Find<Button>("spinButton").interactable);
}

} // namespace
} // namespace Kwy

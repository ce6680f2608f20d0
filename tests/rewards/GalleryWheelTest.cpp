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
    OpenWheel(game);
    game.Tap("spinButton");
    game.KillAndLaunch();
    OpenWheel(game);
    const std::string won = game.Find<Text>("won").text;
    EXPECT_NE(won, "");
    game.Tap("spinButton"); // not before the prize is taken
    game.Step(5);
    EXPECT_EQ(game.Find<Text>("won").text, won);

    game.Tap("claimButton");
    game.Step(1);
    EXPECT_NE(game.Find<Text>("owned").text.find(won.substr(0, won.find(' ')) + " "),
              std::string::npos);
    game.Tap("clearButton");
    game.Tap("spinButton"); // a new free one
    game.Step(5);
    game.Tap("claimButton");
    EXPECT_EQ(game.Find<Text>("won").text, "");
    EXPECT_EQ(game.Find<Text>("spinLabel").text, "SPIN FOR 1 TOKEN");
}

} // namespace
} // namespace Kwy

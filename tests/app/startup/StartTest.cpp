#include "StartedGame.h"

#include "app/startup/OrbituneControllerAttacher.h"
#include "engine/Widgets.h"
#include "integration/GDPRService.h"
#include "integration/OrbituneManager.h"
#include "localbackend/Backend.h"
#include "runtime/ServerTime.h"

namespace Kwy {

using LocalBackend::FaultKind;

// A phone that has never seen the game.
static StartedGame::Options NewPlayer() {
    StartedGame::Options options;
    options.scene = "StartScene";
    return options;
}

TEST(Start, AsksANewPlayerOneQuestionAndEndsInTheHub) {
    StartedGame game(NewPlayer());
    game.Frame();
    EXPECT_EQ(game.Find<Text>("progressText").text, "[0/10]");
    game.Tap("declineButton");
    game.WaitUntil([&] { return game.TheApp().ActiveScene() == "MainMenu"; });
    EXPECT_EQ(game.Phone().preferences->Number("KWY_GDPR_MAIN_HANDLED_KEY_V9"), 2);
    EXPECT_EQ(game.Phone().preferences->Number("KWY_GDPR_V9_ENABLED_ANALYTICS", -1), 0);
    EXPECT_TRUE(ServerTime::IsUpdated());
}

TEST(Start, GoesOnFromWhereItWasCutOff) {
    for (const int frames : {1, 6, 14, 30, 60, 120}) {
        SCOPED_TRACE(frames);
        StartedGame game(NewPlayer());
        game.Frame();
        game.Tap("acceptButton");
        for (int i = 0; i < frames; ++i)
            game.Frame();
        const auto account = game.Phone().credentials->Read("Larkvane.Authentication.Email");
        game.KillAndStart();
        game.WaitUntil([&] { return game.TheApp().ActiveScene() == "MainMenu"; });
        if (account)
            EXPECT_EQ(game.Phone().credentials->Read("Larkvane.Authentication.Email"), account);
    }
}

} // namespace Kwy

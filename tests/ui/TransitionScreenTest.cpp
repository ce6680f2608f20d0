#include "HeadlessGame.h"
#include "engine/Object.h"
#include "ui/ScreenManager.h"

namespace Kwy {
namespace {

TEST(TransitionScreens, LeadFromOneScreenToTheNext) {
    for (const std::string kind : {"TransitionScreen", "TransitionScreenLoader"})
        for (const std::string style : {"", " style=\"screen\""}) { // without and with an animation
            SCOPED_TRACE(kind + style);
            HeadlessGame game;
            game.Build("<ScreenManager currentScreen=\"first\">"
                       "<AbstractScreen id=\"first\" style=\"screen\">"
                       "<Template id=\"transitionScreen\"><" +
                       kind + " id=\"between\"" + style +
                       "/></Template></AbstractScreen>"
                       "<AbstractScreen id=\"second\" style=\"screen\"/></ScreenManager>");
            game.Step(1);
            ScreenManager::Instance()->GoTo("second");
            game.Step(3);
            EXPECT_TRUE(game.Find("second").IsActive());
            EXPECT_FALSE(game.Find("first").IsActive());
            EXPECT_FALSE(game.Find("between").IsActive());
            EXPECT_TRUE(ScreenManager::Instance()->IsCurrent("second"));
        }
}

} // namespace
} // namespace Kwy

#include "StartedGame.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"

namespace Kwy {
namespace {

void ExpectRoomForAll(Text& label, const char* where) {
    for (int language = 1; language < int(Language::COUNT); ++language) {
        LocalizationManager::Instance().ChangeLanguage(Language(language), true);
        for (const std::string& hint : GameDataManager::Instance().LoadingHintsList) {
            label.text = Localized(hint);
            EXPECT_FALSE(label.Layout().IsCut()) << label.text << " is cut " << where;
        }
    }
}

// A random hint is shown each time, so a look at the screen may miss the one that is too long.
TEST(LoadingHints, HaveRoomForEveryLanguage) {
    StartedGame game;
    game.Step(1);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::PlayerDetailsScreen);
    game.Step(1);
    ExpectRoomForAll(game.Find<Text>("randomAdviceLabel"), "on the player's page");
    Object& loader = Template::Named("OpponentsLoader").Make(game.Find("screensContainer"));
    ExpectRoomForAll(*loader.ById("label")->Get<Text>(), "before a race");
    loader.DestroyNow(); // it waits for a scene
    game.TheApp().LoadScene("Load");
    game.Frame();
    ExpectRoomForAll(game.Find<Text>("label"), "between two scenes");
}

} // namespace
} // namespace Kwy

#include "HeadlessGame.h"
#include "data/LocalizationManager.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {
namespace {

constexpr Vector2 SCREENS[] = {{2048, 1536}, {2400, 1080}, {1024, 768}};

TEST(MainMenu, HasRoomForEveryLanguage) {
    for (const char* language : {"Danish", "Dutch", "English", "French", "German", "Italian",
                                 "Norwegian", "Polish", "Portuguese", "Spanish"})
        for (const Vector2 screen : SCREENS) {
            HeadlessGame game({.picture = screen, .language = language});
            LocalizationManager::Instance().LoadLocalLanguages();
            game.TheApp().LoadScene("MainMenu");
            game.Frame();
            for (const Text* text : game.TheApp().FindAll<Text>())
                EXPECT_FALSE(text->Layout().IsCut())
                    << text->text << " is cut in " << language << " at " << screen.x;
        }
}

// Nothing lies over a button, on no screen.
TEST(MainMenu, TakesATapOnEveryButton) {
    for (const Vector2 screen : SCREENS) {
        HeadlessGame game("MainMenu", {.picture = screen});
        const std::vector<Button*> buttons = game.TheApp().FindAll<Button>();
        EXPECT_GE(buttons.size(), 18u);
        for (Button* button : buttons) {
            int taps = 0;
            button->clicked.Add(button->Bind([&taps] { ++taps; }));
            const Vector2 size = button->object->Area().Size();
            EXPECT_GE(std::min(size.x, size.y), 120) << button->Describe() << " escapes a thumb";
            const auto corners = button->object->Corners();
            game.TapAt((corners[0] + corners[2]) / 2);
            EXPECT_EQ(taps, 1) << button->Describe() << " at " << screen.x;
        }
    }
}

} // namespace
} // namespace Kwy

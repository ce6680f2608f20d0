#include "AllTexts.h"
#include "HeadlessGame.h"
#include "NothingCut.h"
#include "StartedGame.h"
#include "data/GameDataManager.h"
#include "engine/Stage.h"
#include "engine/Widgets.h"
#include "hub/MainScreen.h"
#include "localbackend/Backend.h"
#include "menu/HudCounters.h"
#include "menu/KWYScreenManager.h"
#include "menu/MainHUD.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "runtime/SoundManager.h"

#include <algorithm>

namespace Kwy {
namespace {

constexpr Vector2 PICTURES[] = {{2048, 1536}, {2400, 1080}, {1024, 768}};
constexpr const char* SCREENS[] = {KWYScreenManager::MainScreen, KWYScreenManager::SettingsScreen};

void Open(HeadlessGame& game, const char* screen) {
    KWYScreenManager::Instance()->GoTo(screen);
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(screen));
}

TEST(MainMenu, HasRoomForEveryLanguage) {
    for (const char* language : ALL_LANGUAGES)
        for (const Vector2 picture : PICTURES) {
            HeadlessGame game({.picture = picture, .language = language});
            LocalizationManager::Instance().LoadLocalLanguages();
            LoadAllTexts();
            game.TheApp().LoadScene("MainMenu");
            game.Step(1);
            for (const char* screen : SCREENS) {
                Open(game, screen);
                for (const Text* text : game.TheApp().FindAll<Text>())
                    EXPECT_FALSE(text->Layout().IsCut())
                        << text->text << " is cut in " << language << " at " << picture.x;
            }
        }
}

// On no screen may anything cover a button.
TEST(MainMenu, TakesATapOnEveryButton) {
    for (const Vector2 picture : PICTURES) {
        HeadlessGame game("MainMenu", {.picture = picture});
        game.Step(1);
        for (const char* screen : SCREENS) {
            Open(game, screen);
            const std::vector<Button*> buttons = game.TheApp().FindAll<Button>();
            EXPECT_GE(buttons.size(), 4u);
            for (Button* button : buttons) {
                const Vector2 size = button->object->Area().Size();
                EXPECT_GE(std::min(size.x, size.y), 120)
                    << button->Describe() << " escapes a thumb";
                const auto corners = button->object->Corners();
                const Object* hit = Stage(game.TheApp()).Look().At((corners[0] + corners[2]) / 2);
                while (hit && hit != button->object)
                    hit = hit->Parent();
                EXPECT_TRUE(hit) << button->Describe() << " on " << screen << " at " << picture.x;
            }
        }
    }
}

TEST(MainMenu, LeadsToTheOptionsAndBackAndAsksBeforeItEnds) {
    HeadlessGame game("MainMenu");
    game.Step(1);
    game.Tap("burgerButton");
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::SettingsScreen));
    EXPECT_FALSE(game.Find("world").IsActive()) << "the hub's world moves behind the options";
    game.Back();
    game.Step(1);
    EXPECT_TRUE(KWYScreenManager::Instance()->IsCurrent(KWYScreenManager::MainScreen));
    EXPECT_TRUE(game.Find("world").IsActive());
    game.Back();
    game.Step(0.5);
    game.Tap("buttonClose");
    game.Step(0.5);
    EXPECT_FALSE(game.TheApp().IsQuitting());
    game.Back();
    game.Step(0.5);
    game.Tap("confirmButton");
    EXPECT_TRUE(game.TheApp().IsQuitting());
}

// Otherwise the street would be visible for a moment between two screens that cover it.
TEST(MainMenu, KeepsItsGroundFromScreenToScreen) {
    StartedGame game;
    Open(game, KWYScreenManager::ShopScreen);
    KWYScreenManager::Instance()->GoTo(KWYScreenManager::SettingsScreen);
    for (int frame = 0; frame < 40; ++frame) {
        game.Frame();
        ASSERT_TRUE(game.Find("background").IsActive()) << "in frame " << frame;
    }
    Open(game, KWYScreenManager::MainScreen);
    EXPECT_FALSE(game.Find("background").IsActive());
}

// A switch has an effect at once, and is saved for the next run.
TEST(MainMenu, KeepsTheSwitchesOfTheOptions) {
    HeadlessGame game("MainMenu");
    const auto expect = [&game](bool on) {
        for (const char* button : {"ButtonSFX", "ButtonMusic"})
            EXPECT_EQ(game.Find(button).ById("imgActive")->IsActive(), on) << button;
        EXPECT_EQ(SoundManager::Instance().SoundOn(), on);
        EXPECT_EQ(SoundManager::Instance().MusicOn(), on);
    };
    for (const bool on : {true, false, true}) {
        game.Step(1);
        Open(game, KWYScreenManager::SettingsScreen);
        expect(on);
        game.Tap("ButtonSFX");
        game.Tap("ButtonMusic");
        expect(!on);
        game.KillAndLaunch();
        game.TheApp().LoadScene("MainMenu");
    }
}

// He has won 500 coins, which have not arrived yet, and spends 30 that he had before.
TEST(HudCounters, ShowWonCoinsWhileOthersAreSpent) {
    StartedGame game;
    PlayerInventory& inventory = PlayerInventory::Instance();
    const int coins = inventory.SoftCurrencyAmount();
    game.Backend()->AddFault({LocalBackend::FaultKind::DELAY, 1, "/inventory/modify", 10});
    Player::Owe({"Cup", {{"C_SOFT", 500}}});
    KWYScreenManager::Instance()->topUI->AnimateSoftCurrencyBy(500, 1, 0);
    game.Step(2);
    inventory.RemoveItems_ImmediateOnlyLocal({{"C_SOFT", 30}});
    game.Step(2);
    const Text& label = game.Find<Text>("softCurrencyLabel");
    EXPECT_EQ(label.text, CurrencyController::GetStringValueWithShortcut(coins + 500 - 30));

    // The first coins have arrived, and are not counted again while new ones are on their way.
    game.Step(20);
    game.Backend()->AddFault({LocalBackend::FaultKind::REQUEST_LOST, 100, "/inventory/modify"});
    Player::Owe({"NextCup", {{"C_SOFT", 26}}});
    inventory.RemoveItems_ImmediateOnlyLocal({{"C_SOFT", 600}});
    game.Step(2);
    EXPECT_EQ(label.text, CurrencyController::GetStringValueWithShortcut(coins - 100));
}

// A lesson counts the price down, and the payment itself arrives meanwhile.
TEST(HudCounters, TakeAPriceOnce) {
    StartedGame game;
    PlayerInventory& inventory = PlayerInventory::Instance();
    const int coins = inventory.SoftCurrencyAmount();
    game.Step(5);
    KWYScreenManager::Instance()->topUI->AnimateSoftCurrencyBy(-100, 1, 0);
    game.Step(0.5);
    inventory.RemoveItems_ImmediateOnlyLocal({{"C_SOFT", 100}});
    game.Step(0.75);
    EXPECT_EQ(game.Find<Text>("softCurrencyLabel").text, GroupedText(coins - 100));
}

TEST(HudCounters, PromiseNothingAfterTheLastLevel) {
    StartedGame game;
    const int last = GameDataManager::Instance().LevelStaticData.ExpRequiredForNextLevel.back();
    PlayerState().SetXP(last + 50000);
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("levelProgressNumbersLabel").text, std::to_string(last + 50000));
}

TEST(HudCounters, WriteLargeNumbersShort) {
    StartedGame game;
    const std::pair<int, const char*> cases[] = {
        {9999, "9999"},    {10000, "10.0 K"},   {12345, "12.3 K"},      {123456, "123 K"},
        {999999, "999 K"}, {1234567, "1.23 M"}, {2147483647, "2.14 B"}, {-25000, "-25.0 K"},
    };
    for (const auto& [value, text] : cases)
        EXPECT_EQ(CurrencyController::GetStringValueWithShortcut(value), text);
    LocalizationManager::Instance().ChangeLanguage(Language::FRENCH, true);
    EXPECT_EQ(CurrencyController::GetStringValueWithShortcut(1234567), "1,23 M");
}

} // namespace
} // namespace Kwy

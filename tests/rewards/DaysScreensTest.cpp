#include "StartedGame.h"
#include "data/LocalizationManager.h"
#include "engine/Stage.h"
#include "engine/Widgets.h"
#include "menu/KWYScreenManager.h"
#include "rewards/CustomMessageModal.h"
#include "runtime/SoundManager.h"
#include "ui/AbstractModalController.h"

namespace Kwy {
namespace {

constexpr Vector2 PICTURES[] = {{2048, 1536}, {2400, 1080}};
constexpr const char* SCREENS[] = {KWYScreenManager::DailyTasksScreen,
                                   KWYScreenManager::WheelOfFortuneScreen};
constexpr const char* POPUPS[] = {"ClaimDailyRewardModal", "RateAppModal", "SurveyPopupModal",
                                  "StaminaOfferModal"};

void ExpectWholeTexts(StartedGame& game) {
    for (const Text* text : game.TheApp().FindAll<Text>())
        EXPECT_FALSE(text->Layout().IsCut()) << text->text << " in " << text->Describe();
}

void ExpectOpenButtons(StartedGame& game, const Object& below) {
    for (Button* button : below.FindAll<Button>(false)) {
        const auto corners = button->object->Corners();
        const Object* hit = Stage(game.TheApp()).Look().At((corners[0] + corners[2]) / 2);
        while (hit && hit != button->object)
            hit = hit->Parent();
        EXPECT_TRUE(hit || !button->interactable) << button->Describe() << " is covered";
    }
}

TEST(DaysScreens, HaveRoomForEveryLanguageAndForAThumb) {
    for (const Vector2 picture : PICTURES) {
        StartedGame::Options options;
        options.picture = picture;
        StartedGame game(options);
        for (int language = 1; language < int(Language::COUNT); ++language) {
            LocalizationManager::Instance().ChangeLanguage(Language(language), true);
            SCOPED_TRACE(LocalizationManager::Instance().CurrentLanguageAsString() + " at " +
                         std::to_string(picture.x));
            game.TheApp().LoadScene("MainMenu");
            game.Step(0.5);
            KWYScreenManager& menu = *KWYScreenManager::Instance();
            for (const char* screen : SCREENS) {
                menu.GoTo(screen);
                game.Step(1);
                ExpectWholeTexts(game);
                ExpectOpenButtons(game, *menu.currentScreen->object);
            }
            game.Tap("probabilitiesButton"); // the wheel's chances
            game.Step(0.5);
            ExpectWholeTexts(game);
            for (const char* name : POPUPS) {
                const auto popup = ModalManager::Find<AbstractModalController>(name);
                menu.OpenInteractiveElement(popup);
                game.Step(0.5);
                ExpectWholeTexts(game);
                ExpectOpenButtons(game, *popup->object);
                popup->Close();
                game.Step(0.5);
            }
            ModalManager::Find<CustomMessageModal>()->Setup(MessagesValidToShow());
            game.Step(0.5);
            ExpectWholeTexts(game);
        }
    }
}

TEST(DaysScreens, TickAsFastAsTheWheelTurnsAndOnlyThere) {
    StartedGame game;
    KWYScreenManager& menu = *KWYScreenManager::Instance();
    menu.GoTo(KWYScreenManager::WheelOfFortuneScreen);
    game.Step(1);
    game.Tap("SpinButton");
    const auto& loops = SoundManager::Instance().PlayingMusics();
    game.WaitUntil([&loops] { return loops.contains("WOF_SOUND_LOOP"); });
    const auto ticking = loops.at("WOF_SOUND_LOOP");
    game.Step(2); // the wheel is at its fastest
    const float before = ticking->pitch;
    game.Step(1);
    EXPECT_LT(ticking->pitch, before);
    menu.GoTo(KWYScreenManager::MainScreen);
    game.Step(1);
    EXPECT_FALSE(loops.contains("WOF_SOUND_LOOP"));
}

} // namespace
} // namespace Kwy

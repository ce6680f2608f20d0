#include "TapTwice.h"
#include "engine/Input.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/GenericPopups.h"
#include "ui/Monkey.h"
#include "ui/ScreenManager.h"

namespace Kwy {
namespace {

std::string Current(HeadlessGame& game) {
    std::string shown;
    for (const Ref<AbstractScreen>& screen : ScreenManager::Instance()->screenList)
        if (screen->object->IsActive())
            shown += (shown.empty() ? "" : " and ") + screen->object->name;
    return shown;
}

TEST(Screens, MonkeyFindsNothingWrong) {
    for (const Vector2 picture : {Vector2{2048, 1536}, Vector2{2400, 1080}}) {
        const std::uint64_t seed = 7;
        try {
            HeadlessGame game("Gallery", {.picture = picture});
            game.Step(1);
            Monkey(game, seed).Play(1500);
        } catch (const Error& error) {
            ADD_FAILURE() << "seed " << seed << " at " << picture.x << ", " << error.Message();
        }
    }
}

// The last choice wins, however quickly the choices follow each other.
TEST(Screens, LastOfSeveralQuickChangesStays) {
    HeadlessGame game("Gallery");
    game.Step(1);
    const Ref<ScreenManager> manager = ScreenManager::Instance();
    std::vector<std::string> entered;
    manager->SubscribeToScreenEnter(manager->Bind(
        [&](Ref<AbstractScreen> screen) { entered.push_back(screen->object->name); }));
    const std::vector<std::vector<std::string>> choices = {
        {"GalleryPopups", "GalleryFades"},
        {"GalleryIndex", "GalleryFadesBeyond", "GalleryFades"},
        {"GalleryPopups", "GalleryIndex", "GalleryPopups", "GalleryIndex"},
        {"GalleryIndex"}, // the current one leaves and comes again
        {"NoSuchScreen"},
    };
    for (const double pause : {0.0, 0.1, 0.25})
        for (const auto& quick : choices) {
            entered.clear();
            for (const std::string& name : quick) {
                manager->GoTo(name);
                game.Step(pause);
            }
            game.Step(2);
            const std::string last = quick.back() == "NoSuchScreen" ? "GalleryIndex" : quick.back();
            EXPECT_EQ(Current(game), last) << pause;
            EXPECT_EQ(manager->currentScreen->object->name, last);
            EXPECT_EQ(entered.size(), quick.back() == "NoSuchScreen" ? 0 : quick.size());
        }
}

TEST(Screens, BackClosesThePopupFirstAndThenLeads) {
    HeadlessGame game("Gallery");
    game.Step(1);
    game.Tap("GalleryPopups");
    game.Step(1);
    game.Tap("person");
    game.Step(1);
    EXPECT_TRUE(game.Find("GenericConfirmModal").IsActive());
    game.Back();
    game.Step(1);
    EXPECT_FALSE(game.Find("GenericConfirmModal").IsActive());
    EXPECT_EQ(Current(game), "GalleryPopups");
    game.Back();
    game.Step(1);
    EXPECT_EQ(Current(game), "GalleryIndex");
    game.Back(); // leads nowhere from here
    game.Step(1);
    EXPECT_EQ(Current(game), "GalleryIndex");
}

struct Answers : Component {
    std::vector<std::string> all;
};

TEST(Popups, AnswerOnceAndMayAskAgain) {
    HeadlessGame game("Gallery");
    game.Step(1);
    Answers& answers = game.TheApp().Runner().object->Add<Answers>();
    const Ref<GenericConfirmationPopup> popup = ScreenManager::Instance()->ConfirmModal();
    const auto ask = [&](const char* question, auto then) {
        popup->Setup(question, "", "YES", "NO", answers.Bind([&answers, question, then](bool yes) {
            answers.all.push_back(std::string(question) + (yes ? " yes" : " no"));
            then();
        }));
        game.Step(0.5);
    };
    const auto nothing = [] {};
    const auto tapTwice = [&](const char* button) {
        TapTwice(game, game.MiddleOf(button));
        game.Step(1);
    };

    ask("sell?", nothing);
    tapTwice("confirmButton");
    ask("buy?", nothing);
    tapTwice("buttonClose");
    ask("sure?", nothing);
    game.Back(); // is no answer
    game.Step(1);
    EXPECT_EQ(answers.all, (std::vector<std::string>{"sell? yes", "buy? no"}));

    // If an answer asks the next question, that one stays open and waits for its own answer.
    ask("first?", [&] { popup->Setup("second?", "", "YES", "NO", {}); });
    game.Tap("confirmButton");
    game.Step(1);
    EXPECT_TRUE(popup->IsStillOpen() && popup->object->IsActive());
    EXPECT_EQ(game.Find<Text>("Title").text, "second?");
}

TEST(Popups, TakeNoTapThatMeantWhatLiesBelow) {
    HeadlessGame game("Gallery");
    game.Step(1);
    Answers& answers = game.TheApp().Runner().object->Add<Answers>();
    ScreenManager::Instance()->ConfirmModal()->Setup(
        "sell?", "", "YES", "NO",
        answers.Bind([&answers](bool yes) { answers.all.push_back(yes ? "yes" : "no"); }));
    game.Step(0.2);
    game.TheApp().Input().PointerPressed(game.MiddleOf("confirmButton"));
    game.Step(0.05);
    game.TheApp().Input().PointerReleased(game.MiddleOf("confirmButton"));
    game.Step(1);
    EXPECT_TRUE(answers.all.empty());
    game.Tap("confirmButton");
    game.Step(1);
    EXPECT_EQ(answers.all, std::vector<std::string>{"yes"});
}

TEST(Popups, BackClosesOnlyTheNewest) {
    HeadlessGame game("Gallery");
    game.Step(1);
    const Ref<InteractiveElement> below = ScreenManager::Instance()->getElement("CreditsModal");
    below->Open();
    game.Step(1);
    ScreenManager::Instance()->ConfirmModal()->Setup("sure?", "", "YES", "NO", {});
    game.Step(1);
    game.Back();
    game.Step(1);
    EXPECT_FALSE(game.Find("GenericConfirmModal").IsActive());
    EXPECT_TRUE(below->object->IsActive());
    game.Back();
    game.Step(1);
    EXPECT_FALSE(below->object->IsActive());
}

TEST(Popups, ComeBackWhenOpenedOnTheirWayOut) {
    HeadlessGame game("Gallery");
    game.Step(1);
    for (const char* name : {"CreditsModal", "GalleryFadingPopup", "GalleryLowPopup"}) {
        const Ref<InteractiveElement> popup = ScreenManager::Instance()->getElement(name);
        popup->Open();
        game.Step(1);
        popup->Close();
        game.Step(0.1);
        popup->Open();
        game.Step(1);
        EXPECT_TRUE(popup->object->IsActive()) << name;
        EXPECT_EQ(popup->object->opacity, 1) << name;
        popup->Close();
        game.Step(1);
        EXPECT_FALSE(popup->object->IsActive()) << name;
    }
}

TEST(Popups, EachMessageHasItsFullTime) {
    HeadlessGame game("Gallery");
    game.Step(1);
    const auto popup = ModalManager::Find<DisappearingMessageModal>();
    popup->Setup("one");
    game.Step(2.6); // it fades already
    popup->Setup("two");
    game.Step(2.4);
    EXPECT_TRUE(popup->object->IsActive());
    EXPECT_EQ(game.Find("Container").opacity, 1);
    game.Step(1);
    EXPECT_FALSE(popup->object->IsActive());
}

} // namespace
} // namespace Kwy

#include "HeadlessGame.h"
#include "base/Numbers.h"
#include "engine/Widgets.h"

namespace Kwy {
namespace {

// Does what a person would do to see whether everything works.
TEST(Showcase, AnswersToAPerson) {
    HeadlessGame game("Showcase");

    game.Tap("teamName");
    game.Type("Kestrel");
    EXPECT_TRUE(game.Find<InputField>("teamName").HasFocus());
    game.Back(); // ends the typing and nothing else
    EXPECT_FALSE(game.Find<InputField>("teamName").HasFocus());
    EXPECT_FALSE(BackPressed());
    EXPECT_EQ(game.Find<InputField>("teamName").text, "Kestrel");
    game.Back();
    EXPECT_TRUE(BackPressed());

    game.Tap("toggle");
    EXPECT_FALSE(game.Find<Toggle>("toggle").on);
    game.Drag("slider", {100, 0});
    EXPECT_NEAR(game.Find<Slider>("slider").value, 0.7f, 0.01f);

    game.Tap("earn"); // the number starts to run after a moment and comes to rest at the sum
    EXPECT_EQ(game.Find<Text>("coins").text, "9200");
    game.Step(1.4);
    const int running = ParseInt(game.Find<Text>("coins").text);
    EXPECT_GT(running, 9200);
    EXPECT_LT(running, 10700);
    game.Step(1);
    EXPECT_EQ(game.Find<Text>("coins").text, "10700");

    // The page follows the finger until the list comes into view, and then the list does.
    ScrollView& page = game.Find<ScrollView>("showcase");
    ScrollView& list = game.Find<ScrollView>("list");
    while (game.MiddleOf("list").y < 700) {
        const float before = game.MiddleOf("list").y;
        game.Drag("showcase", {0, 500});
        ASSERT_GT(game.MiddleOf("list").y, before);
    }
    page.velocity = {};
    game.Step(0.5);
    const float pageAt = page.NormalisedPosition().y;
    game.Drag("list", {0, 200});
    EXPECT_LT(list.NormalisedPosition().y, 0.8f);
    EXPECT_EQ(page.NormalisedPosition().y, pageAt);

    const Vector2 home = game.MiddleOf("dragged");
    game.Press("dragged");
    game.Move({300, -200});
    EXPECT_NEAR(game.MiddleOf("dragged").x, home.x + 300, 1);
    game.Release();
    game.Step(0.5);
    EXPECT_NEAR(game.MiddleOf("dragged").x, home.x, 1);
}

} // namespace
} // namespace Kwy

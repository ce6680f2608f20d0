#include "HeadlessGame.h"
#include "engine/Widgets.h"

namespace Kwy {
namespace {

TEST(Drag, GoesToTheNearestElementOfItsDirection) {
    HeadlessGame game;
    game.Build(
        R"(<ScrollView id="pages" horizontal="true" vertical="false" content="row" size="800 600">
        <Panel id="row" at="left" size="2400 600">
          <ScrollView id="list" content="column" at="left" size="800 600">
            <Column id="column" at="top" size="800 3000"><Button size="800 3000"/></Column>
          </ScrollView>
        </Panel></ScrollView>)");
    const ScrollView &pages = game.Find<ScrollView>("pages"), &list = game.Find<ScrollView>("list");
    game.Drag("pages", {-300, 60});
    EXPECT_GT(pages.NormalisedPosition().x, 0.1f);
    EXPECT_EQ(list.NormalisedPosition().y, 1);
    const float turned = pages.NormalisedPosition().x;
    game.Drag("pages", {-60, 300});
    EXPECT_LT(list.NormalisedPosition().y, 0.95f);
    EXPECT_GE(pages.NormalisedPosition().x, turned);
    const Vector2 before{pages.NormalisedPosition().x, list.NormalisedPosition().y};
    game.Wheel("list", {1, 0.5f}); // two fingers on a trackpad, never quite straight
    EXPECT_EQ(pages.NormalisedPosition().x, before.x);
    EXPECT_GT(list.NormalisedPosition().y, before.y);
    game.Wheel("list", {0.1f, 0});
    EXPECT_GT(pages.NormalisedPosition().x, before.x);
    // Without the pages, the list takes all drags, so a slanting one still scrolls it.
    game.Find<ScrollView>("pages").SetEnabled(false);
    const float scrolled = list.NormalisedPosition().y;
    game.Drag("pages", {-300, 250});
    EXPECT_LT(list.NormalisedPosition().y, scrolled);
}

class DragEnds : public Component, public TouchTarget {
public:
    bool TakesDrags(Vector2) const override { return true; }
    void OnEndDrag(const Touch& touch) override { last = touch.movement; }
    Vector2 last;
};

TEST(Drag, EndsWithItsLastMovementUnlessTheFingerRested) {
    HeadlessGame game;
    DragEnds& target = game.Build(R"(<Image id="card" size="400 400"/>)").Add<DragEnds>();
    game.Drag("card", {-160, 0}, 0.25);
    EXPECT_EQ(target.last, (Vector2{-10, 0}));
    game.Press("card");
    game.Move({60, 0});
    game.Step(0.2);
    game.Release();
    EXPECT_EQ(target.last, Vector2{});
}

// A finger on the screen of a laptop while the mouse still drags.
TEST(Drag, EndsWhenAnotherPressBegins) {
    HeadlessGame game;
    DragEnds& target = game.Build(R"(<Image id="card" size="400 400"/>)").Add<DragEnds>();
    game.Press("card");
    game.Move({60, 0});
    game.Press("card");
    EXPECT_EQ(target.last, (Vector2{60, 0}));
}

} // namespace
} // namespace Kwy

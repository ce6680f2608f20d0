#include "HeadlessGame.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "ui/widgets/CanvasParticleCollider.h"

namespace Kwy {
namespace {

// The components by which scenes fit every screen.
TEST(Fits, FollowTheShapeOfTheScreen) {
    struct Case {
        Vector2 picture;
        float safeArea, limited, menuFrom, menuTo;
    };
    const Case cases[] = {
        {{2340, 1080}, 1.95f, 2.24f, 0.1f, 1.1f},
        {{1600, 900}, 1.7778f, 1.9878f, 0.1f, 1.1f},
        {{2048, 1536}, 1.3333f, 1.5433f, 0.14f, 1},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.picture.x);
        HeadlessGame game({.picture = c.picture});
        game.Build(R"(
            <Panel>
              <Panel id="area" component="AspectFit SafeAreaAspectLimiter" size="10 100"/>
              <Panel component="AspectLimitAdjuster" keeper="kept"/>
              <Panel id="kept" component="AspectFit" size="10 100"/>
              <Panel component="SideMenuPositionFix" doOnUpdate="true"
                     sideMenuDraggablePositionFixAnchors="menu"/>
              <Panel id="menu" position="30 40"/>
            </Panel>)");
        game.Step(0.1);
        EXPECT_NEAR(game.Find("area").Area().width, 100 * c.safeArea, 0.01f);
        EXPECT_NEAR(game.Find("kept").Area().width, 100 * c.limited, 0.01f);
        const Place& menu = game.Find("menu").GetPlace();
        EXPECT_FLOAT_EQ(menu.anchorMin.x, c.menuFrom);
        EXPECT_FLOAT_EQ(menu.anchorMax.x, c.menuTo);
        EXPECT_EQ(menu.position, Vector2());
    }
}

// Right and left in turn, so that nothing drifts.
TEST(Fits, NudgeAnAnchorEachTimeTheyAreShown) {
    HeadlessGame game;
    game.Build(R"(
        <Panel>
          <Panel id="shown" component="AnchorAdjuster" rectTransform="first"/>
          <Panel component="AnchorAdjusterForcefull" rectTransform="second"/>
          <Panel id="first" at="center"/>
          <Panel id="second" at="center"/>
        </Panel>)");
    const auto nudge = [&game](const char* id) {
        return game.Find(id).GetPlace().anchorMax.x - 0.5f;
    };
    game.Step(1);
    EXPECT_NEAR(nudge("first"), 0.0001f, 1e-6f);
    EXPECT_EQ(nudge("second"), 0);
    game.Find("shown").SetActive(false);
    game.Find("shown").SetActive(true);
    game.Step(1.1);
    EXPECT_NEAR(nudge("first"), 0, 1e-6f);
    EXPECT_NEAR(nudge("second"), 0.0001f, 1e-6f);
}

TEST(Fits, TellParticlesWhereSomethingStands) {
    HeadlessGame game;
    game.Build(R"(<Panel id="wall" component="CanvasParticleCollider" ColliderRect="wall"
                         at="bottom left" position="20 30" size="200 100"/>)");
    game.Frame();
    const Rect& box = game.Find<CanvasParticleCollider>("wall").ColliderBoxRect;
    EXPECT_EQ(box.Size(), (Vector2{200, 100}));
    EXPECT_EQ(box.x, 20);
    EXPECT_EQ(box.y, 130);
}

} // namespace
} // namespace Kwy

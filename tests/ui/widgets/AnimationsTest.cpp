#include "ui/widgets/Animations.h"
#include "HeadlessGame.h"
#include "engine/Widgets.h"

namespace Kwy {
namespace {

TEST(Animations, SwellAndComeBack) {
    HeadlessGame game;
    Object& star = game.Build("<Panel component='GenericAnimationScaleChange' scaleTarget='this' "
                              "playOnEnable='true' scaleB='1.2'/>");
    game.Step(0.25);
    EXPECT_NEAR(star.Scale().x, 1.1f, 0.01f);
    game.Step(0.25);
    EXPECT_NEAR(star.Scale().x, 1.2f, 0.01f);
    star.Get<GenericAnimationScaleChange>()->Paused = true;
    game.Step(1);
    EXPECT_NEAR(star.Scale().x, 1.2f, 0.01f);
    star.Get<GenericAnimationScaleChange>()->Paused = false;
    game.Step(1);
    EXPECT_EQ(star.Scale().x, 1);
}

TEST(Animations, BlinkTogetherByTheClock) {
    HeadlessGame game;
    game.SetDate("2026-06-15 12:00:00Z");
    Object& lamp =
        game.Build("<Image component='GenericAnimationColorChange' ImageReference='this' "
                   "SynchronizeWithServerTime='true' AnimationTime='0.25' "
                   "ColorA='white' ColorB='white 0%'/>");
    game.Step(0.125); // halfway to the second colour
    EXPECT_NEAR(lamp.Get<Image>()->color.a, 0.5f, 0.02f);
    game.Step(0.125);
    EXPECT_NEAR(lamp.Get<Image>()->color.a, 0, 0.02f);
    game.Step(0.125);
    EXPECT_NEAR(lamp.Get<Image>()->color.a, 0.5f, 0.02f);
    lamp.Get<GenericAnimationColorChange>()->AnimationTime = 0; // a mistake in a scene file
    game.Step(0.1);
    EXPECT_TRUE(lamp.Get<Image>()->color.IsFinite());
}

TEST(Animations, WobbleWithinTheirStrengthAndStandStill) {
    HeadlessGame game;
    Object& gift = game.Build("<Panel component='GenericAnimationShake' RectReference='this' "
                              "Speed='60' ShakeStrength='10' AnimationTotalTime='2'/>");
    float most = 0;
    for (int frame = 0; frame < 120; ++frame) {
        game.Frame();
        const float angle = gift.Angle360();
        most = std::max(most, std::min(angle, 360 - angle));
    }
    EXPECT_GT(most, 9);
    EXPECT_LT(most, 14);
    game.Step(0.5);
    EXPECT_EQ(gift.Angle(), 0);
}

TEST(Animations, DotsFollowTheTextOfOthers) {
    HeadlessGame game;
    Object& object =
        game.Build("<Text component='Text3PointsAnimation' markup='true' text='Loading...'/>");
    Text& label = *object.Get<Text>();
    game.Step(0.45);
    EXPECT_EQ(label.text, "Loading.<color=#00000000>..</color>");
    const float width = label.Width();
    game.Step(0.8);
    EXPECT_EQ(label.text, "Loading...");
    EXPECT_EQ(label.Width(), width);
    label.text = "Saving";
    game.Step(0.4);
    EXPECT_TRUE(label.text.starts_with("Saving<") || label.text.starts_with("Saving."))
        << label.text;
}

} // namespace
} // namespace Kwy

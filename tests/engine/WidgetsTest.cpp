#include "engine/Widgets.h"
#include "TapTwice.h"
#include "engine/Motion.h"

namespace Kwy {
namespace {

TEST(Button, TakesTapsOnlyWhereNothingCoversIt) {
    HeadlessGame game;
    game.Build(R"(<Panel>
        <Button id="ride" at="center" size="300 136"/>
        <Image id="cover" at="center" position="0 0" size="400 200" active="false"/>
    </Panel>)");
    int rides = 0;
    Button& ride = game.Find<Button>("ride");
    ride.clicked = game.TheApp().Runner().Bind([&rides] { ++rides; });
    game.Tap("ride");
    EXPECT_EQ(rides, 1);
    game.Press("ride");
    game.Move({0, 300}); // let go elsewhere
    game.Release();
    ride.interactable = false;
    game.Tap("ride");
    ride.interactable = true;
    game.Find("cover").SetActive(true);
    game.Tap("ride");
    EXPECT_EQ(rides, 1);
    game.Find("cover").takesTouches = false;
    game.Tap("ride");
    EXPECT_EQ(rides, 2);
    game.Press("ride"); // a button that is hidden under a finger loses the tap
    ride.object->SetActive(false);
    game.Frame();
    ride.object->SetActive(true);
    game.Release();
    EXPECT_EQ(rides, 2);
}

TEST(Button, MayDestroyThePopupThatItSitsOn) {
    HeadlessGame game;
    game.Build(R"(<Panel id="popup"><Button id="close" size="200 136"/></Panel>)");
    Ref<Object> popup = &game.Find("popup");
    game.Find<Button>("close").clicked =
        game.Find<Button>("close").Bind([popup] { popup->DestroyNow(); });
    game.Tap("close");
    EXPECT_FALSE(popup);
}

// RIDE opens a view whose START lies under the finger.
TEST(Button, IgnoresTheEchoOfTheTapThatHasOpenedIt) {
    HeadlessGame game;
    game.Build(R"(<Panel>
        <Button id="ride" at="center" size="300 136"/>
        <Button id="start" at="center" size="300 136" active="false"/>
        <Button id="more" at="center" position="0 -200" size="300 136"/>
    </Panel>)");
    Component& player = game.TheApp().Runner();
    int starts = 0, more = 0;
    game.Find<Button>("start").clicked = player.Bind([&] { ++starts; });
    game.Find<Button>("more").clicked = player.Bind([&] { ++more; });
    game.Find<Button>("ride").clicked = player.Bind([&] {
        game.Find("ride").SetActive(false);
        game.Find("start").SetActive(true);
    });
    TapTwice(game, game.MiddleOf("ride"));
    EXPECT_EQ(starts, 0);
    game.Tap("start");
    EXPECT_EQ(starts, 1);
    TapTwice(game, game.MiddleOf("more")); // a button that stays gets both taps
    EXPECT_EQ(more, 2);
    TapInOneFrame(game, {"more", "more", "start"}); // of these only the first counts
    EXPECT_EQ(more, 3);
    EXPECT_EQ(starts, 1);
}

TEST(Button, GetsTapsRightBesideItThatNothingElseTakes) {
    HeadlessGame game;
    game.Build(R"(<Panel at="stretch"><Button id="outside" at="stretch"/>
        <Button id="pause" at="top left" size="100 100"/>
        <InputField at="top left" position="0 -160" size="300 100"/>
        <ScrollView id="list" at="center" size="1000 800">
        <Panel id="content" at="stretch top" size="0 3000">
          <Button id="plus" at="top" position="0 -10" size="100 100"/>
          <Toggle id="sound" at="top" position="140 -10" size="100 100"/>
          <Button id="row" at="top" position="0 -130" size="600 120"/>
          <Image at="top" position="250 -10" size="100 100"/>
          <Button id="below" at="top" position="0 -810" size="600 100"/>
        </Panel></ScrollView></Panel>)");
    std::string heard;
    const auto hear = [&](const char* name) {
        return game.Find("list").Get<ScrollView>()->Bind([&heard, name] { heard = name; });
    };
    game.Find<Button>("plus").clicked = hear("plus");
    game.Find<Button>("row").clicked = hear("row");
    game.Find<Button>("below").clicked = hear("below");
    game.Find<Button>("pause").clicked = hear("pause");
    game.Find<Button>("outside").clicked = hear("outside");
    game.Find<Toggle>("sound").changed.Add(
        game.Find<Toggle>("sound").Bind([&heard](bool) { heard = "sound"; }));
    const Vector2 plus = game.MiddleOf("plus");
    const struct {
        Vector2 from; // the middle of the plus
        const char* hears;
    } CASES[] = {
        {{-84, 0}, "plus"},   {{-86, 0}, ""},      {{68, 0}, "plus"},
        {{72, 0}, "sound"},   {{199, 0}, "sound"}, {{201, 0}, ""}, // below another picture
        {{0, -58}, "plus"},   {{0, -62}, "row"},   {{0, 59}, "plus"},
        {{0, 61}, "outside"}, // above the list's edge
        {{0, -735}, ""},      // the next row is still out of view
    };
    for (const auto& [from, hears] : CASES) {
        heard = "";
        game.TapAt(plus + from);
        EXPECT_EQ(heard, hears) << from.x << ", " << from.y;
    }
    game.TapAt(game.MiddleOf("pause") + Vector2{84, 0});
    EXPECT_EQ(std::exchange(heard, ""), "pause");
    game.TapAt(game.MiddleOf("pause") - Vector2{0, 84}); // meant for the field below
    EXPECT_EQ(std::exchange(heard, ""), "outside");
    game.PressAt(plus + Vector2{-70, 0}); // the list can be dragged from there, too
    game.Move({0, 300});
    game.Release();
    EXPECT_EQ(heard, "");
    EXPECT_GT(game.MiddleOf("plus").y, plus.y + 100);
}

// The topmost row of pixels is as high up as the picture itself, and on narrow screens there is a
// bar above it.
TEST(Button, GetsNoTapsThroughAPopup) {
    HeadlessGame game;
    game.Build(R"(<Panel at="stretch">
        <Button id="shop" at="top" size="300 136"/>
        <Image at="stretch"/>
    </Panel>)");
    int taps = 0;
    game.Find<Button>("shop").clicked = game.TheApp().Runner().Bind([&taps] { ++taps; });
    const Vector2 shop = game.MiddleOf("shop");
    for (const float above : {0.0f, 68.0f, 90.0f})
        game.TapAt(shop + Vector2{0, above});
    EXPECT_EQ(taps, 0);
}

TEST(Slider, FollowsTheFinger) {
    HeadlessGame game;
    game.Build(
        R"(<Slider id="volume" size="1000 120"><Image id="handle" size="120 120"/></Slider>)");
    Slider& volume = game.Find<Slider>("volume");
    game.Drag("volume", {250, 0});
    EXPECT_NEAR(volume.value, 0.75f, 0.01f);
    EXPECT_NEAR(game.MiddleOf("handle").x, 1024 + 250, 1);
    game.Drag("volume", {-2000, 0});
    EXPECT_EQ(volume.value, 0);
}

TEST(ScrollView, GlidesAndComesBackInsideItsEnds) {
    HeadlessGame game;
    game.Build(R"(<ScrollView id="list" at="center" size="600 600">
        <Column id="content" at="stretch top" size="0 3000" spacing="0" setsWidth="true">
          <Button id="first" size="0 1500"/><Button id="last" size="0 1500"/>
        </Column></ScrollView>)");
    ScrollView& list = game.Find<ScrollView>("list");
    int taps = 0;
    game.Find<Button>("first").clicked = list.Bind([&taps] { ++taps; });
    game.Frame();
    EXPECT_FLOAT_EQ(list.NormalisedPosition().y, 1);
    game.Drag("list", {0, 300}, 0.1);
    const float released = list.NormalisedPosition().y;
    EXPECT_LT(released, 1);
    game.Step(0.3);
    EXPECT_LT(list.NormalisedPosition().y, released - 0.01f); // it glides on
    EXPECT_EQ(taps, 0);                                       // a drag is no tap
    game.Press("list");                                       // a touch stops it
    const float stopped = list.NormalisedPosition().y;
    game.Step(0.2);
    EXPECT_EQ(list.NormalisedPosition().y, stopped);
    game.Move({0, 60});
    game.Step(0.3); // it does not glide on if the finger rests before it lets go
    const float rested = list.NormalisedPosition().y;
    game.Release();
    game.Step(0.3);
    EXPECT_NEAR(list.NormalisedPosition().y, rested, 0.001f);
    game.Drag("list", {0, -2500}, 0.5);
    game.Step(1);
    EXPECT_NEAR(list.NormalisedPosition().y, 1, 0.001f); // pulled past the upper end, and back
    game.Wheel("list", {0, -3});
    EXPECT_LT(list.NormalisedPosition().y, 1);
}

TEST(InputField, TakesWhatIsTypedUpToItsLimit) {
    HeadlessGame game;
    game.Build(R"(<Panel><InputField id="name" at="center" size="600 120" limit="8"/>
        <Button id="other" at="bottom" size="100 120"/></Panel>)");
    InputField& name = game.Find<InputField>("name");
    std::vector<std::string> ended;
    name.ended.Add(name.Bind([&ended](std::string text) { ended.push_back(text); }));
    game.Type("unheard");
    game.Tap("name");
    game.Type("Zoë");
    game.Key(Input::LEFT);
    game.Type("x");
    game.Key(Input::ERASE);
    game.Key(Input::END);
    game.Type(" Kestrel");
    EXPECT_EQ(name.text, "Zoë Kest"); // eight characters, not bytes
    game.Tap("other");
    EXPECT_EQ(ended, (std::vector<std::string>{"Zoë Kest"}));
    EXPECT_FALSE(name.HasFocus());
}

TEST(Layout, PlacesChildrenInTheOrderOfSiblings) {
    struct Case {
        const char* xml;
        std::vector<Vector2> middles; // of a, b and c, from the lower left of a group of 600 x 400
    };
    const std::string children = R"(<Panel id="a" size="100 50"/><Panel id="b" size="200 50"/>
        <Panel id="c" size="100 100"/>)";
    const Case cases[] = {
        {R"(<Row spacing="20")", {{130, 200}, {300, 200}, {470, 200}}},
        {R"(<Row spacing="20" alignChildren="left" verticalChildren="top")",
         {{50, 375}, {220, 375}, {390, 350}}},
        {R"(<Row padding="50" setsWidth="true")", {{116.67f, 200}, {300, 200}, {483.33f, 200}}},
        {R"(<Column spacing="10" alignChildren="right" verticalChildren="top")",
         {{550, 375}, {500, 315}, {550, 230}}},
        {R"(<Grid cellSize="100 100" gaps="10 20" columns="2")",
         {{50, 350}, {160, 350}, {50, 230}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.xml);
        HeadlessGame game;
        const std::string tag = std::string(c.xml).substr(1, std::string(c.xml).find(' ') - 1);
        game.Build(std::string(c.xml) + R"( at="bottom left" size="600 400">)" + children + "</" +
                   tag + ">");
        const char* const ids[] = {"a", "b", "c"};
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(game.MiddleOf(ids[i]).x, c.middles[std::size_t(i)].x, 0.1f) << ids[i];
            EXPECT_NEAR(game.MiddleOf(ids[i]).y, c.middles[std::size_t(i)].y, 0.1f) << ids[i];
        }
    }
}

TEST(Tween, RunsFromHereToThereAndCalls) {
    HeadlessGame game;
    Object& panel = game.Build("<Panel size=\"10 10\"/>");
    int ends = 0;
    const Callback<> end = game.TheApp().Runner().Bind([&ends] { ++ends; });
    Tween::Position(panel, {100, 0}, 1).With(Ease::LINEAR).Delay(0.5f).OnEnd(end);
    game.Step(1);
    EXPECT_NEAR(panel.Position().x, 50, 2);
    panel.SetActive(false); // it goes on all the same
    game.Step(0.6);
    EXPECT_EQ(panel.Position().x, 100);
    EXPECT_EQ(ends, 1);
    Tween::Opacity(panel, 0, 1).OnEnd(end);
    Tween::Scale(panel, 2, 1).OnEnd(end);
    Tween::StopAll(panel);
    EXPECT_EQ(ends, 1);
    Tween::Opacity(panel, 0, 1).OnEnd(end);
    Tween::CompleteAll(panel);
    EXPECT_EQ(panel.opacity, 0);
    EXPECT_EQ(ends, 2);
    Tween::Opacity(panel, 1, 1).OnEnd(end);
    panel.DestroyNow();
    game.Step(2);
    EXPECT_EQ(ends, 2);
}

TEST(Sequence, PlaysItsPartsInTheirTurn) {
    HeadlessGame game;
    Object& panel = game.Build("<Panel size=\"10 10\"/>");
    int ends = 0;
    Sequence()
        .Then(Tween::Position(panel, {100, 0}, 0.5f))
        .Pause(0.25f)
        .Then(Tween::Opacity(panel, 0, 0.5f))
        .At(0.25f, Tween::Scale(panel, 2, 0.25f))
        .OnEnd(game.TheApp().Runner().Bind([&ends] { ++ends; }));
    game.Step(0.6);
    EXPECT_EQ(panel.Position().x, 100);
    EXPECT_EQ(panel.Scale().x, 2);
    EXPECT_EQ(panel.opacity, 1);
    game.Step(0.5);
    EXPECT_LT(panel.opacity, 0.5f);
    EXPECT_EQ(ends, 0);
    game.Step(0.3);
    EXPECT_EQ(panel.opacity, 0);
    EXPECT_EQ(ends, 1);
}

TEST(Curve, HoldsPastItsEnds) {
    const Curve curve({{0, 1}, {0.5f, 3}, {1, 0}});
    const std::pair<float, float> cases[] = {{-1, 1}, {0.25f, 2}, {0.5f, 3}, {0.75f, 1.5f}, {2, 0}};
    for (const auto& [at, value] : cases)
        EXPECT_FLOAT_EQ(curve.At(at), value);
    EXPECT_FLOAT_EQ(Curve::EaseInOut().At(0.25f), 0.15625f);
    EXPECT_FLOAT_EQ(Curve::EaseInOut().At(-1), 0);
}

TEST(Animator, LeavesATransitionByItself) {
    HeadlessGame game;
    game.Build(R"(<Panel id="screen" component="Animator" animation="screen" size="10 10"/>)");
    Animator& animator = game.Find<Animator>("screen");
    EXPECT_EQ(animator.CurrentClip(), "out");
    animator.Play("transitionIn");
    game.Step(0.15);
    EXPECT_EQ(animator.CurrentClip(), "transitionIn");
    EXPECT_GT(animator.object->Position().x, 0);
    SetTimeScale(0); // a paused race still opens its popups
    game.Step(0.2);
    EXPECT_EQ(animator.CurrentClip(), "shown");
    EXPECT_EQ(animator.object->Position().x, 0);
    EXPECT_EQ(animator.object->opacity, 1);
}

// Otherwise the waiting popup would flash when an answer comes at once.
TEST(Animator, FadesOutFromTheOpacityItHas) {
    HeadlessGame game;
    game.Build(R"(<Panel id="popup" component="Animator" animation="popup" size="10 10"/>)");
    Animator& animator = game.Find<Animator>("popup");
    float& opacity = animator.object->opacity;
    animator.Play("transitionIn");
    game.Step(0.05);
    const float reached = opacity;
    EXPECT_LT(reached, 0.5f);
    animator.Play("transitionOut");
    EXPECT_EQ(opacity, reached);
    game.Step(0.1);
    const float left = opacity;
    EXPECT_LT(left, reached);
    animator.Play("transitionIn");
    EXPECT_EQ(opacity, left);
    game.Step(0.3);
    EXPECT_EQ(opacity, 1);
}

TEST(ScrollView, ForgetsADragWhileItIsSwitchedOff) {
    HeadlessGame game;
    game.Build(R"(<ScrollView id="list" size="600 600">
        <Panel id="content" at="stretch top" size="0 3000"/></ScrollView>)");
    ScrollView& list = game.Find<ScrollView>("list");
    game.Frame();
    game.Press("list");
    game.Move({0, -140}); // beyond the end
    list.object->SetActive(false);
    game.Release();
    list.object->SetActive(true);
    game.Frame();
    EXPECT_FLOAT_EQ(list.NormalisedPosition().y, 1);
    game.Wheel("list", {0, 20});
    game.Frame();
    EXPECT_FLOAT_EQ(list.NormalisedPosition().y, 1);

    game.Press("list"); // out and back again, list and finger agree
    game.Move({0, -300});
    game.Frame();
    game.Move({0, 300});
    game.Frame();
    EXPECT_NEAR(list.NormalisedPosition().y, 1, 0.001f);
    game.Release();
}

TEST(Layout, AsksNestedGroupsOnce) {
    // Each row fits its text, and the column its rows.
    std::string rows;
    for (int i = 0; i < 50; ++i)
        rows += R"(<Row fitsContent="true" size="0 60" spacing="10"><Image size="50 50"/>
            <Text font="label" fontSize="40" text="Rider"/></Row>)";
    HeadlessGame game;
    game.Build(R"(<ScrollView id="list" size="900 600"><Column id="content" at="stretch top"
        fitsContent="true" spacing="5">)" +
               rows + "</Column></ScrollView>");
    const Object& content = game.Find("content");
    EXPECT_FLOAT_EQ(content.Area().height, 50 * 60 + 49 * 5);
    const Object& row = *content.Children()[7];
    const float width = 60 + TextWidth("Rider", {Font::LABEL, 40});
    EXPECT_NEAR(row.Area().width, width, 0.01f);
    row.Children()[1]->Get<Text>()->text = "Rider Rider"; // right at once after any change
    EXPECT_NEAR(row.Area().width, 60 + TextWidth("Rider Rider", {Font::LABEL, 40}), 0.01f);
    const SettledPlaces settled(content);
    for (std::size_t i = 1; i < 50; ++i)
        EXPECT_FLOAT_EQ(content.Children()[i - 1]->ScreenPosition().y -
                            content.Children()[i]->ScreenPosition().y,
                        65);
}

TEST(Layout, SharesItsRoomAnewAfterEachChange) {
    HeadlessGame game;
    Object& row = game.Build(R"(<Row size="600 60" setsWidth="true"><Panel size="100 50"/>
        <Panel id="last" size="200 50"/></Row>)");
    Object& last = game.Find("last");
    const auto widths = [&] {
        game.Frame();
        return std::pair(row.Children()[0]->Area().width, last.Area().width);
    };
    EXPECT_EQ(widths(), std::pair(250.0f, 350.0f));
    last.SetActive(false);
    EXPECT_EQ(widths().first, 600);
    last.SetActive(true);
    row.SetSize({400, 60});
    EXPECT_EQ(widths(), std::pair(150.0f, 250.0f));
    last.SetSize({100, last.Size().y});
    EXPECT_EQ(widths(), std::pair(200.0f, 200.0f));
}

TEST(Layout, LetsTextsGiveWayInANarrowRow) {
    HeadlessGame game;
    game.Build(R"(<Row size="200 60" spacing="0"><Image size="50 50"/>
        <Text id="name" font="label" fontSize="44" text="Somebody von Langenname"/></Row>)");
    game.Frame();
    EXPECT_FLOAT_EQ(game.Find("name").Area().width, 150);
    EXPECT_TRUE(game.Find<Text>("name").Layout().IsCut());
}

TEST(Tween, LeavesTheRightValueBehind) {
    HeadlessGame game;
    Object& panel = game.Build(R"(<Panel><Image id="image" size="10 10"/></Panel>)");
    for (int i = 0; i < 20; ++i) {
        Tween::Punch(panel, 0.3f, 0.3f);
        game.Frame();
    }
    game.Step(0.5);
    EXPECT_FLOAT_EQ(panel.Scale().x, 1);

    // Of two tweens of one value the later one wins, and each begins at the current value.
    Tween::Opacity(panel, 0, 1);
    game.Step(0.2);
    Tween::Opacity(panel, 1, 0.1f);
    game.Step(1);
    EXPECT_EQ(panel.opacity, 1);
    // The earlier one ends as soon as the later one has set the value.
    Tween::Opacity(panel, 1, 1);
    game.Frame();
    Tween::Opacity(panel, 1, 1).From(0.25f).Delay(0.5f);
    game.Step(0.25);
    EXPECT_EQ(panel.opacity, 0.25f);
    Image& image = game.Find<Image>("image");
    Sequence()
        .Then(Tween::Field(image, image.fill, 0.5f, 0.25f).With(Ease::LINEAR))
        .Then(Tween::Field(image, image.fill, 0.0f, 0.25f).With(Ease::LINEAR));
    game.Step(0.375);
    EXPECT_NEAR(image.fill, 0.25f, 0.05f);
}

} // namespace
} // namespace Kwy

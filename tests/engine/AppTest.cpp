#include "HeadlessGame.h"
#include "engine/Widgets.h"
#include "engine/World.h"

namespace Kwy {
namespace {

TEST(App, ChangesScenesWhenTheFrameEnds) {
    HeadlessGame game("MainMenu");
    App& app = game.TheApp();
    const Ref<Object> old = &app.FindScene("MainMenu")->Root();
    const Ref<Object> guest = &old->AddChild("Guest");
    guest->MakePersistent();

    app.LoadScene("Showcase");
    app.LoadScene("Peloton"); // of two the later one wins
    EXPECT_TRUE(app.IsChangingScene());
    EXPECT_EQ(app.ActiveScene(), "MainMenu");
    game.Frame();
    EXPECT_EQ(app.ActiveScene(), "Peloton");
    EXPECT_FALSE(app.FindScene("Showcase"));
    EXPECT_FALSE(old);
    ASSERT_TRUE(guest);
    EXPECT_TRUE(guest->IsActive());

    app.AddScene("MainMenu");
    game.Frame();
    ASSERT_TRUE(app.FindScene("MainMenu"));
    const Ref<Object> added = &app.FindScene("MainMenu")->Root();
    app.RemoveScene("MainMenu"); // its name is free at once, its objects end with the frame
    EXPECT_FALSE(app.FindScene("MainMenu"));
    EXPECT_TRUE(added);
    game.Frame();
    EXPECT_FALSE(added);

    game.Expect("there is no scenes/Nowhere.xml");
    app.LoadScene("Nowhere");
    game.Frame();
    EXPECT_TRUE(app.FindScene("Peloton")); // better the old one than none
}

// Like a popup with a scene of its own, which it removes when it closes.
class Leaver : public Component {
protected:
    void OnDisable() override { App::Current().RemoveScene("Showcase"); }
};

TEST(App, EndsASceneOnceThoughItRemovesItself) {
    HeadlessGame game("MainMenu");
    App& app = game.TheApp();
    app.AddScene("Showcase");
    game.Frame();
    app.FindScene("Showcase")->Root().Add<Leaver>();
    const Ref<Object> menu = &app.FindScene("MainMenu")->Root();
    app.LoadScene("Peloton");
    game.Step(1);
    EXPECT_FALSE(menu);
    EXPECT_EQ(app.Scenes().size(), 2u); // Peloton and the persistent one
}

class Sleeper : public Component {
public:
    std::vector<bool> pauses;

protected:
    void OnPause(bool paused) override { pauses.push_back(paused); }
};

TEST(App, KnowsThatItWasAsleep) {
    HeadlessGame game;
    const Sleeper& sleeper = game.Build("<Panel/>").Add<Sleeper>();
    for (const bool paused : {true, true, false, false}) // hidden and out of focus are one pause
        game.TheApp().Pause(paused);
    EXPECT_EQ(sleeper.pauses, (std::vector<bool>{true, false}));
    SetTimeScale(2);
    game.Frame(10);
    EXPECT_EQ(RealFrameSeconds(), 10);
    EXPECT_EQ(FrameSeconds(), 0.8f); // riders have not ridden for ten seconds
}

TEST(Canvas, LiesOverThoseOfLowerOrder) {
    HeadlessGame game;
    game.Build(R"(<Panel>
        <Panel id="popup" component="Canvas" order="5"><Button id="close" size="300 300"/></Panel>
        <Panel><Button id="ride" size="300 300"/></Panel>
    </Panel>)");
    std::string tapped;
    for (const char* id : {"close", "ride"})
        game.Find<Button>(id).clicked =
            game.Find<Button>(id).Bind([&tapped, id] { tapped += id + std::string(" "); });
    game.Tap("ride");
    game.Find<Canvas>("popup").visible = false; // its hooks and tasks go on
    game.Tap("ride");
    EXPECT_TRUE(game.Find<Button>("close").IsActive());
    EXPECT_EQ(tapped, "close ride ");
}

TEST(WorldWidget, IsSeenBetweenItsLastTwoSteps) {
    HeadlessGame game;
    game.Build(R"(<World><Camera/><Sprite id="rider" spriteSize="1 1"/></World>)");
    Sprite& rider = game.Find<Sprite>("rider");
    rider.KeepPlace();
    rider.object->SetPosition({100, 0});
    for (const auto& [share, inView] : {std::pair(0.0f, true), {0.05f, true}, {0.5f, false}}) {
        WorldWidget::SetStepShare(share);
        EXPECT_EQ(rider.IsInView(), inView) << share;
    }
    EXPECT_EQ(rider.object->Position().x, 100); // code reads the latest position
}

} // namespace
} // namespace Kwy

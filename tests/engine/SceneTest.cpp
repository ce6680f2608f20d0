#include "HeadlessGame.h"
#include "engine/Motion.h"
#include "engine/SceneFile.h"
#include "engine/Template.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"

namespace Kwy {
namespace {

enum class Side { LEFT, RIGHT };

std::vector<std::string> story; // what the components below went through

// A component as features write them: references, settings, lists, actions and a template.
class Diary : public Component {
public:
    Ref<Object> page;
    std::vector<Ref<Object>> notes;
    std::vector<int> numbers;
    Side side = Side::LEFT;
    Template row;
    bool switchesOff = false;
    float seconds = 0; // that have passed in its updates

    void Turn() { Note("Turn"); }
    void Open(std::string word) { Note("Open " + word); }

protected:
    void Wire(Wiring& w) override {
        w.Optional("page", page);
        w.Optional("notes", notes);
        w.Optional("numbers", numbers);
        w.Optional("side", side);
        w.Optional("row", row);
        w.Optional("switchesOff", switchesOff);
        w.Action("Turn", &Diary::Turn);
        w.Action("Open", &Diary::Open);
    }
    void OnCreate() override {
        Note("OnCreate");
        if (switchesOff)
            object->SetActive(false);
    }
    void OnEnable() override { Note("OnEnable"); }
    void OnStart() override { Note("OnStart"); }
    void OnUpdate() override {
        seconds += RealFrameSeconds();
        if (updates++ == 0)
            Note("OnUpdate");
    }
    void OnDisable() override { Note("OnDisable"); }
    void OnDestroy() override { Note("OnDestroy"); }

private:
    void Note(const std::string& what) { story.push_back(object->name + "." + what); }
    int updates = 0;
};

} // namespace

template <>
struct EnumNames<Side> {
    static constexpr std::pair<std::string_view, Side> ALL[] = {{"left", Side::LEFT},
                                                                {"right", Side::RIGHT}};
};

namespace {

REGISTER_COMPONENT(Diary);

using Story = std::vector<std::string>;

TEST(Scene, RunsHooksInTheOrderOfALife) {
    story.clear();
    HeadlessGame game;
    Object& a =
        game.Build(R"(<Diary id="a"><Diary id="b"/><Diary id="c" active="false"/></Diary>)");
    EXPECT_EQ(std::exchange(story, {}),
              (Story{"a.OnCreate", "b.OnCreate", "a.OnEnable", "b.OnEnable"}));
    game.Frame();
    EXPECT_EQ(std::exchange(story, {}),
              (Story{"a.OnStart", "b.OnStart", "a.OnUpdate", "b.OnUpdate"}));
    game.Find("c").SetActive(true);
    EXPECT_EQ(std::exchange(story, {}), (Story{"c.OnCreate", "c.OnEnable"}));
    game.Find<Diary>("b").SetEnabled(false);
    a.SetActive(false);
    EXPECT_EQ(std::exchange(story, {}), (Story{"b.OnDisable", "a.OnDisable", "c.OnDisable"}));
    const Ref<Object> b = &game.Find("b");
    a.DestroyNow();
    EXPECT_FALSE(b);
    EXPECT_EQ(story, (Story{"a.OnDestroy", "b.OnDestroy", "c.OnDestroy"}));
}

// Otherwise its first picture would show what its first update replaces.
TEST(Scene, UpdatesWhatATaskSwitchesOnInTheSameFrame) {
    story.clear();
    HeadlessGame game;
    game.Build(R"(<Diary id="a" active="false"/>)");
    Component& runner = game.TheApp().Runner();
    runner.After(0.01, runner.Bind([&game] { game.Find("a").SetActive(true); }));
    game.Frame();
    EXPECT_EQ(story, (Story{"a.OnCreate", "a.OnEnable", "a.OnStart", "a.OnUpdate"}));
    EXPECT_EQ(game.Find<Diary>("a").seconds, 0);
    game.Frame();
    EXPECT_GT(game.Find<Diary>("a").seconds, 0);
}

TEST(Scene, SkipsComponentsThatSwitchThemselvesOff) {
    story.clear();
    HeadlessGame game;
    game.Build(R"(<Diary id="a" switchesOff="true"/>)");
    game.Frame();
    EXPECT_EQ(std::exchange(story, {}), (Story{"a.OnCreate"}));
    game.Find("a").SetActive(true);
    game.Frame();
    EXPECT_EQ(story, (Story{"a.OnEnable", "a.OnStart", "a.OnUpdate"}));
}

TEST(Scene, WiresSettingsReferencesAndTemplates) {
    story.clear();
    HeadlessGame game;
    Object& book = game.Build(R"(<Diary id="book" numbers="3, -4" side="right" notes="n1, n2">
        <Panel id="page"/><Panel id="n1"/><Panel id="n2"/>
        <Template id="row"><Diary id="line"><Panel id="inner"/></Diary></Template>
    </Diary>)");
    Diary& diary = *book.Get<Diary>();
    EXPECT_EQ(diary.page, &game.Find("page"));
    EXPECT_EQ(diary.notes.size(), 2u);
    EXPECT_EQ(diary.numbers, (std::vector{3, -4}));
    EXPECT_EQ(diary.side, Side::RIGHT);
    Object& line = diary.row.Make(book);
    EXPECT_EQ(line.Parent(), &book);
    EXPECT_TRUE(line.Child("inner"));
    EXPECT_EQ(story.back(), "line.OnEnable");
}

TEST(Scene, TellsEveryMistakeOfAFile) {
    HeadlessGame game;
    const auto file = ParseScene("test", R"(<Scene>
        <Diary numbers="3, x" side="up" colour="red"/>
        <Diary page="nowhere"/>
        <Nonsense/>
        <Panel style="no-such-style" at="middle"/>
        <Template id="row"><Diary numbers="y"/></Template>
    </Scene>)");
    const std::vector<std::string> mistakes = SceneBuilder::Check(game.TheApp(), *file);
    const char* wanted[] = {"\"x\" is no whole number",
                            "\"up\" is none of its values",
                            "colour: nothing here has such a setting",
                            "no element with the id nowhere",
                            "no component Nonsense",
                            "no style no-such-style",
                            "\"middle\" is no place",
                            "\"y\" is no whole number"};
    for (const char* text : wanted)
        EXPECT_TRUE(std::any_of(
            mistakes.begin(), mistakes.end(),
            [text](const std::string& mistake) { return mistake.find(text) != std::string::npos; }))
            << text;
    EXPECT_EQ(mistakes.size(), std::size(wanted));
}

TEST(Scene, LogsWhatLeavesAHookAndGoesOn) {
    class Clumsy : public Component {
    public:
        int frames = 0;

    protected:
        void OnUpdate() override {
            ++frames;
            throw FormatError("dropped it");
        }
    };
    HeadlessGame game;
    Clumsy& clumsy = game.Build("<Panel name=\"bike\"/>").Add<Clumsy>();
    game.Expect("Clumsy on bike - OnUpdate: dropped it");
    game.Frame();
    EXPECT_EQ(clumsy.frames, 1);
    clumsy.SetEnabled(false);
    game.Frame();
    EXPECT_EQ(clumsy.frames, 1);
}

// --- Places

TEST(Object, StandsWhereItsAnchorsSay) {
    struct Case {
        const char* attributes;
        Rect onScreen; // a picture of 2048 x 1536 pixels has one pixel a unit
    };
    const Case cases[] = {
        {"", {0, 0, 2048, 1536}},
        {R"(at="top right" position="-24 -16" size="100 50")", {1924, 1470, 100, 50}},
        {R"(at="center" size="100 50")", {974, 743, 100, 50}},
        {R"(at="stretch bottom" size="0 120")", {0, 0, 2048, 120}},
        {R"(at="stretch" margins="10 20 30 40")", {10, 20, 2008, 1476}},
        {R"(margins="8")", {8, 8, 2032, 1520}},
        {R"(at="bottom" position="0 120" size="200 100" scale="0.5")", {974, 120, 100, 50}},
        {R"(anchors="0.5 0 1 1" pivot="0 0")", {1024, 0, 1024, 1536}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.attributes);
        HeadlessGame game;
        const auto corners = game.Build("<Panel " + std::string(c.attributes) + "/>").Corners();
        EXPECT_NEAR(corners[0].x, c.onScreen.x, 0.01);
        EXPECT_NEAR(corners[0].y, c.onScreen.y, 0.01);
        EXPECT_NEAR(corners[2].x, c.onScreen.Right(), 0.01);
        EXPECT_NEAR(corners[2].y, c.onScreen.Top(), 0.01);
    }
}

TEST(Object, KeepsItsPlaceOnScreenUnderANewParent) {
    HeadlessGame game;
    Object& top = game.Build(R"(<Panel><Panel id="a" at="top left" size="100 100" position="5 -5"/>
        <Panel id="b" size="300 300" position="40 20" scale="2" angle="30"/></Panel>)");
    Object& a = game.Find("a");
    const Vector2 before = a.ScreenPosition();
    a.SetParent(game.Find("b"), Object::Keep::PLACE_ON_SCREEN);
    EXPECT_NEAR(a.ScreenPosition().x, before.x, 0.01);
    EXPECT_NEAR(a.ScreenPosition().y, before.y, 0.01);
    a.SetParent(top);
    a.SetIndex(0);
    EXPECT_EQ(top.Children().front().get(), &a);
    game.Expect("no finite number");
    a.SetPosition({1.0f / 0.0f, 0});
    EXPECT_TRUE(a.Position().IsFinite());
}

// Does something unexpected in one of its hooks, and counts how often it ends.
class Troublemaker : public Component {
public:
    std::function<void()> whenDisabled, whenDestroyed;
    int* ends = nullptr;

protected:
    void OnDisable() override {
        if (whenDisabled)
            whenDisabled();
    }
    void OnDestroy() override {
        ++*ends;
        if (whenDestroyed)
            whenDestroyed();
    }
};

TEST(Object, EndsOnceWhateverItsHooksDo) {
    HeadlessGame game;
    Object& top = game.Build("<Panel/>");
    struct Case {
        const char* what;
        std::function<void(Object& parent, Object& child, Troublemaker& component)> prepare;
    };
    const Case cases[] = {
        {"destroys itself when it is switched off",
         [](Object&, Object& child, Troublemaker& component) {
             component.whenDisabled = [&child] { child.DestroyNow(); };
         }},
        {"takes its parent along",
         [](Object& parent, Object&, Troublemaker& component) {
             component.whenDestroyed = [&parent] { parent.DestroyNow(); };
         }},
        {"adds something at its end",
         [](Object&, Object& child, Troublemaker& component) {
             component.whenDestroyed = [&child, &component] {
                 child.AddChild("late").Add<Troublemaker>().ends = component.ends;
             };
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        int ends = 0;
        Object& parent = top.AddChild("parent");
        Object& child = parent.AddChild("child");
        Troublemaker& component = child.Add<Troublemaker>();
        component.ends = &ends;
        c.prepare(parent, child, component);
        parent.AddChild("sibling").Add<Troublemaker>().ends = &ends;
        const Ref<Object> left = &parent;
        child.DestroyNow();
        if (left)
            left->DestroyNow();
        game.Step(0.1);
        EXPECT_EQ(ends, 2);
        EXPECT_TRUE(top.Children().empty());
    }
}

TEST(Object, GoesOnWhenAHookSwitchesItOnAgain) {
    int ends = 0; // outlives the game, whose end counts too
    HeadlessGame game;
    Object& panel = game.Build(R"(<Panel><Panel id="first"/><Button id="second"/></Panel>)");
    Troublemaker& first = game.Find("first").Add<Troublemaker>();
    first.ends = &ends;
    first.whenDisabled = [&panel] { panel.SetActive(true); };
    panel.SetActive(false);
    EXPECT_TRUE(panel.IsActive());
    int taps = 0;
    game.Find<Button>("second").clicked = first.Bind([&taps] { ++taps; });
    game.Step(0.1);
    game.Tap("second");
    EXPECT_EQ(taps, 1);
    first.whenDisabled = nullptr;
}

TEST(Event, TellsAllListenersWhateverOneThrows) {
    HeadlessGame game;
    Event<int> event;
    int heard = 0;
    Component& owner = game.TheApp().Runner();
    event.Add(owner.Bind([](int) { throw FormatError("broken"); }));
    event.Add(owner.Bind([&heard](int value) { heard += value; }));
    game.Expect("Event_TellsAllListenersWhateverOneThrows"); // which test has bound the function
    event.Raise(3);
    EXPECT_EQ(heard, 3);
}

} // namespace
} // namespace Kwy

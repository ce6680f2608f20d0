#include "ui/widgets/DraggedPanel.h"

#include "HeadlessGame.h"
#include "base/Texts.h"
#include "engine/Widgets.h"
#include "ui/widgets/SliderButton.h"

namespace Kwy {
namespace {

// Three pages with tabs; on the second one stands a list that scrolls upright.
constexpr const char* PANEL = R"(<Panel>
    <ScrollView id="view" component="ScrollHandler" draggerPanel="panel" content="panel"
                horizontal="true" vertical="false" at="stretch">
      <Panel id="panel" component="DraggedPanel" at="stretch left" size="0 0"
             controllersContainer="tabs" autoBuild="true">
        <Image id="starterContents"/>
        <Image id="starterContents">
          <ScrollView id="list" content="column" at="stretch">
            <Column id="column" at="top" size="800 4000"><Image size="800 4000"/></Column>
          </ScrollView>
        </Image>
        <Image id="starterContents"/>
        <Template id="buttonTemplate">
          <Button component="SliderButton" size="300 120">
            <Image id="imgActive"/><Image id="imgUnactive"/>
          </Button>
        </Template>
      </Panel>
    </ScrollView>
    <Row id="tabs" at="bottom" size="1200 120"/>
  </Panel>)";

struct PanelGame : HeadlessGame {
    explicit PanelGame(Vector2 picture = {2048, 1536}, const char* xml = PANEL)
        : HeadlessGame({.picture = picture}) {
        Build(xml);
        panel = &Find<DraggedPanel>("panel");
        panel->completeGo = panel->Bind([this] { ++moves; });
        Step(1);
        moves = 0;
    }
    // The page whose left edge is at the left edge of the screen.
    int PageInView() {
        for (std::size_t i = 0; i < panel->contents.size(); ++i)
            if (std::abs(panel->contents[i]->Corners()[0].x) < 1)
                return int(i);
        return -1;
    }
    Ref<DraggedPanel> panel;
    int moves = 0;
};

TEST(DraggedPanel, TurnsOnePageWithEachFlick) {
    for (const Vector2 picture : {Vector2{2048, 1536}, Vector2{2400, 1080}}) {
        PanelGame game(picture);
        const float width = picture.x;
        const struct {
            float way;
            int page;
        } flicks[] = {{-0.2f, 1}, {-0.2f, 2}, {-0.2f, 2}, {0.2f, 1}, {0.2f, 0}, {0.2f, 0}};
        for (const auto& flick : flicks) {
            SCOPED_TRACE(std::to_string(flick.way) + " to " + std::to_string(flick.page));
            game.Drag("view", {flick.way * width, 0});
            game.Step(0.7);
            EXPECT_EQ(game.PageInView(), flick.page);
            EXPECT_EQ(game.panel->GetCurrentID(), flick.page);
            for (int i = 0; i < 3; ++i)
                EXPECT_EQ(game.panel->sliderButtons[i]->imgActive->IsSwitchedOn(), i == flick.page);
        }
        EXPECT_EQ(game.moves, 6);
    }
}

TEST(DraggedPanel, LeavesUprightDragsToTheListOnItsPage) {
    PanelGame game;
    game.TapAt({1024, 60}); // the middle tab
    game.Step(0.7);
    EXPECT_EQ(game.PageInView(), 1);
    game.Drag("list", {60, 500});
    game.Step(0.7);
    EXPECT_EQ(game.PageInView(), 1);
    EXPECT_LT(game.Find<ScrollView>("list").NormalisedPosition().y, 0.9f);
    game.Drag("list", {500, 60});
    game.Step(0.7);
    EXPECT_EQ(game.PageInView(), 0);
}

TEST(DraggedPanel, LetsAFingerTakeOverAMove) {
    PanelGame game;
    game.panel->GoTo(2);
    game.Step(0.1);
    game.Press("view");
    game.Move({30, 0});
    EXPECT_EQ(game.moves, 1); // it has ended where the finger caught it
    const float caught = game.panel->object->Position().x;
    game.Step(0.5);
    EXPECT_EQ(game.panel->object->Position().x, caught);
    game.Release();
    game.panel->GoTo(2);
    game.panel->GoTo(1);
    game.Step(1);
    EXPECT_EQ(game.moves, 2); // only the last move counts
    EXPECT_EQ(game.PageInView(), 1);
    game.panel->GoTo(3);
    game.panel->GoTo(-1);
    EXPECT_EQ(game.panel->GetCurrentID(), 1);
    // Setting a page at once, even during a move, must not disable flicks.
    game.panel->GoTo(2);
    game.panel->JumpTo(0);
    EXPECT_EQ(game.PageInView(), 0);
    game.Drag("view", {-400, 0});
    game.Step(0.7);
    EXPECT_EQ(game.PageInView(), 1);
}

TEST(DraggedPanel, IsBuiltAnewWithPagesOfOneVisit) {
    PanelGame game;
    game.panel->DestroyContents();
    game.panel->Init();
    Ref<Object> added = &game.panel->addDynamicContent(game.panel->buttonTemplate);
    game.panel->Build();
    game.panel->GoTo(3);
    game.Step(0.7);
    EXPECT_EQ(game.Find("tabs").Children().size(), 4u);
    EXPECT_EQ(game.PageInView(), 3);
    EXPECT_EQ(added->Area().Size(), (Vector2{2048, 1536}));
    game.panel->DestroyContents();
    game.panel->Init();
    game.panel->Build();
    EXPECT_FALSE(added);
    EXPECT_EQ(game.panel->contents.size(), 3u); // the pages of the scene stay
    EXPECT_EQ(game.PageInView(), 0);
}

TEST(DraggedPanel, TurnsNoPageByItselfOnItsThirdLevel) {
    PanelGame game({2048, 1536},
                   ReplaceAll(PANEL, "DraggedPanel\"", "DraggedPanelLevel3\"").c_str());
    game.Drag("view", {-600, 0});
    game.Step(2);
    EXPECT_EQ(game.PageInView(), -1);
    EXPECT_EQ(game.moves, 0);
    game.panel->GoTo(2);
    game.Step(0.7);
    EXPECT_EQ(game.PageInView(), 2);
    EXPECT_EQ(game.panel->GetCurrentID(), 2);
}

TEST(DraggedPanel, KeepsItsPageWhenTheWindowChanges) {
    PanelGame game;
    game.panel->GoTo(2);
    game.Step(0.7);
    game.TheApp().SetPictureSize({2400, 1080});
    game.Step(0.1);
    EXPECT_EQ(game.PageInView(), 2);
    EXPECT_NEAR(game.panel->contents[2]->Corners()[2].x, 2400, 2);
}

TEST(DraggedPanel, ScrollsAPageThatIsWiderThanTheScreen) {
    for (const Vector2 picture : {Vector2{2048, 1536}, Vector2{2400, 1080}}) {
        PanelGame game(picture, R"(<Panel>
            <ScrollView id="view" component="ScrollHandler" draggerPanel="panel" content="panel"
                        horizontal="true" vertical="false" at="stretch">
              <Panel id="panel" component="DraggedPanel" at="stretch left" size="0 0"
                     controllersContainer="tabs" autoBuild="true"
                     starterContents="first, wide" contentsScroll="wide">
                <Image id="first"/>
                <Image id="wide" at="left" size="6000 1000"/>
                <Template id="buttonTemplate"><Button component="SliderButton" size="300 120"/></Template>
                <Template id="subScrollTemplate">
                  <ScrollBar id="bar" component="SubScrollBar" scrollbar="this" shown="0.3" size="600 120">
                    <Image id="handle"/>
                  </ScrollBar>
                </Template>
              </Panel>
            </ScrollView>
            <Row id="tabs" at="bottom" size="1200 120"/>
          </Panel>)");
        game.panel->GoTo(1);
        game.Step(0.7);
        EXPECT_EQ(game.PageInView(), 1);
        const float begins = game.panel->object->Position().x;
        game.Drag("view", {-400, 0});
        game.Step(2);
        EXPECT_EQ(game.panel->GetCurrentID(), 1);
        const float hidden = 6000 - game.panel->VIRTUAL_WIDTH;
        const float share = (begins - game.panel->object->Position().x) / hidden;
        EXPECT_GT(share, 0.1f);
        EXPECT_NEAR(game.Find<ScrollBar>("bar").value, share, 0.01f);
        // The bar leads to any part of the page and stays where it was put.
        const auto corners = game.Find("bar").Corners();
        game.PressAt({corners[2].x - 2, (corners[0].y + corners[2].y) / 2});
        game.Step(1);
        game.Release();
        game.Step(0.5);
        EXPECT_NEAR(game.panel->contents[1]->Corners()[2].x, picture.x, 30);
        EXPECT_GT(game.Find<ScrollBar>("bar").value, 0.98f);
    }
}

} // namespace
} // namespace Kwy

#include "ui/widgets/PageView.h"

#include "HeadlessGame.h"
#include "engine/Widgets.h"
#include "ui/widgets/SliderButton.h"

namespace Kwy {
namespace {

TEST(PageView, ShowsOnePageAndItsTab) {
    HeadlessGame game;
    game.Build(R"(<Panel id="view" component="PageView" contentList="riders, bikes, flags">
        <Row at="top" size="1200 120">
          <Button id="ridersTab" component="SliderButton" size="300 120"><Image id="imgActive"/><Image id="imgUnactive"/></Button>
          <Button id="bikesTab" component="SliderButton" size="300 120"><Image id="imgActive"/><Image id="imgUnactive"/></Button>
        </Row>
        <Panel id="riders" component="PageView.Content" label="Riders" twoStatesButton="ridersTab"/>
        <Panel id="bikes" component="PageView.Content" twoStatesButton="bikesTab"/>
        <Panel id="flags" component="PageView.Content"/>
      </Panel>)");
    PageView& view = game.Find<PageView>("view");
    int changes = 0;
    view.PageChangedCallback = view.Bind([&changes] { ++changes; });
    const auto expectOnly = [&](int page) {
        EXPECT_EQ(view.GetCurrentContentId(), page);
        const char* const ids[] = {"riders", "bikes", "flags"};
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(game.Find(ids[i]).IsSwitchedOn(), i == page) << ids[i];
        EXPECT_EQ(game.Find<SliderButton>("bikesTab").imgActive->IsSwitchedOn(), page == 1);
    };
    game.Step(1);
    expectOnly(0);
    game.Tap("bikesTab");
    expectOnly(1);
    EXPECT_LT(game.Find("bikes").opacity, 0.2f);
    game.Step(1);
    EXPECT_EQ(game.Find("bikes").opacity, 1);
    game.Tap("bikesTab");
    EXPECT_EQ(changes, 1); // the page was there already
    view.GoTo(2);
    expectOnly(2);
    EXPECT_EQ(changes, 2);
    view.startedContentID = 1;
    view.Reset();
    expectOnly(1);
    view.Reset(true);
    expectOnly(1);
    view.Reset();
    expectOnly(0);
    EXPECT_EQ(changes, 2);
    view.GoTo(2);
    view.GoTo(7); // a page that is gone leads to the first one
    expectOnly(0);
}

} // namespace
} // namespace Kwy

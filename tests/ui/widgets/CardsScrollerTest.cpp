#include "ui/widgets/CardsScroller.h"

#include "HeadlessGame.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {
namespace {

TEST(CardsScroller, LaysItsCardsOutAndTellsItsOwnerOfSteps) {
    HeadlessGame game;
    game.Build(R"(<Panel id="cards" component="CardsScroller" snap="true" rows="2" cols="4"
             cardsOnScreenHorizontal="4" cardsOnScreenVertical="2" parentPanel="area" parentArea="area">
        <Panel id="area" at="center" size="1600 800"/>
        <Template id="cardTemplate"><Image/></Template>
        <Button id="nextButton" at="right" size="136 136"/><Button id="prevButton" at="left" size="136 136"/>
      </Panel>)");
    CardsScroller& cards = game.Find<CardsScroller>("cards");
    std::vector<std::pair<int, int>> steps; // page and direction
    cards.changePageCallback =
        cards.Bind([&] { steps.emplace_back(cards.page, cards.currentSideScroll); });
    game.Step(0.1);
    ASSERT_EQ(cards.cardObjects.size(), 8u);
    for (int column = 0; column < 4; ++column) {
        EXPECT_EQ(cards.lanes[0][column]->LocalPosition(),
                  (Vector2{400 * (float(column) - 1.5f), 0}));
        EXPECT_EQ(cards.lanes[1][column]->LocalPosition().y, -400);
    }
    game.Tap("nextButton");
    game.Tap("nextButton");
    game.Tap("nextButton");
    game.Tap("prevButton");
    cards.blockDrag = true;
    game.Tap("prevButton");
    EXPECT_EQ(steps, (std::vector<std::pair<int, int>>{{1, 1}, {2, 1}, {0, 1}, {2, -1}}));
    // After its first seconds only a real change of the area moves the cards.
    game.Step(3);
    game.Find("area").SetSize({1606, 800});
    game.Step(0.1);
    EXPECT_EQ(cards.cardWidth, 400);
    game.Find("area").SetSize({1610, 800});
    game.Step(0.1);
    EXPECT_EQ(cards.cardWidth, 402.5f);
}

TEST(InfinityScroller, TurnsInARingWithoutHoles) {
    for (const Vector2 picture : {Vector2{2048, 1536}, Vector2{2400, 1080}}) {
        HeadlessGame game({.picture = picture});
        game.Build(R"(<Image id="offers" component="InfinityScroller" snap="true" rows="1"
                 cardsOnScreenHorizontal="3" cardsOnScreenVertical="1" parentPanel="area"
                 parentArea="area" at="center" size="1500 800">
            <Panel id="area" at="stretch"/>
            <Template id="cardTemplate"><Image size="480 800"/></Template>
          </Image>)");
        InfinityScroller& offers = game.Find<InfinityScroller>("offers");
        game.Step(0.1);
        const auto expectWhole = [&] { // nine cards side by side, those of the page in the middle
            std::vector<float> places;
            for (const Ref<Object>& card : offers.cardObjects)
                places.push_back(card->LocalPosition().x);
            std::sort(places.begin(), places.end());
            for (int i = 0; i < 9; ++i)
                EXPECT_NEAR(places[i], 500 * (i - 4), 0.1f);
            EXPECT_NEAR(offers.lanes[0][offers.page * 3 + 1]->LocalPosition().x, 0, 0.1f);
        };
        expectWhole();
        const struct {
            float way;
            int page;
        } swipes[] = {{-300, 2}, {-300, 0}, {300, 2}, {300, 1}, {300, 0}, {300, 2}};
        for (const auto& swipe : swipes) {
            game.Drag("offers", {swipe.way, 0}, 0.3);
            game.Drag("offers", {swipe.way, 0}, 0.05); // refused while the cards slide
            game.Step(0.6);
            EXPECT_EQ(offers.page, swipe.page);
            expectWhole();
        }
        game.Drag("offers", {-60, 0}, 0.3); // too slow to mean it
        EXPECT_FALSE(offers.snapping);
    }
}

} // namespace
} // namespace Kwy

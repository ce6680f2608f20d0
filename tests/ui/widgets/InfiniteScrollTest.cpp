#include "ui/widgets/InfiniteScroll.h"

#include "HeadlessGame.h"

#include <algorithm>

namespace Kwy {
namespace {

// A list of numbers. The odd ones have one template, the even ones another.
struct ListGame : HeadlessGame {
    ListGame(Vector2 picture, bool upright) : HeadlessGame({.picture = picture}) {
        Build(upright
                  ? R"(<InfiniteVerticalScroll id="list" content="rows" templateItems="odd, even"
                   initOnCreate="false" at="center" size="800 1000">
            <Column id="rows" at="stretch top" size="0 0" fitsContent="true" spacing="8" setsWidth="true"/>
            <Template id="odd"><Image name="Odd" size="800 112"/></Template>
            <Template id="even"><Image name="Even" size="800 112"/></Template>
          </InfiniteVerticalScroll>)"
                  : R"(<InfiniteHorizontalScroll id="list" content="rows" templateItems="odd, even"
                   initOnCreate="false" horizontal="true" vertical="false" at="center" size="1200 400">
            <Row id="rows" at="stretch left" size="0 0" fitsContent="true" spacing="8" setsHeight="true"/>
            <Template id="odd"><Image name="Odd" size="112 400"/></Template>
            <Template id="even"><Image name="Even" size="112 400"/></Template>
          </InfiniteHorizontalScroll>)");
        list = &Find<InfiniteScroll>("list");
        list->onCreateCallback = list->Bind([this](Object& row, int number) {
            row.id = std::to_string(number);
            ++fills;
        });
    }
    std::vector<int> InView() {
        const auto frame = Find("list").Corners();
        std::vector<std::pair<float, int>> seen;
        for (const auto& row : list->content->Children()) {
            const Vector2 at = (row->Corners()[0] + row->Corners()[2]) / 2;
            if (row->IsSwitchedOn() && at.x > frame[0].x && at.x < frame[2].x &&
                at.y > frame[0].y && at.y < frame[2].y)
                seen.emplace_back(list->horizontal ? at.x : -at.y, std::stoi(row->id));
        }
        std::sort(seen.begin(), seen.end());
        std::vector<int> numbers;
        for (const auto& [at, number] : seen)
            numbers.push_back(number);
        return numbers;
    }
    Ref<InfiniteScroll> list;
    int fills = 0;
};

TEST(InfiniteScroll, ShowsAllNumbersWithAHandfulOfRows) {
    for (const Vector2 picture : {Vector2{2048, 1536}, Vector2{2400, 1080}})
        for (const bool upright : {true, false}) {
            SCOPED_TRACE(std::to_string(int(picture.x)) + (upright ? " upright" : " sideways"));
            ListGame game(picture, upright);
            game.list->maxItem = 60;
            game.list->Init();
            game.Step(0.5);
            ASSERT_FALSE(game.InView().empty());
            EXPECT_EQ(game.InView().front(), 1);
            const std::size_t rowsInView = game.InView().size();
            const float unit = picture.y / 1536;
            const Vector2 forward = upright ? Vector2{0, 300 * unit} : Vector2{-300 * unit, 0};
            int last = 1;
            for (int i = 0; i < 400 && game.InView().back() < 60; ++i) {
                game.Drag("list", forward, 0.1);
                const std::vector<int> now = game.InView();
                for (std::size_t row = 1; row < now.size(); ++row)
                    ASSERT_EQ(now[row], now[row - 1] + 1); // no hole, nothing twice
                ASSERT_GE(now.front(), last);
                last = now.front();
            }
            game.Step(1);
            EXPECT_EQ(game.InView().back(), 60);
            EXPECT_GE(game.InView().size(), rowsInView - 1);
            EXPECT_LT(game.list->content->Children().size(), 40u);
            for (int i = 0; i < 400 && game.InView().front() > 1; ++i)
                game.Drag("list", -forward, 0.1);
            game.Step(1);
            EXPECT_EQ(game.InView().front(), 1);
            // Each number keeps its template, on the way back too.
            for (const auto& row : game.list->content->Children())
                if (row->IsSwitchedOn())
                    EXPECT_EQ(row->name.substr(0, 3), std::stoi(row->id) % 2 ? "Odd" : "Eve");
        }
}

TEST(InfiniteScroll, StopsAtItsLastItem) {
    ListGame game({2048, 1536}, true);
    game.list->maxItem = 3;
    game.Find("list").SetActive(false); // hidden while it is filled
    game.list->Init();
    game.Step(0.1);
    game.Find("list").SetActive(true);
    game.Step(0.5);
    EXPECT_EQ(game.InView(), (std::vector<int>{1, 2, 3}));
    game.Drag("list", {0, 400}, 0.1);
    game.Step(1);
    EXPECT_EQ(game.InView(), (std::vector<int>{1, 2, 3}));
    EXPECT_EQ(game.fills, 3);
}

} // namespace
} // namespace Kwy

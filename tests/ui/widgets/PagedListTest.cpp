#include "ui/widgets/PagedList.h"

#include "HeadlessGame.h"

#include <algorithm>

namespace Larkvane::UI {
namespace {

struct Clan : IGetNumber {
    explicit Clan(int number) : number(number) {}
    int GetNumber() const override { return number; }
    int number;
};

class ShownClan : public BScrollElementView {
public:
    void SetData(const IGetNumber& element) override { number = element.GetNumber(); }
    int number = -1;
};
REGISTER_COMPONENT(ShownClan);

// Answers when the test says so, as a backend would.
struct Service : IServiceListDataProvider {
    explicit Service(int count) : count(count) {}
    void GetElementCount(Callback<void(int)> received) override { received(count); }
    void GetSomeElements(int wanted, int first, OnReceivedListCallback received) override {
        asked.emplace_back(wanted, first);
        waiting.push_back([this, wanted, first, received] {
            ListPage page;
            if (!fails)
                page.emplace();
            for (int i = first; page && i < std::min(first + wanted, count); ++i)
                page->push_back(std::make_shared<Clan>(i));
            received(page);
        });
    }
    void GetSomeElements(int wanted, int offset, int first,
                         OnReceivedListCallback received) override {
        GetSomeElements(wanted, first + offset, received);
    }
    void Answer() {
        for (const auto& answer : std::exchange(waiting, {}))
            answer();
    }
    int count;
    bool fails = false;
    std::vector<std::pair<int, int>> asked; // how many, from which one
    std::vector<std::function<void()>> waiting;
};

struct PagedGame : Kwy::HeadlessGame {
    PagedGame(int clans, Kwy::Vector2 picture = {2048, 1536})
        : HeadlessGame({.picture = picture}), service(std::make_shared<Service>(clans)) {
        Build(R"(<UI.InfiniteVerticalScroll id="ranking" component="DynamicScrollerController"
                  content="rows" templateItems="row" at="center" size="800 1200">
            <Column id="rows" at="stretch top" size="0 0" fitsContent="true" spacing="8" setsWidth="true"/>
            <Template id="row"><Image component="ShownClan" size="800 120"/></Template>
          </UI.InfiniteVerticalScroll>)");
        list = &Find<DynamicScrollerController>("ranking");
        Frame();
    }
    void Open(bool reversed = false) {
        list->Init(service, reversed, 0, list->Bind([this](int size) { started = size; }));
        Step(0.1);
        service->Answer();
        Frame();
        EXPECT_NE(InView().size(), 1u); // a list that is filled only later blinks
        Step(1);
    }
    std::vector<int> InView() {
        const auto frame = Find("ranking").Corners();
        std::vector<int> numbers;
        for (ShownClan* row : Find("ranking").FindAll<ShownClan>(false))
            if (const float y = row->object->ScreenPosition().y; y > frame[0].y && y < frame[1].y)
                numbers.push_back(row->number);
        return numbers;
    }
    void ScrollTo(int number, float way) {
        for (int i = 0; i < 200; ++i) {
            const std::vector<int> now = InView();
            ASSERT_FALSE(now.empty());
            for (std::size_t row = 1; row < now.size(); ++row)
                ASSERT_EQ(now[row], now[row - 1] + 1);
            if (now.front() <= number && number <= now.back())
                return;
            Drag("ranking", {0, way * TheApp().PixelsPerUnit()}, 0.1);
            service->Answer();
        }
        FAIL() << "never came to " << number;
    }
    std::shared_ptr<Service> service;
    Kwy::Ref<DynamicScrollerController> list;
    int started = -1;
};

TEST(PagedList, FetchesWhatThePlayerScrollsTo) {
    for (const Kwy::Vector2 picture : {Kwy::Vector2{2048, 1536}, Kwy::Vector2{2400, 1080}}) {
        PagedGame game(120, picture);
        game.Open();
        EXPECT_EQ(game.started, 100);
        EXPECT_EQ(game.InView().front(), 0);
        EXPECT_EQ(game.service->asked.size(), 1u);
        game.ScrollTo(119, 500);
        game.Step(2);
        EXPECT_EQ(game.InView().back(), 119);
        const std::vector<std::pair<int, int>> asked{{100, 0}, {30, 100}};
        EXPECT_EQ(game.service->asked, asked);
        EXPECT_LT(game.list->object->FindAll<ShownClan>().size(), 60u);
        game.ScrollTo(0, -500); // what was dropped at the start comes back
        EXPECT_EQ(game.InView().front(), 0);
    }
}

TEST(PagedList, StartsAtItsEndWhenReversed) {
    PagedGame game(250);
    game.Open(true);
    EXPECT_EQ(game.service->asked.front(), (std::pair<int, int>{100, 150}));
    EXPECT_EQ(game.InView().back(), 249);
    game.ScrollTo(120, -500);
}

TEST(PagedList, SurvivesAServiceThatFailsOrHasNothing) {
    PagedGame game(0);
    game.Open();
    EXPECT_EQ(game.started, 0);
    EXPECT_TRUE(game.InView().empty());
    game.service->count = 40;
    game.service->fails = true;
    game.Open();
    EXPECT_EQ(game.started, 0);
    game.service->fails = false;
    game.Open();
    EXPECT_EQ(game.started, 40);
    EXPECT_EQ(game.InView().front(), 0);
    // An answer that comes after the list was left changes nothing.
    game.list->Init(game.service, false, 0, {});
    game.list->Reset();
    game.service->Answer();
    game.Step(1);
    EXPECT_TRUE(game.InView().empty());
    game.Open();
    EXPECT_EQ(game.InView().front(), 0);
}

TEST(PagedList, AsksAgainForAPageThatFailed) {
    PagedGame game(120);
    game.Open();
    game.service->fails = true;
    game.ScrollTo(80, 500);
    EXPECT_GT(game.service->asked.size(), 1u);
    game.service->fails = false;
    game.ScrollTo(119, 500);
}

} // namespace
} // namespace Larkvane::UI

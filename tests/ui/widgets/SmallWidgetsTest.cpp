#include "HeadlessGame.h"
#include "engine/Widgets.h"
#include "ui/widgets/AnimatedButtons.h"
#include "ui/widgets/Carousels.h"
#include "ui/widgets/GenericParticleFillEffect.h"
#include "ui/widgets/ImageDrag.h"
#include "ui/widgets/SwitchButton.h"

namespace Kwy {
namespace {

using Larkvane::UI::TwoButtonsRangeCarousel;

const std::string BETWEEN_TWO_BUTTONS = R"(>
    <Button id="previousElement" at="left" size="136 136"/>
    <Text id="elementText" size="300 100"/>
    <Button id="nextElement" at="right" size="136 136"/>)";

TEST(RangeCarousel, StopsAtItsEndsOrLeadsAround) {
    struct Case {
        const char* settings;
        int start;
        std::string taps;
        std::vector<int> shown;
    };
    const Case cases[] = {
        {R"(lastNumber="30")", 29, "nnp", {30, 30, 29}},
        {R"(lastNumber="5000" increment="250")", 4750, "nnp", {5000, 5000, 4750}},
        {R"(firstNumber="2" lastNumber="9" increment="4" loopEnabled="true")", 6, "nnp", {2, 6, 2}},
        {R"(firstNumber="2" lastNumber="9" loopEnabled="true")", 9, "np", {2, 9}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.settings);
        HeadlessGame game;
        game.Build("<Panel id=\"size\" component=\"TwoButtonsRangeCarousel\" size=\"800 136\" " +
                   std::string(c.settings) + BETWEEN_TWO_BUTTONS + "</Panel>");
        TwoButtonsRangeCarousel& size = game.Find<TwoButtonsRangeCarousel>("size");
        std::vector<int> told;
        size.onElementChange = size.Bind([&told](int number) { told.push_back(number); });
        size.SetCurrentElement(c.start);
        for (const char tap : c.taps) {
            game.Tap(tap == 'n' ? "nextElement" : "previousElement");
            EXPECT_EQ(game.Find<Text>("elementText").text, std::to_string(told.back()));
        }
        EXPECT_EQ(told, c.shown);
        size.SetCurrentElement(100000);
        EXPECT_LE(size.CurrentElement(), 5000);
        EXPECT_EQ(told.size(), c.shown.size());
    }
}

class PlaceCarousel : public Larkvane::UI::TwoButtonsTextCarousel<std::string> {};
REGISTER_COMPONENT(PlaceCarousel);

TEST(TextCarousel, LeadsAroundItsWords) {
    HeadlessGame game;
    game.Build("<Panel id=\"place\" component=\"PlaceCarousel\" size=\"800 136\"" +
               BETWEEN_TWO_BUTTONS + "</Panel>");
    PlaceCarousel& place = game.Find<PlaceCarousel>("place");
    game.Tap("nextElement"); // nothing to lead to yet
    place.SetElements({"North_Coast", "Lakes", "Highlands"});
    const Text& shown = game.Find<Text>("elementText");
    EXPECT_EQ(shown.text, "North Coast");
    game.Tap("previousElement");
    EXPECT_EQ(shown.text, "Highlands");
    place.SetElements({"Islands"}); // fewer than before
    EXPECT_EQ(shown.text, "Islands");
    EXPECT_EQ(place.CurrentElement(), "Islands");
}

TEST(SwitchButton, SwitchesWithEachTap) {
    HeadlessGame game;
    game.Build(
        R"(<Button id="open" component="SwitchButton" size="400 136"><Text id="label"/></Button>)");
    auto& open = game.Find<Larkvane::UI::SwitchButton>("open");
    std::vector<bool> told;
    open.onSwitch = open.Bind([&told](bool on) { told.push_back(on); });
    open.SetLabels("Open", "Closed");
    EXPECT_EQ(game.Find<Text>("label").text, "Closed");
    game.Tap("open");
    EXPECT_EQ(game.Find<Text>("label").text, "Open");
    game.Tap("open");
    EXPECT_EQ(told, (std::vector<bool>{true, false}));
}

TEST(GridFiller, FillsTheWidthWithItsColumns) {
    HeadlessGame game;
    game.Build(R"(<Panel><Panel id="flags" component="DynamicWidthOnGridLayoutElements Grid"
        columnCount="3" spacingPercentage="0.1" heightRatio="1.2" size="900 900">
        <Image id="cell"/><Image/><Image/></Panel></Panel>)");
    game.Frame();
    const Vector2 size = game.Find("cell").Area().Size();
    EXPECT_NEAR(size.x, 270, 0.01f);
    EXPECT_NEAR(size.y, 324, 0.01f);
    game.Find("flags").SetSize({1800, 900});
    EXPECT_NEAR(game.Find("cell").Area().width, 540, 0.01f);
}

TEST(ParticleFlight, CarriesARewardToItsCounterAgainAndAgain) {
    HeadlessGame game;
    game.Build(R"(<Panel><Panel id="counter" at="top right" size="100 100"/>
        <Panel id="reward" component="GenericParticleFillEffect" speed="5" at="center" size="10 10">
          <Template id="elementToDuplicate">
            <Image component="GenericParticleObject" size="88 88"><Text id="label"/></Image>
          </Template>
        </Panel></Panel>)");
    auto& effect = game.Find<GenericParticleFillEffect>("reward");
    game.Step(0.5);
    EXPECT_TRUE(game.Find("reward").Children().empty());
    std::size_t made = 0;
    for (int flight = 0; flight < 4; ++flight) {
        effect.StartAnimation(&game.Find("counter"), 250);
        game.Step(0.3);
        EXPECT_EQ(game.Find<Text>("label").text, "250");
        game.Step(4);
        for (const auto& item : game.Find("reward").Children())
            EXPECT_FALSE(item->IsSwitchedOn()) << "still on its way";
        if (flight == 0)
            made = game.Find("reward").Children().size();
    }
    EXPECT_EQ(game.Find("reward").Children().size(), made);

    effect.StartAnimation(&game.Find("counter"), 250);
    game.Step(0.3);
    game.Find("reward").SetActive(false); // he leaves the screen, and comes back
    game.Find("reward").SetActive(true);
    game.Step(0.3);
    for (const auto& item : game.Find("reward").Children())
        EXPECT_FALSE(item->IsSwitchedOn());
}

TEST(ImageDrag, CarriesACopyAndTellsWhereItWasDropped) {
    HeadlessGame game;
    game.Build(R"(<Panel component="Canvas">
        <Image id="booster" component="ImageDrag" hideOriginal="true" position="-500 0" size="200 200"/>
        <Image id="slot" position="500 0" size="300 300"/></Panel>)");
    ImageDrag& drag = ImageDrag::Provide(game.Find<Image>("booster"));
    std::vector<std::string> droppedOn;
    drag.EndDrag.Add(drag.Bind([&droppedOn](const Touch& touch) {
        droppedOn.push_back(touch.under ? touch.under->id : "nothing");
    }));
    const auto copies = [&game] { return game.TheApp().FindAll<Image>().size() - 2; };
    game.Press("booster");
    game.Move({500, 0});
    EXPECT_EQ(copies(), 1u);
    EXPECT_FALSE(game.Find<Image>("booster").visible);
    game.Move({500, 0});
    game.Release();
    EXPECT_EQ(droppedOn, (std::vector<std::string>{"slot"}));
    EXPECT_EQ(copies(), 0u);
    EXPECT_TRUE(game.Find<Image>("booster").visible);
    // If an image disappears during a drag, so does its dragged copy.
    game.Press("booster");
    game.Move({500, 0});
    game.Find("booster").SetActive(false);
    game.Release();
    game.Frame();
    game.Find("booster").SetActive(true);
    EXPECT_EQ(copies(), 0u);
    EXPECT_TRUE(game.Find<Image>("booster").visible);
    EXPECT_EQ(droppedOn.size(), 1u);
}

TEST(ShowDetailsButton, SwapsPlusAndMinusHoweverFastItIsTapped) {
    HeadlessGame game;
    game.Build(R"(<Panel id="details" component="ShowDetailsButtonController" size="136 136">
        <Image id="minusButton"/><Image id="plusButton"/></Panel>)");
    auto& details = game.Find<ShowDetailsButtonController>("details");
    const auto isShown = [&game](const char* id) {
        const Object& button = game.Find(id);
        return button.IsSwitchedOn() && button.opacity == 1 && button.Scale() == Vector2{1, 1};
    };
    details.Reset();
    EXPECT_TRUE(isShown("plusButton"));
    for (const bool plus : {false, true, false}) {
        details.Toggle();
        game.Step(0.1);
        details.Toggle();
        details.Toggle();
        game.Step(1);
        EXPECT_EQ(isShown("plusButton"), plus);
        EXPECT_EQ(isShown("minusButton"), !plus);
    }
}

} // namespace
} // namespace Kwy

#include "StartedGame.h"
#include "career/CareerStageRecommendationsCard.h"
#include "engine/Template.h"
#include "engine/Widgets.h"

namespace Kwy {
namespace {

TEST(StageRecommendationCard, NamesWhoIsMissingAndTellsOfATap) {
    StartedGame game;
    const Object& made =
        Template::Named("StageRecommendationCard").Make(game.Find("screensContainer"));
    int taps = 0;
    made.Get<CareerStageRecommendationsCard>()->Setup(
        CyclistType::CLIMBER, game.TheApp().Runner().Bind([&taps] { ++taps; }));
    game.Step(0.1);
    const Text& explanation = game.Find<Text>("explanationLabel");
    EXPECT_EQ(explanation.text.find("Climber"), 0u) << explanation.text;
    EXPECT_FALSE(explanation.Layout().IsCut());
    game.Tap("explanationLabel");
    EXPECT_EQ(taps, 1);
}

} // namespace
} // namespace Kwy

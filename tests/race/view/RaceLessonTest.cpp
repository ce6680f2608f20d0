#include "StartedGame.h"
#include "engine/Object.h"
#include "race/engine/Race.h"
#include "race/setup/SampleRace.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionButton.h"
#include "race/view/InGameActionSelectionController.h"
#include "race/view/InGameOverlayUIController.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/TutorialController.h"
#include "tutorial/TutorialUI.h"

#include <functional>

namespace Kwy {
namespace {

using enum CyclistActionType;

// A race like that of the second lesson.
struct RaceLesson : StartedGame {
    RaceLesson() {
        *TutorialController::INGAME_TUTORIAL_II = true;
        RaceSetup setup = SampleRace(100205, 1, 7);
        setup.Tutorial = 2;
        setup.Autoplay = false;
        GameplayController::Enter(setup);
        WaitUntil([] {
            return GameplayController::Instance() && GameplayController::Instance()->IsStarted();
        });
        // The lesson's script would change the layouts meanwhile.
        GameplayControllerHandlerTutorial::SetView(nullptr);
        TutorialUI::Instance()->object->SetActive(false);
        Step(1);
    }
    GameplayUI& Screen() { return *GameplayUI::Instance(); }
};

TEST(RaceLesson, ShowsWhatItSpeaksOf) {
    RaceLesson game;
    struct Case {
        const char* name;
        std::function<void(GameplayUI&)> show;
        std::vector<std::string> shown;
    };
    const std::string names = "bubbles", automatic = "autoplayButton", cards = "cards",
                      boosters = "boosters", goal = "InGameObjectivesContainer",
                      faster = "fastForwardButton", road = "strip";
    const Case cases[] = {
        {"one action",
         [](GameplayUI& ui) { ui.TutorialOnly_ShowActionSelection(GROUP_SLIPSTREAM); },
         {names, cards}},
        {"the goal",
         [](GameplayUI& ui) { ui.TutorialOnly_ShowActionSelectionWithGoal(GROUP_SLIPSTREAM); },
         {names, cards, goal}},
        {"the road",
         [](GameplayUI& ui) {
             ui.TutorialOnly_ShowActionSelectionWithMinimap(GROUP_SLIPSTREAM, {.gates = true});
         },
         {names, cards, goal, road}},
        {"the road, and time",
         [](GameplayUI& ui) { ui.TutorialOnly_ShowActionSelectionWithMinimapFF(GROUP_SLIPSTREAM); },
         {names, cards, goal, faster, road}},
        {"automatic riding",
         [](GameplayUI& ui) { ui.TutorialOnly_ShowAlsoAutoplay(); },
         {names, automatic, cards, goal, faster, road}},
        {"the names", [](GameplayUI& ui) { ui.TutorialOnly_ShowOnlyCyclistBoxes(); }, {names}},
        {"the names and cards",
         [](GameplayUI& ui) { ui.TutorialOnly_ShowAlsoActionSelection(); },
         {names, cards}},
        {"all but goal and time",
         [](GameplayUI& ui) { ui.TutorialOnly_ShowEverythingExceptGoalAndFF(); },
         {names, automatic, cards, boosters, road}},
        {"everything",
         [](GameplayUI& ui) { ui.TutorialOnly_Reset(); },
         {names, automatic, cards, boosters, goal, faster, road}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        c.show(game.Screen());
        std::vector<std::string> shown;
        for (const std::string& id : {names, automatic, cards, boosters, goal, faster, road})
            if (game.Screen().object->ById(id)->IsActive())
                shown.push_back(id);
        EXPECT_EQ(shown, c.shown);
    }
}

TEST(RaceLesson, OffersOneActionAndNoWayOut) {
    RaceLesson game;
    game.Screen().TutorialOnly_ShowActionSelection(OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);
    game.Step(2);
    for (const InGameActionButton* card : game.TheApp().FindAll<InGameActionButton>())
        EXPECT_EQ(card->IsVisible(), card->Action() == OFFENSIVE_SLOW_DOWN_GROUP_AHEAD);

    game.Screen().TutorialOnly_Reset();
    game.Back();
    game.Step(0.1);
    EXPECT_FALSE(GameplayController::Instance()->IsPaused());
    EXPECT_FALSE(game.Find("RectPauseButton").IsActive());
}

TEST(RaceLesson, PointsAtWhatItMeans) {
    RaceLesson game;
    const auto& panel = *game.Screen().ActionSelection;
    game.Screen().TutorialOnly_ShowActionSelectionWithMinimapFF(GROUP_SLIPSTREAM);
    game.Step(2);
    const LessonTarget faster = game.Screen().OverlayUI->GetFFButtonPosition();
    EXPECT_NEAR(faster.middle.x, 2048 - 24 - 68, 1);
    EXPECT_NEAR(faster.halfWidth, 68.0f / 2048, 0.001f);
    const LessonTarget card = panel.GetPositionOfAction(GROUP_SLIPSTREAM);
    EXPECT_NEAR(card.middle.x, 1024 - 600, 1);
    EXPECT_NEAR(card.halfWidth, 112.0f / 2048, 0.001f);
    EXPECT_EQ(panel.GetPositionOfAction(GROUP_MATCH_PACE).halfWidth, 0);
    const Race& race = *GameplayController::Instance()->TheRace();
    EXPECT_GT(panel.GetBubblePosition(*race.PlayerLeader).halfWidth, 0);
    const auto rival = std::find_if(race.Cyclists.begin(), race.Cyclists.end(),
                                    [](const Cyclist* rider) { return !rider->IsPlayerCyclist; });
    EXPECT_EQ(panel.GetBubblePosition(**rival).halfWidth, 0);
}

} // namespace
} // namespace Kwy

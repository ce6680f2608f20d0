#include "DrawnFrames.h"
#include "Figure.h"
#include "HubWindow.h"
#include "StartedGame.h"
#include "engine/Object.h"
#include "engine/Window.h"
#include "menu/HubFeatures.h"
#include "race/engine/Race.h"
#include "race/view/GameplayController.h"
#include "tutorial/GameplayControllerHandlerTutorial.h"
#include "tutorial/OutgameTutorialPart.h"
#include "tutorial/OutgameTutorialScenario.h"
#include "tutorial/RaceLessons.h"
#include "tutorial/TutorialController.h"

#include <fmt/format.h>

#include <algorithm>

// The longest frames during the first lessons.
namespace Kwy {

namespace {

// Half a second from the beginning of each step of a scripted race; then the player taps. The
// riding in between is as in any race.
double LongestFrameOfRace(int lesson) {
    constexpr int FRAMES = 30, SHOWN = 60, UNSEEN = 1000; // frame rates: at UNSEEN few are drawn
    Window window({"Lesson", {2048, 1536}, false});
    StartedGame::Options options;
    options.painter = window.Painter();
    StartedGame game(options);
    BeginRaceLesson(lesson);
    game.WaitUntil([lesson] {
        const GameplayController* race = GameplayController::Instance();
        return race && race->IsStarted() && race->TheRace()->Setup.Tutorial == lesson;
    });
    FrameMilliseconds(window, game.TheApp()); // loads what the scene shows
    double longest = 0;
    int measured = 0; // the last step
    while (game.TheApp().ActiveScene() == "Gameplay") {
        auto* script = GameplayControllerHandlerTutorial::Current();
        const bool isHeld = GameplayController::Instance()->GetFastForwardingSpeed() == 0;
        if (script->TutorialStep() > measured) {
            measured = script->TutorialStep();
            const double frame = LongestFrame(window, game.TheApp(), FRAMES);
            if (FigureWord() == "race lessons")
                fmt::print("  race {}, step {}: {:.1f}\n", lesson, measured, frame);
            longest = std::max(longest, frame);
        } else if (isHeld) {
            script->TutorialActionDone();
        } else {
            window.SetFrameRate(UNSEEN);
            window.Frame(game.TheApp(), 0.1);
            window.SetFrameRate(SHOWN);
        }
    }
    return longest;
}

// Each part of a lesson as it appears over the screen.
double LongestFrameOfParts(GlobalTutorialStep step, PerRun<bool>& flag) {
    constexpr int FRAMES_TO_REST = 60;
    HubWindow hub;
    hub.LongestFrameAfter([] {});
    const Ref<TutorialController> road = TutorialController::InMenu();
    road->EnabledTutorial = *flag = true;
    road->UpdateTutorial(int(step));
    const Ref lesson = hub.Game().Find<AbstractOutgameTutorialScenario>(false);
    double longest = 0;
    while (true) {
        for (int frame = 0; frame < FRAMES_TO_REST; ++frame)
            hub.Frame();
        if (!lesson || !lesson->TutorialActive()) // it has gone with the menu, or is over
            return longest;
        const int shown = lesson->CurrentStep();
        if (OutgameTutorialPart* part = lesson->CurrentPart();
            part && part->object->ById("coach")) {
            part->object->SetActive(false);
            hub.Frame();
            const double frame = hub.LongestFrameAfter([part] { part->object->SetActive(true); });
            if (FigureWord() == "menu lessons" && frame > longest)
                fmt::print("  step {}, part {}: {:.1f}\n", int(step), shown, frame);
            longest = std::max(longest, frame);
        }
        if (lesson->CurrentStep() == shown)
            lesson->Next();
    }
}

} // namespace

LONG_FIGURE("race lessons, longest frame", "ms") {
    double longest = 0;
    for (const int lesson : {1, 2, 3})
        longest = std::max(longest, LongestFrameOfRace(lesson));
    return longest;
}

LONG_FIGURE("menu lessons, longest frame", "ms") {
    using Road = TutorialController;
    using enum GlobalTutorialStep;
    return std::max({LongestFrameOfParts(OUTGAME_I, Road::OUTGAME_TUTORIAL_I),
                     LongestFrameOfParts(OUTGAME_II, Road::OUTGAME_TUTORIAL_II),
                     LongestFrameOfParts(OUTGAME_III, Road::OUTGAME_TUTORIAL_III)});
}

} // namespace Kwy

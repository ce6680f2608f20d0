#include "EventRace.h"
#include "NothingCut.h"
#include "engine/Object.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionButton.h"
#include "race/view/ResultScreen.h"

#include <fmt/format.h>

namespace Kwy {
namespace {

TEST(RaceTexts, HaveRoomInEveryLanguage) {
    for (const char* language : ALL_LANGUAGES) {
        StartedGame::Options options;
        options.language = language;
        StartedGame game(options);
        GameplayController::Enter(SampleRace(100104, 1, 1));
        game.WaitUntil([] {
            return GameplayController::Instance() && GameplayController::Instance()->TheRace();
        });
        game.Step(0.1);
        ExpectNothingCut(game, fmt::format("before the race in {}", language));

        game.Tap("StartButton");
        game.Step(1);
        for (InGameActionButton* card :
             GameplayUI::Instance()->object->FindAll<InGameActionButton>())
            card->AssignPositionAndShow(0, 6, true);
        GameplayController::Instance()->Pause(true);
        game.Step(0.1);
        ExpectNothingCut(game, fmt::format("in the race in {}", language));
        GameplayController::Instance()->TheRace()->ToggleAutoplay(); // with smaller cards
        game.Step(2);
        ExpectNothingCut(game, fmt::format("in the race that rides by itself in {}", language));

        GameplayUI::Instance()->ShowResults();
        GameplayUI::Instance()->ResultScreen->ShowContinueButton();
        game.Step(1);
        ExpectNothingCut(game, fmt::format("after the race in {}", language));
    }
}

} // namespace
} // namespace Kwy

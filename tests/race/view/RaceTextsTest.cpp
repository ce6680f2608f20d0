#include "EventRace.h"
#include "StartedGame.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "race/view/GameplayController.h"
#include "race/view/GameplayUI.h"
#include "race/view/InGameActionButton.h"
#include "race/view/ResultScreen.h"

#include <fmt/format.h>

namespace Kwy {
namespace {

void ExpectNothingCut(StartedGame& game, const std::string& where) {
    for (const Text* text : game.TheApp().FindAll<Text>())
        EXPECT_FALSE(text->Layout().IsCut()) << text->text << " is cut " << where;
}

TEST(RaceTexts, HaveRoomInEveryLanguage) {
    for (const char* language : {"Danish", "Dutch", "English", "French", "German", "Italian",
                                 "Norwegian", "Polish", "Portuguese", "Spanish"}) {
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

        GameplayUI::Instance()->ShowResults();
        GameplayUI::Instance()->ResultScreen->ShowContinueButton();
        game.Step(1);
        ExpectNothingCut(game, fmt::format("after the race in {}", language));
    }
}

} // namespace
} // namespace Kwy

#include "player/EditorOnlyPlayerLastStepsFetcher.h"

#include "OwnFolder.h"
#include "base/Formats.h"
#include "player/PlayerProfile.h"
#include "team/TeamGame.h"

#include <gmock/gmock.h>

namespace Kwy {

TEST(LastSteps, AreGroupedWhateverTimeTheyTook) {
    EXPECT_EQ(EditorOnlyPlayerLastStepsFetcher::ReportOf(
                  {"Launch(00:01);Shop(02:10)", "Launch(00:02)", "Launch(00:05);Shop(09:59)"}),
              "Launch;Shop (2)\n\tLaunch(00:01);Shop(02:10)\n\tLaunch(00:05);Shop(09:59)\n"
              "Launch (1)\n\tLaunch(00:02)\n");
}

TEST(LastSteps, AreReadOfThoseWhoStayedAway) {
    const OwnFolder folder;
    TeamGame game;
    PlayerProfile::Instance().SetStepDone("Stadium", true);
    game.Step(10);
    const auto report = [&game](double days) {
        const TaskHandle task = game.TheApp().Runner().Start(
            EditorOnlyPlayerLastStepsFetcher::FetchLastStepsAndWriteToFile(
                TimeSpan::FromDays(days)));
        game.WaitUntil([&task] { return !task.IsRunning(); });
        return ReadFile("LastPlayerSteps.txt");
    };
    game.Wait(2 * DAY);
    EXPECT_THAT(report(1), testing::HasSubstr("Stadium("));
    EXPECT_EQ(report(3), "");
}

} // namespace Kwy

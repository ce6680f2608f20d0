#include "race/engine/Race.h"

#include "career/EtapeData.h"
#include "content/ShippedGame.h"
#include "data/GameDataManager.h"
#include "race/engine/RaceOrders.h"
#include "race/engine/RaceReport.h"
#include "race/setup/SampleRace.h"

#include <fmt/format.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>
#include <string>
#include <vector>

namespace Kwy {
namespace {

constexpr std::string_view TODAY = "2026-06-15 12:00:00Z";

std::vector<std::string> StoryOf(RaceSetup setup) {
    std::vector<std::string> lines;
    TellRace(std::move(setup), [&](const std::string& line) { lines.push_back(line); });
    return lines;
}

TEST(Race, IsTheSameForEachSeed) {
    ShippedGame game(TODAY);
    game.Load();
    const std::vector<std::string> story = StoryOf(SampleRace(100101, 1, 7));
    EXPECT_EQ(story.size(), 10 + 1 + 60 + 1); // tenths of the way, heads, riders, checksum
    EXPECT_EQ(story, StoryOf(SampleRace(100101, 1, 7)));
    EXPECT_NE(story.back(), StoryOf(SampleRace(100101, 1, 8)).back());
}

// By the second ride the result is recorded, and AUTO might no longer care for a star that is won.
TEST(Race, IsTheSameWhenItIsRiddenAgain) {
    ShippedGame game(TODAY);
    game.Load();
    RaceSetup setup = SampleRace(100208, 1, 7);
    setup.Autoplay = true;
    Race race(std::move(setup));
    RideAgain(race, {});
    race.Setup.Objectives->UpdateObjectives(1, 100, 100);
    Race again(race.Setup);
    RideAgain(again, {});
    EXPECT_EQ(RaceChecksum(again), RaceChecksum(race));
}

// The others still ride, and no booster would help any of them.
TEST(Race, TakesNoBoosterOnceAllOfTheTeamAreIn) {
    ShippedGame game(TODAY);
    game.Load();
    RaceSetup setup = SampleRace(100101, 1, 7);
    setup.Boosters = {BoosterType::BOOSTER_TYPE_1_CANNONBALL};
    Race race(setup);
    EXPECT_TRUE(race.Boosters.IsAvailable(setup.Boosters[0]));
    while (!std::all_of(race.PlayerCyclists.begin(), race.PlayerCyclists.end(),
                        [](const Cyclist* cyclist) { return cyclist->Finished; }))
        race.Step();
    EXPECT_FALSE(race.Boosters.IsAvailable(setup.Boosters[0]));
}

// Each road stage with each of its plots, on several threads, as races may run.
TEST(Race, ComesToAnEndOnEachStage) {
    ShippedGame game(TODAY);
    game.Load();
    std::vector<std::future<std::string>> endings;
    int season = 0;
    for (const CompetitionPtr& competition :
         GameDataManager::Instance().CareerStaticData.Competitions)
        for (const EtapePtr& stage : competition->EtapeStaticDataList) {
            if (stage->Type != EtapeType::ETAPE_NORMAL)
                continue;
            const bool isMountain = stage->SubType == EtapeSubType::NORMAL_MOUNTAIN;
            for (const ScenarioType scenario :
                 {isMountain ? ScenarioType::MOUNTAIN_ESCAPE : ScenarioType::FLAT_ESCAPE,
                  isMountain ? ScenarioType::MOUNTAIN_BIG_ESCAPE
                             : ScenarioType::FLAT_PELOTON_SPEED_UP}) {
                RaceSetup setup = SampleRace(stage->EtapeId, 1 + season++ % 5, 11);
                setup.Scenario = scenario;
                endings.push_back(std::async(std::launch::async, [setup = std::move(setup)] {
                    constexpr int LONGEST = 20 * 60 * 20; // steps: twenty minutes
                    Race race(setup);
                    while (!race.Finished && race.StepsDone() < LONGEST)
                        race.Step();
                    const bool isWhole =
                        race.Map.LastGateData().Ranking.size() == race.Cyclists.size();
                    return race.Finished && isWhole
                               ? ""
                               : fmt::format("stage {}, scenario {}", setup.Etape->EtapeId,
                                             int(race.ScenarioType));
                }));
            }
        }
    EXPECT_EQ(endings.size(), 2u * 23);
    for (std::future<std::string>& ending : endings)
        EXPECT_EQ(ending.get(), "");
    EXPECT_THAT(game.complaints, ::testing::IsEmpty());
}

} // namespace
} // namespace Kwy

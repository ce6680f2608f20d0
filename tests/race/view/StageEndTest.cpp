#include "race/view/StageEnd.h"

#include "StartedGame.h"
#include "career/CareerStateData.h"
#include "career/OpenResults.h"
#include "career/TourRankings.h"
#include "player/PlayerProfile.h"
#include "race/engine/Race.h"
#include "race/setup/CareerRace.h"
#include "rewards/PlayerDailyTasks.h"

namespace Kwy {
namespace {

// A stage of the career's first race, ridden to its end by the player's own team.
std::unique_ptr<Race> RideStage(CompetitionStateData& competition, int number = 1,
                                bool fewerRiders = false) {
    CareerStateData& career = Career();
    career.SelectedEtapeId =
        competition.EtapesDataList[std::size_t(number - 1)]->StaticData->EtapeId;
    if (competition.TourTeams.empty())
        competition.InitializeWithTeam(nullptr, false);
    RaceSetup setup = SelectedCareerRace();
    setup.FewerRiders = fewerRiders;
    auto race = std::make_unique<Race>(std::move(setup));
    while (!race->Finished)
        race->Step();
    return race;
}

TEST(StageEnd, KeepsAStageOnceItHasEarnedAStar) {
    StartedGame game;
    CareerStateData& career = Career();
    const CompetitionStatePtr competition = career.GetCurrentCompetition();
    const auto race = RideStage(*competition);
    const EtapeObjectivesPtr& objectives = competition->StageObjectives[0];
    const EtapeDataPtr& stage = objectives->EtapeDataReference;
    const auto riders = [&] { return race->Map.LastGateData().Ranking; };

    // Without a star only the player's own record changes.
    auto noStar = std::make_shared<EtapeStaticData>(*stage->StaticData);
    const EtapePtr real = stage->StaticData;
    for (EtapeObjectiveTierStaticData& tier : noStar->ObjectivesStaticData.Objectives)
        tier.BeTopX = tier.SprintPointsToGather = tier.MountainPointsToGather = 0;
    stage->StaticData = noStar;
    CareerStageEnd(*race, objectives).Record();
    EXPECT_EQ(stage->Rankings[0].Time[0], 0);
    EXPECT_FALSE(competition->EnergyToRefill);
    EXPECT_GT(objectives->BeTopXRank, 0);

    stage->StaticData = real;
    for (EtapeObjectiveTierStaticData& tier : real->ObjectivesStaticData.Objectives)
        tier.BeTopX = 1000;
    Cyclist& tired = *race->PlayerLeader;
    tired.SetVirtualEnergy(7000);
    CareerStageEnd end(*race, objectives);
    end.Record();
    EXPECT_EQ(tired.Start.Data->Energy, 7000);
    EXPECT_EQ(objectives->GetAchievedStarsAllTime(), 3);
    EXPECT_TRUE(competition->EnergyToRefill);
    int timeWearers = 0;
    for (const CyclistDataPtr& rider : competition->TourCyclists()) {
        EXPECT_GE(rider->Energy, 5000);
        timeWearers += rider->IsTimeRankingJerseyWearer;
    }
    EXPECT_EQ(timeWearers, 1);
    const Cyclist& winner = race->GetCyclistById(riders().front());
    EXPECT_TRUE(winner.Start.Data->IsTimeRankingJerseyWearer);
    for (std::size_t team = 0; team < competition->TourTeams.size(); ++team)
        for (const float time : stage->Rankings[team].Time)
            EXPECT_GT(time, 0) << "all riders have a time";

    // A second run replaces the first instead of adding to it.
    const float before = stage->Rankings[0].Time[0];
    end.Record();
    EXPECT_EQ(stage->Rankings[0].Time[0], before);

    // A run without a star is no victory, but the stage keeps the stars that it has.
    std::vector<DailyTaskData>& goals = PlayerDailyTasks::Current().CurrentDailyTasks;
    goals = {{DailyTaskType::WIN_X_CAREER_STAGES, 1, 3}};
    end.Record();
    EXPECT_EQ(goals.front().CurrentAmount, 1);
    stage->StaticData = noStar;
    end.Record();
    EXPECT_EQ(goals.front().CurrentAmount, 1);
    EXPECT_EQ(objectives->GetAchievedStarsAllTime(), 3);
}

// His result may be read while a lesson runs, which saves nothing itself.
TEST(StageEnd, RemembersThePlaceWithoutAStar) {
    StartedGame game;
    CareerStateData& career = Career();
    const CompetitionStatePtr competition = career.GetCurrentCompetition();
    const auto race = RideStage(*competition);
    const EtapeObjectivesPtr& objectives = competition->StageObjectives[0];
    for (EtapeObjectiveTierStaticData& tier :
         objectives->EtapeDataReference->StaticData->ObjectivesStaticData.Objectives)
        tier.BeTopX = tier.SprintPointsToGather = tier.MountainPointsToGather = 0;
    CareerStageEnd(*race, objectives).Record();
    OpenResults::Remove(OpenResults::Next()->Name);
    game.Step(1);
    game.KillAndStart();
    EXPECT_GT(Career().GetCurrentCompetition()->StageObjectives[0]->BeTopXRank, 0);
}

// The tour's leader was a second ahead, and comes in last on the last stage, which brings no star.
TEST(StageEnd, TellsWhoHasWonTheTourWithoutAStarToo) {
    StartedGame game;
    const CompetitionStatePtr competition = Career().GetCurrentCompetition();
    const EtapeObjectivesPtr& last = competition->StageObjectives.back();
    for (EtapeObjectiveTierStaticData& tier :
         last->EtapeDataReference->StaticData->ObjectivesStaticData.Objectives)
        tier.BeTopX = tier.SprintPointsToGather = tier.MountainPointsToGather = 0;
    const auto race = RideStage(*competition, int(competition->EtapesDataList.size()));
    const Cyclist& loser = race->GetCyclistById(race->Map.LastGateData().Ranking.back());
    EtapeData& before = *competition->EtapesDataList.front();
    for (std::size_t team = 0; team < competition->TourTeams.size(); ++team)
        for (std::size_t rider = 0; rider < TeamRankingData::CYCLISTS; ++rider)
            before.Rankings[team].Time[rider] =
                competition->TourTeams[team]->Cyclists[rider] == loser.Start.Data ? 3599 : 3600;
    ASSERT_EQ(TourRankings(*competition).Winner(), loser.Start.Data);
    const float energy = competition->PlayerTeam->Cyclists.front()->Energy;

    CareerStageEnd(*race, last).Record();
    EXPECT_EQ(last->GetAchievedStarsAllTime(), 0);
    const Cyclist& winner = race->GetCyclistById(race->Map.LastGateData().Ranking.front());
    EXPECT_EQ(TourRankings(*competition).Winner(), winner.Start.Data);
    EXPECT_EQ(competition->PlayerTeam->Cyclists.front()->Energy, energy);
    competition->LoadLocalPart(); // as if the game had been killed before he read it
    EXPECT_EQ(TourRankings(*competition).Winner()->CyclistId(), winner.Start.Data->CyclistId());
}

// The last stage opens the next race, but the tries that he needed for it count for his old one.
TEST(StageEnd, ReportsTheTriesOfAStageThatOpensTheNextRace) {
    StartedGame game;
    const CompetitionStatePtr competition = Career().GetCurrentCompetition();
    for (const EtapeObjectivesPtr& stage : competition->StageObjectives)
        if (stage != competition->StageObjectives.back())
            stage->UpdateObjectives(1, 0, 0);
    const EtapeObjectivesPtr& last = competition->StageObjectives.back();
    last->EtapeDataReference->StaticData->ObjectivesStaticData.Objectives[1].BeTopX = 1000;
    const auto race = RideStage(*competition, int(competition->EtapesDataList.size()));
    ASSERT_EQ(Career().GetLastUnlockedCompetition(), competition);
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetCareerStageTriesCount(false);
    CareerStageEnd(*race, last).Record();
    EXPECT_NE(Career().GetLastUnlockedCompetition(), competition);
    EXPECT_EQ(profile.GetCareerStageTriesCount(), 0) << "reported, and counted anew";
}

// The winner of a stage is not yet the leader, and an earlier stage, ridden again, does not undo
// later ones.
TEST(StageEnd, GivesTheJerseysToThoseWhoLeadTheRankings) {
    for (const std::size_t ridden : {1, 0}) {
        SCOPED_TRACE(ridden);
        StartedGame game;
        CareerStateData& career = Career();
        const CompetitionStatePtr competition = career.GetCurrentCompetition();
        competition->InitializeWithTeam(nullptr, false);
        constexpr std::size_t TEAM = 3, LEADER = 1, SPRINTER = 2;
        constexpr float HOUR = 3600;
        EtapeData& other = *competition->EtapesDataList[1 - ridden];
        other.Reset();
        for (TeamRankingData& team : other.Rankings)
            team.Time.fill(2 * HOUR);
        other.Rankings[TEAM].Time[LEADER] = HOUR;
        other.Rankings[TEAM].SprintPoints[SPRINTER] = 1000;

        const auto race = RideStage(*competition, int(ridden) + 1);
        const EtapeObjectivesPtr& objectives = competition->StageObjectives[ridden];
        EtapeStaticData& stage = *objectives->EtapeDataReference->StaticData;
        stage.ObjectivesStaticData.Objectives[1].BeTopX = 1000;
        CareerStageEnd(*race, objectives).Record();
        const auto& riders = competition->TourTeams[TEAM]->Cyclists;
        for (const CyclistDataPtr& rider : competition->TourCyclists()) {
            EXPECT_EQ(rider->IsTimeRankingJerseyWearer, rider == riders[LEADER]) << rider->Name();
            EXPECT_EQ(rider->IsSprintRankingJerseyWearer, rider == riders[SPRINTER])
                << rider->Name();
        }
    }
}

// On weak phones two riders of each computer team never ride, yet they have their results.
TEST(StageEnd, RanksThoseWhoStayedOffTheRoad) {
    StartedGame game;
    CareerStateData& career = Career();
    const CompetitionStatePtr competition = career.GetCurrentCompetition();
    const auto race = RideStage(*competition, 1, true);
    EXPECT_EQ(race->Cyclists.size(), 5 + 3 * (competition->TourTeams.size() - 1));
    const EtapeObjectivesPtr& objectives = competition->StageObjectives[0];
    objectives->EtapeDataReference->StaticData->ObjectivesStaticData.Objectives[1].BeTopX = 1000;
    CareerStageEnd(*race, objectives).Record();
    for (std::size_t team = 0; team < competition->TourTeams.size(); ++team)
        for (const float time : objectives->EtapeDataReference->Rankings[team].Time)
            EXPECT_GT(time, 0);
}

} // namespace
} // namespace Kwy

#include "career/CareerStateData.h"
#include "career/StageResults.h"
#include "data/GameDataManager.h"
#include "engine/Phone.h"
#include "online/PlayerSide.h"
#include "player/OwedRewards.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "team/TeamGame.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

CompetitionStateData& RaceOf(int season, int id) {
    return *Career().GetCompetition(season, id);
}
void Ride(CompetitionStateData& race, std::size_t stage, int rank) {
    race.StageObjectives[stage]->UpdateObjectives(rank, 0, 0);
}

TEST(CareerRecords, KeepTheBestOfEachStage) {
    TeamGame game;
    EtapeObjectivesData& stage = *RaceOf(1, 1001).StageObjectives[0]; // top 15, top 10, top 3
    stage.UpdateObjectives(8, 40, 0);
    EXPECT_EQ(stage.StarsReceived_Masked, 3);
    stage.UpdateObjectives(30, 25, 0);
    EXPECT_EQ(stage.GetAchievedStarsAllTime(), 2);
    EXPECT_EQ(stage.GetAchievedStarsLastRun(), 0);
    EXPECT_EQ(stage.BeTopXRank, 8);
    EXPECT_EQ(stage.BeTopXRank_LastRun, 30);
    EXPECT_EQ(stage.SprintPointsGathered, 40);
    EXPECT_EQ(stage.SprintPointsGathered_LastRun, 25);
    stage.StarsReceived_Masked = 5;
    EXPECT_FALSE(stage.IsStarAchieved(2));
    EXPECT_TRUE(stage.IsStarAchieved(3));
}

TEST(CareerRecords, KnowHowManyStarsThereAre) {
    TeamGame game;
    std::size_t ofSeason = 0;
    for (const CompetitionStatePtr& race : Career().CompetitionStateDataList[0])
        ofSeason += 3 * race->StageObjectives.size();
    for (const auto& [season, seasons] : {std::pair(0, 0), {1, 1}, {5, 5}, {6, 5}})
        EXPECT_EQ(Career().GetTotalStarsPossibleInSeasons(season), seasons * int(ofSeason));
}

TEST(CareerRecords, OpenTheNextRaceWithItsLastStage) {
    TeamGame game;
    CompetitionStateData& first = RaceOf(1, 1001);
    const std::size_t last = first.StageObjectives.size() - 1;
    EXPECT_EQ(Career().GetStarsAmount(), 0);
    EXPECT_EQ(Career().GetLastUnlockedCompetition().get(), &first);
    for (std::size_t stage = 0; stage < last; ++stage)
        Ride(first, stage, 1);
    EXPECT_GE(Career().GetStarsAmount(), RaceOf(1, 1002).StarsToUnlock());
    EXPECT_EQ(Career().GetLastUnlockedCompetition().get(), &first);
    Ride(first, last, 1);
    Career().GetStarsAmount();
    EXPECT_EQ(Career().GetLastUnlockedCompetition().get(), &RaceOf(1, 1002));
    EXPECT_EQ(Career().FindPreviousCompetition(2, 1001).get(), &RaceOf(1, 1004));
}

TEST(CareerRecords, KeepARaceOpenWhenTheTableAsksForMore) {
    TeamGame game;
    CompetitionStateData &first = RaceOf(1, 1001), &second = RaceOf(1, 1002);
    for (std::size_t stage = 0; stage < first.StageObjectives.size(); ++stage)
        Ride(first, stage, 1);
    second.StaticData->RequiredStarsToUnlock = Career().GetStarsAmount() + 10;
    const auto reached = [] { return Career().GetLastUnlockedCompetition(true).get(); };
    EXPECT_EQ(reached(), &first);
    first.RewardsClaimed = true; // as only a player who has reached the next one can
    EXPECT_EQ(reached(), &second);
    first.RewardsClaimed = false;
    Ride(second, 0, 90); // which wins no star
    EXPECT_EQ(reached(), &second);
}

TEST(CareerRecords, AreThereAfterARestart) {
    TeamGame game;
    CompetitionStateData& race = RaceOf(2, 1001);
    race.InitializeWithTeam(nullptr, false);
    const std::size_t teams = race.TourTeams.size();
    ASSERT_GT(teams, 1u);
    Ride(race, 0, 1);
    CyclistData& leader = *race.PlayerTeam->Cyclists.front();
    leader.IsTimeRankingJerseyWearer = leader.IsSprintRankingJerseyWearer =
        leader.IsMountainRankingJerseyWearer = leader.IsAdditionalRankingJerseyWearer = true;
    AddRankingValues(*race.EtapesDataList.front(), leader, 60, 5, 7);
    const Value standings = race.SaveTeamsAndRankingsToJsonObject();
    game.Do([&](const Callback<>& done, const ErrorCallback&) { race.SaveDynamicData(done); });
    EXPECT_EQ(PlayerProfile::Instance().GetProperty("CC2_S02_1001"),
              ParseJson(R"({"S":2,"Q01":7,"P01":1})"));

    game.KillAndStart();
    RaceOf(2, 1001).LoadDynamicData();
    EXPECT_EQ(RaceOf(2, 1001).TourTeams.size(), teams);
    EXPECT_EQ(RaceOf(2, 1001).SaveTeamsAndRankingsToJsonObject(), standings);
    EXPECT_EQ(RaceOf(2, 1001).GetAmountOfGatheredStars(), 3);
    // He claims the reward after a restart, before the race was opened.
    game.KillAndStart();
    RaceOf(2, 1001).ClaimCompetitionRewards({});
    game.Step(1);
    RaceOf(2, 1001).LoadDynamicData();
    EXPECT_EQ(RaceOf(2, 1001).TourTeams.size(), teams);
    // The phone's part of the race's record is damaged; the stars are saved elsewhere.
    Phone::Current().saves->Write("CC2_S02_1001_LOC_" + PlayerSide::ProfileId(), R"({"T00":"{)");
    RaceOf(2, 1001).LoadDynamicData();
    EXPECT_TRUE(RaceOf(2, 1001).TourTeams.empty());
    EXPECT_EQ(RaceOf(2, 1001).GetAmountOfGatheredStars(), 3);
}

TEST(CareerRecords, CountTheirStarsOnceTheyAreLoaded) {
    TeamGame game;
    Ride(RaceOf(1, 1001), 0, 1);
    game.Do([](const Callback<>& done, const ErrorCallback&) {
        RaceOf(1, 1001).SaveDynamicData(done);
    });
    CareerStateData next(GameDataManager::Instance().CareerStaticData);
    next.InitInside(); // an event asks for its stage before the races are loaded
    next.Init(true);
    EXPECT_EQ(next.GetStarsAmount(), 3);
    PlayerProfile::Instance().SetProperty("CC2_S01_1001", {});
    next.Init(true);
    EXPECT_EQ(next.GetStarsAmount(), 0);
}

TEST(CareerRecords, PayARaceOnce) {
    TeamGame game;
    game.afterFrame = StartedGame::DrawNoCoins;
    const auto coins = [] { return PlayerInventory::Instance().SoftCurrencyAmount(); };
    const int before = coins();
    const int reward = RaceOf(1, 1001).StaticData->SoftCurrencyReward[0];
    ASSERT_GT(reward, 0);
    // The backend has not heard of it yet: he gets it when the game next pays what it owes.
    game.BreakNetwork(0, LocalBackend::FaultKind::REQUEST_LOST);
    RaceOf(1, 1001).ClaimCompetitionRewards({});
    game.Step(1);
    EXPECT_EQ(coins(), before);
    game.MendNetwork();
    game.Step(120);
    Player::PayOwed();
    game.Step(10);
    EXPECT_EQ(coins(), before + reward);
    RaceOf(1, 1001).ClaimCompetitionRewards({});
    game.Step(10);
    game.KillAndStart();
    EXPECT_TRUE(RaceOf(1, 1001).RewardsClaimed);
    RaceOf(1, 1001).ClaimCompetitionRewards({});
    Player::PayOwed();
    game.Step(10);
    EXPECT_EQ(coins(), before + reward);
}

} // namespace
} // namespace Kwy

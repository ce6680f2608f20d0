#include "data/RankingRules.h"
#include "race/QuietRace.h"
#include "race/setup/SetupParts.h"
#include "team/ActionsLevelingManager.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <set>

namespace Kwy {
namespace {

using enum CyclistActionType;
using testing::ElementsAre;
using testing::Pair;

class Riders : public QuietRace {
protected:
    // Lines up all riders in groups of these sizes, with this gap between two groups.
    void LineUp(const std::vector<int>& groups, float gap) {
        std::size_t next = 0;
        float x = 900;
        for (std::size_t group = 0; group <= groups.size(); ++group, x -= gap) {
            const std::size_t end =
                group < groups.size() ? next + std::size_t(groups[group]) : race->Cyclists.size();
            for (; next < end; ++next)
                race->Cyclists[next]->SetPosition({x, 1});
        }
        race->GroupManager.UpdateGroups();
    }
    std::vector<std::pair<GroupType, int>> Groups() const {
        std::vector<std::pair<GroupType, int>> groups;
        for (const auto& group : race->GroupManager.Groups)
            groups.emplace_back(group->Type, group->CyclistsCount());
        return groups;
    }
    float GainOf(Cyclist& rider, float seconds) {
        const float before = rider.VirtualEnergy();
        Run(seconds);
        return rider.VirtualEnergy() - before;
    }
    // Begins a race with this card at level 1, or at level 10 if it is learnt. Gives the leader,
    // whose team is ahead of all others.
    Cyclist& AheadWith(CyclistActionType card, bool isLearnt, int season) {
        ActionsLevelingManager& cards = ActionsLevelingManager::Instance();
        cards.LoadActionsLevelingStaticData();
        cards.GetActionData_AllowNull(card)->Level = isLearnt ? 10 : 1;
        RaceSetup setup = SampleRace(100101, season, 7);
        setup.Effects = CurrentPlayerEffects();
        Begin(std::move(setup));
        SendAhead(race->PlayerTeam(), 20);
        return *race->PlayerLeader;
    }
};

TEST_F(Riders, JoinAndPartByTheGapBetweenThem) {
    using enum GroupType;
    ASSERT_EQ(race->Cyclists.size(), 60);
    LineUp({3, 45}, 9); // not yet a gap
    EXPECT_THAT(Groups(), ElementsAre(Pair(PELOTON, 60)));
    LineUp({3, 45}, 9.1f);
    EXPECT_THAT(Groups(), ElementsAre(Pair(ECHAPE, 3), Pair(PELOTON, 45), Pair(LAGGERS, 12)));
    LineUp({3, 45}, 6); // not yet together again
    EXPECT_THAT(Groups(), ElementsAre(Pair(ECHAPE, 3), Pair(PELOTON, 45), Pair(LAGGERS, 12)));
    LineUp({3, 45}, 5.9f);
    EXPECT_THAT(Groups(), ElementsAre(Pair(PELOTON, 60)));
    LineUp({1, 2, 28, 28}, 20); // of equal groups the foremost is the peloton
    EXPECT_THAT(Groups(), ElementsAre(Pair(ECHAPE, 1), Pair(FOLLOWERS, 2), Pair(PELOTON, 28),
                                      Pair(LAGGERS, 28), Pair(LAGGERS, 1)));
}

TEST_F(Riders, RecoverInThePelotonAndPayForAnAttack) {
    Cyclist& sheltered = *race->Cyclists.back();
    Cyclist& attacker = *Rivals().Leader;
    for (Cyclist* rider : {&sheltered, &attacker})
        rider->SetVirtualEnergy(5000);
    attacker.SetPosition({race->Cyclists.front()->Position().x + 2, 1}); // nobody is in his way
    CyclistState::MakeAction(attacker, OFFENSIVE_GIVE_ALL_YOU_HAVE, {});
    EXPECT_GT(GainOf(sheltered, 5), 20);
    EXPECT_LT(attacker.VirtualEnergy(), 4000);
    attacker.SetVirtualEnergy(150);
    Run(5);
    EXPECT_GE(attacker.VirtualEnergy(), 0);
    EXPECT_NE(attacker.Action(), OFFENSIVE_GIVE_ALL_YOU_HAVE); // he has nothing left to give
}

// At the end of a sprint a rider is alone; in an escape he is if its card was dragged onto him.
TEST_F(Riders, UseWhatTheirCardsHaveLearntHoweverTheyArePlayed) {
    const std::pair<CyclistActionType, CyclistActionType> ridden[] = {
        {SPRINTING_SPRINT_BEHIND_SOMEONE, OFFENSIVE_GIVE_ALL_YOU_HAVE},
        {OFFENSIVE_ESCAPE_FROM_PELOTON, OFFENSIVE_TRY_ESCAPE}};
    for (const auto& [card, alone] : ridden) {
        SCOPED_TRACE(int(card));
        float places[2], energies[2];
        for (const bool isLearnt : {false, true}) {
            Cyclist& rider = AheadWith(card, isLearnt, 1);
            rider.SetVirtualEnergy(9000);
            CyclistState::MakeAction(rider, alone, {});
            Run(3);
            places[isLearnt] = rider.Position().x;
            energies[isLearnt] = rider.VirtualEnergy();
        }
        EXPECT_GT(places[1], places[0]);
        EXPECT_GT(energies[1], energies[0]);
    }
}

TEST_F(Riders, PayMoreAndMoreForALongSprintThatIsImproved) {
    float growth[2]; // of what a second costs
    for (const bool isLearnt : {false, true}) {
        Cyclist& rider = AheadWith(SPRINTING_SPRINT_BEHIND_SOMEONE, isLearnt, 5);
        CyclistState::MakeAction(rider, OFFENSIVE_GIVE_ALL_YOU_HAVE, {});
        float spent[2];
        for (float& one : spent) {
            rider.SetVirtualEnergy(9000);
            Run(3);
            one = 9000 - rider.VirtualEnergy();
        }
        growth[isLearnt] = spent[1] / spent[0];
    }
    EXPECT_GT(growth[1], 1.3f * growth[0]);
}

TEST_F(Riders, SpendNothingUphillWithLightGearAndRecoverAsEver) {
    // What the leader gains in the peloton at the foot of a climb, or alone on its steep part.
    const auto gain = [this](MapRoadType road, BoosterType booster) {
        RaceSetup setup = SampleRace(100205, 1, 7);
        setup.Boosters[0] = booster;
        Begin(std::move(setup), 1);
        int tile = 0;
        while (race->Map.GetRoadType(tile) != road)
            ++tile;
        Cyclist& leader = *race->PlayerLeader;
        const bool isAlone = road == MapRoadType::HARD_ASC;
        for (Cyclist* rider : race->Cyclists)
            if (!isAlone || rider == &leader)
                rider->SetPosition({float(tile + 5) * TileWidth(), 1});
        Run(1.1f);
        leader.SetVirtualEnergy(5000);
        if (isAlone)
            CyclistState::MakeAction(leader, OFFENSIVE_GIVE_ALL_YOU_HAVE, {});
        race->Boosters.Start(booster);
        return GainOf(leader, 2);
    };
    constexpr BoosterType NONE = BoosterType::NONE,
                          LIGHT_GEAR = BoosterType::BOOSTER_TYPE_6_TESSARO_SPIN;
    EXPECT_GT(gain(MapRoadType::LIGHT_ASC, NONE), 0);
    EXPECT_GE(gain(MapRoadType::LIGHT_ASC, LIGHT_GEAR), gain(MapRoadType::LIGHT_ASC, NONE));
    EXPECT_LT(gain(MapRoadType::HARD_ASC, NONE), 0);
    EXPECT_EQ(gain(MapRoadType::HARD_ASC, LIGHT_GEAR), 0);
}

// Research in the camp gives the player's riders more stamina.
TEST_F(Riders, StartWithMoreStamina) {
    RaceSetup setup = SampleRace(100101, 1, 7);
    const float usual = Race(setup).PlayerLeader->VirtualEnergy();
    setup.Effects.StaminaOfSpeciality.fill(0.1f);
    EXPECT_FLOAT_EQ(Race(setup).PlayerLeader->VirtualEnergy(), 1.1f * usual);
}

// Alone on the same climb with the same force, a climber gets further than a sprinter.
TEST_F(Riders, ClimbAsTheyAreMadeFor) {
    Begin(SampleRace(100205, 1, 7), 1);
    int climb = 0;
    while (race->Map.GetRoadType(climb) != MapRoadType::HARD_ASC)
        ++climb;
    const auto rideAlone = [&](CyclistType kind) {
        const auto found =
            std::find_if(race->Cyclists.begin(), race->Cyclists.end(), [kind](const Cyclist* each) {
                return each->Type() == kind && !each->IsPlayerCyclist;
            });
        Cyclist& rider = **found;
        const float start = float(climb) * TileWidth();
        rider.SetPosition({start, 1});
        CyclistState::MakeAction(rider, OFFENSIVE_GIVE_ALL_YOU_HAVE, {});
        rider.SetVirtualEnergy(10000);
        Run(3);
        return rider.Position().x - start;
    };
    EXPECT_GT(rideAlone(CyclistType::CLIMBER), rideAlone(CyclistType::SPRINTER));
}

// Riders in a jersey start in front, each on his lane, with nobody beside or before the leader.
TEST_F(Riders, StartBehindTheJerseys) {
    RaceSetup setup = SampleRace(100101, 1, 7);
    StartingRider& leader = setup.Teams[3].Riders[2];
    leader.IsTimeRankingJerseyWearer = true;
    StartingRider& sprinter = setup.Teams[4].Riders[0];
    sprinter.IsSprintRankingJerseyWearer = true;
    sprinter.SprintPoints = 20;
    setup.Teams[5].Riders[0].IsMountainRankingJerseyWearer = true; // who has no points yet
    const int leaderId = leader.StaticData->CyclistId, sprinterId = sprinter.StaticData->CyclistId;
    const Race start(std::move(setup));
    for (const Cyclist* rider : start.Cyclists) {
        const int id = rider->StaticData().CyclistId;
        if (id == leaderId)
            EXPECT_EQ(rider->Position().x, 18);
        else if (id == sprinterId)
            EXPECT_EQ(rider->Position().x, 17);
        else
            EXPECT_LE(rider->Position().x, 17);
    }
}

TEST_F(Riders, ShareTheTimeOfTheirGroup) {
    const auto left = [&] {
        return race->Map.FinishingLine->Position.x - race->Cyclists.front()->Position().x;
    };
    while (left() > 10)
        race->Step();
    Cyclist& last = *race->Cyclists.back();
    last.SetPosition({last.Position().x - 50, 1});
    while (!race->Finished)
        race->Step();
    const EtapeGateData& finish = race->Map.LastGateData();
    ASSERT_EQ(finish.Ranking.size(), race->Cyclists.size());
    const GatePointRules& rules = *race->Setup.Tables.EtapeGateTypeStaticDataDictionary;
    std::set<int> times; // in hundredths, without what the place gives and takes
    for (std::size_t i = 0; i < finish.Ranking.size(); ++i) {
        const int place = int(i) + 1;
        const float time = finish.CyclistsTime[i] - float(place) / 1000 +
                           float(BonusTimeOnArrival(place, rules, race->Setup.CompetitionRawType));
        times.insert(int(std::lround(time * 100)));
        EXPECT_EQ(race->GetCyclistById(finish.Ranking[i]).VirtualTime(), finish.CyclistsTime[i]);
    }
    EXPECT_LE(times.size(), 3u); // nobody has attacked
    EXPECT_GT(times.size(), 1u);
}

// A network that could not be read leaves its leaders without a plan, not the race without an end.
TEST_F(Riders, FinishWithoutNetworks) {
    RaceSetup setup = SampleRace(100101, 1, 7);
    std::vector<std::shared_ptr<CyclistAIObjectiveStaticData>> objectives;
    for (const auto& objective : *setup.Tables.AIObjectiveStaticDataList)
        objectives.push_back(std::make_shared<CyclistAIObjectiveStaticData>(
            CyclistAIObjectiveStaticData{objective->Type, nullptr}));
    setup.Tables.AIObjectiveStaticDataList = &objectives;
    Race unplanned(std::move(setup));
    while (!unplanned.Finished && unplanned.StepsDone() < 20000)
        unplanned.Step();
    EXPECT_TRUE(unplanned.Finished);
}

} // namespace
} // namespace Kwy

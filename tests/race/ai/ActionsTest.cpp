#include "base/Find.h"
#include "race/QuietRace.h"
#include "race/ai/PossibleActions.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <set>

namespace Kwy {
namespace {

using enum CyclistActionType;

using RaceActions = QuietRace;

std::vector<CyclistActionType> ActionsOf(const Team& team) {
    std::vector<CyclistActionType> actions;
    for (const Cyclist* rider : team.Cyclists)
        actions.push_back(rider->Action());
    return actions;
}

TEST_F(RaceActions, FallBackToWhatIsPossible) {
    Cyclist& rider = *Rivals().Leader;
    struct Case {
        CyclistActionType asked;
        float energy;
        CyclistActionType does;
    };
    const Case cases[] = {
        {GROUP_SHARE_EFFORT, 5000, GROUP_MATCH_PACE}, // nobody shares it in the peloton
        {GROUP_SLIPSTREAM, 5000, GROUP_MATCH_PACE},
        {OFFENSIVE_TRY_ESCAPE, 5000, OFFENSIVE_TRY_ESCAPE},
        {OFFENSIVE_GIVE_ALL_YOU_HAVE, 100, RECOVER_TRY_TO_FINISH_THE_STAGE},
        {SPRINTING_CREATE_TRAIN_HELPER, 5000, RECOVER_TRY_TO_FINISH_THE_STAGE}, // can't be ordered
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(int(c.asked));
        rider.SetVirtualEnergy(c.energy);
        CyclistState::MakeAction(rider, c.asked, {});
        EXPECT_EQ(rider.Action(), c.does);
    }
}

TEST_F(RaceActions, FormTrainsThatEndWithTheirLeader) {
    struct Case {
        CyclistActionType leads, helps;
    };
    for (const Case& c :
         {Case{SPRINTING_CREATE_TRAIN, SPRINTING_CREATE_TRAIN_HELPER},
          Case{SPRINTING_ATTACK_WITH_TRAIN, SPRINTING_ATTACK_WITH_TRAIN_HELPER},
          Case{OFFENSIVE_ESCAPE_FROM_PELOTON, OFFENSIVE_ESCAPE_FROM_PELOTON_HELPER}}) {
        SCOPED_TRACE(int(c.leads));
        Cyclist& leader = *Rivals().Leader;
        CyclistState::MakeAction(leader, c.leads, {});
        EXPECT_THAT(ActionsOf(Rivals()),
                    testing::UnorderedElementsAre(c.leads, c.helps, c.helps, c.helps, c.helps));
        CyclistState::MakeAction(leader, GROUP_REACH_FRONT, {});
        Run(0.1f);
        EXPECT_THAT(ActionsOf(Rivals()), testing::Each(testing::Ne(c.helps)));
        for (const Cyclist* rider : Rivals().Cyclists)
            EXPECT_EQ(rider->TargetLane(), -1);
    }
}

TEST_F(RaceActions, KeepATrainInLineBehindItsFront) {
    SendAhead(Rivals(), 60);
    Cyclist& leader = *Rivals().Leader;
    CyclistState::MakeAction(leader, SPRINTING_ATTACK_WITH_TRAIN, {});
    Run(12);
    std::vector<float> places;
    for (const Cyclist* rider : Rivals().Cyclists)
        places.push_back(rider->Position().x / TileWidth());
    std::sort(places.begin(), places.end());
    EXPECT_EQ(leader.Position().x / TileWidth(), places.front());
    for (std::size_t i = 1; i < places.size(); ++i)
        EXPECT_NEAR(places[i] - places[i - 1], 1.45f, 0.6f);
}

TEST_F(RaceActions, TakeTurnsInTheWind) {
    SendAhead(Rivals(), 80);
    for (Cyclist* rider : Rivals().Cyclists)
        CyclistState::MakeAction(*rider, GROUP_SHARE_EFFORT, {});
    std::set<const Cyclist*> pulled;
    for (int second = 0; second < 30; ++second) {
        Run(1);
        for (const Cyclist* rider : Rivals().Cyclists)
            if (rider->State()->PredefinedForceFactor() > 0)
                pulled.insert(rider);
    }
    EXPECT_EQ(pulled.size(), 5);
    EXPECT_EQ(Rivals().Leader->Group()->CyclistsCount(), 5);
}

TEST_F(RaceActions, LeadOutASprinterUntilTheGateIsNear) {
    Cyclist& sprinter = *Rivals().Leader;
    CyclistState::MakeAction(sprinter, SPRINTING_SPRINT_BEHIND_SOMEONE, {});
    EXPECT_THAT(ActionsOf(Rivals()), testing::Contains(SPRINTING_SPRINT_FOR_SOMEONE).Times(1));
    const Gate& gate = race->Map.Gates.front();
    while (sprinter.Action() == SPRINTING_SPRINT_BEHIND_SOMEONE) {
        ASSERT_LT(sprinter.Position().x, gate.Position.x - 20 * TileWidth());
        for (Cyclist* rider : Rivals().Cyclists)
            rider->SetVirtualEnergy(10000);
        Run(0.05f);
    }
    EXPECT_EQ(sprinter.Action(), OFFENSIVE_GIVE_ALL_YOU_HAVE);
    Run(0.1f);
    EXPECT_THAT(ActionsOf(Rivals()), testing::Not(testing::Contains(SPRINTING_SPRINT_FOR_SOMEONE)));
}

TEST_F(RaceActions, HandOutSuppliesOnceInARace) {
    RaceSetup setup = SampleRace(100101, 1, 7);
    setup.Effects.SuppliesEnergy = 2; // his card is as good as it gets
    Begin(std::move(setup));
    Team& team = race->PlayerLeader->Team;
    Cyclist& carrier = *team.Cyclists.back();
    for (Cyclist* rider : team.Cyclists)
        rider->SetVirtualEnergy(2000);
    carrier.SetVirtualEnergy(10000); // the way there and back is hard work
    CyclistState::MakeAction(carrier, RECOVER_BRING_SUPPLIES, {});
    for (int second = 0; second < 60 && carrier.Action() == RECOVER_BRING_SUPPLIES; ++second)
        Run(1);
    EXPECT_NE(carrier.Action(), RECOVER_BRING_SUPPLIES);
    for (const Cyclist* rider : team.Cyclists)
        if (rider != &carrier)
            EXPECT_GT(rider->VirtualEnergy(), 7500);
    EXPECT_FALSE(CyclistState::IsPossible(*Rivals().Leader, RECOVER_BRING_SUPPLIES));
}

// Half a race is over by then, and the peloton is fast.
TEST_F(RaceActions, BringTheLeaderBottlesWhileAllOthersRace) {
    for (const std::int64_t stage : {100102, 100105, 100206}) {
        SCOPED_TRACE(stage);
        RaceSetup setup = SampleRace(stage, 1, 1);
        setup.Autoplay = false;
        race = std::make_unique<Race>(std::move(setup));
        Team& team = race->PlayerTeam();
        Cyclist& carrier = *team.Cyclists[team.Cyclists[0] == team.Leader];
        while (
            !testing::Value(GetPossibleActions(carrier), testing::Contains(RECOVER_BRING_SUPPLIES)))
            Run(1);
        team.ActionChosenByPlayer(RECOVER_BRING_SUPPLIES, *team.Leader, {});
        float most = 0; // that he won in a step
        while (Contains(ActionsOf(team), RECOVER_BRING_SUPPLIES) && !team.Leader->Finished) {
            const float before = team.Leader->VirtualEnergy();
            race->Step();
            most = std::max(most, team.Leader->VirtualEnergy() - before);
        }
        EXPECT_GT(most, 3000);
    }
}

// His errand ends when he is back in the peloton, even if a teammate in front got no bottle.
TEST_F(RaceActions, EndTheErrandOfALeaderWhoFetchesBottlesHimself) {
    Cyclist& leader = *race->PlayerLeader;
    race->CameraFollowedCyclist = &leader;
    Cyclist& away = *leader.Team.Cyclists[leader.Team.Cyclists[0] == &leader];
    away.SetPosition({away.Position().x + 80 * TileWidth(), 1});
    CyclistState::MakeAction(leader, RECOVER_BRING_SUPPLIES, {});
    for (int second = 0; second < 60 && leader.Action() == RECOVER_BRING_SUPPLIES; ++second)
        Run(1);
    EXPECT_NE(leader.Action(), RECOVER_BRING_SUPPLIES);
    EXPECT_TRUE(leader.EnoughEnergyForAction(RECOVER_BRING_SUPPLIES)); // he has not given up
    EXPECT_EQ(leader.Group(), race->Peloton);
}

TEST_F(RaceActions, OfferWhatThePlayerCanDoNow) {
    Cyclist& leader = *race->PlayerLeader;
    race->CameraFollowedCyclist = &leader;
    EXPECT_THAT(GetPossibleActions(leader), testing::ElementsAre(OFFENSIVE_ESCAPE_FROM_PELOTON));
    SendAhead(leader.Team, 60);
    EXPECT_THAT(GetPossibleActions(leader),
                testing::ElementsAre(SPRINTING_SPRINT_BEHIND_SOMEONE, GROUP_MAKE_A_PACELINE,
                                     GROUP_SLIPSTREAM, RECOVER_AWAIT_NEXT_GROUP));
    CyclistState::MakeAction(leader, GROUP_MAKE_A_PACELINE, {.checkIfWholeTeamShouldDo = true});
    EXPECT_THAT(ActionsOf(leader.Team), testing::Each(GROUP_MAKE_A_PACELINE));
    EXPECT_THAT(GetPossibleActions(leader), testing::Contains(SPRINTING_ATTACK_WITH_TRAIN));
    EXPECT_THAT(GetPossibleActions(leader), testing::Not(testing::Contains(GROUP_SLIPSTREAM)));
    EXPECT_FALSE(CanActionBeImpossibleSoon(leader, SPRINTING_ATTACK_WITH_TRAIN));
    leader.SetVirtualEnergy(499);
    EXPECT_TRUE(CanActionBeImpossibleSoon(leader, SPRINTING_ATTACK_WITH_TRAIN));
}

TEST_F(RaceActions, OfferToSlowDownOnlyRidersWithinReach) {
    struct Case {
        float tilesAhead;
        int most;     // riders that he can slow down; five ride ahead
        float ridden; // a share of the stage
        bool isOffered;
    };
    const Case cases[] = {
        {12, 5, 0.2f, true}, {60, 5, 0.2f, false}, {12, 3, 0.2f, false}, {12, 5, 0.7f, false}};
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        RaceSetup setup = SampleRace(100101, 1, 7);
        setup.Effects.RidersSlowedDown = c.most;
        setup.Effects.ActionUpgrade_CatchEscapePossibleUphill = true;
        Begin(std::move(setup));
        const float way = c.ridden * race->Map.LengthInSceneValue - race->Peloton->GroupBegining();
        for (Cyclist* rider : race->Cyclists)
            rider->SetPosition({rider->Position().x + way, rider->Position().y});
        SendAhead(Rivals(), c.tilesAhead);
        Team& team = race->PlayerTeam();
        Cyclist& helper = *team.Cyclists[team.Cyclists[0] == team.Leader];
        helper.SetPosition({race->Peloton->GroupBegining(), 1});
        EXPECT_EQ(Contains(GetPossibleActions(helper), OFFENSIVE_SLOW_DOWN_GROUP_AHEAD),
                  c.isOffered);
    }
}

// A rider who was left behind could still play both cards, but they would act on the leader.
TEST_F(RaceActions, OfferNothingThatWouldStopAnEscapeOrDoNothing) {
    Team& team = race->PlayerTeam();
    SendAhead(team, 60);
    Cyclist& last = *team.Cyclists[team.Cyclists[0] == team.Leader];
    CyclistState::MakeAction(*team.Leader, OFFENSIVE_ESCAPE_FROM_PELOTON, {});
    CyclistState::MakeAction(last, GROUP_SHARE_EFFORT, {});
    for (Cyclist* rider : team.Cyclists)
        EXPECT_THAT(GetPossibleActions(*rider), testing::Not(testing::Contains(GROUP_SLIPSTREAM)));
    last.SetPosition({race->Peloton->GroupBegining(), 1});
    Run(1.1f);
    EXPECT_THAT(GetPossibleActions(last),
                testing::Not(testing::Contains(OFFENSIVE_ESCAPE_FROM_PELOTON)));
}

// A card can be played as soon as one of the team can do it. The best one for it may be exhausted.
TEST_F(RaceActions, FindSomebodyForEachCardThatIsUp) {
    struct Case {
        CyclistActionType action;
        std::vector<float> energies; // of the team, its leader first
        int does;                    // -1: nobody
        bool isAutoplay = false, hasLeaderFinished = false;
    };
    constexpr CyclistActionType SLOW = OFFENSIVE_SLOW_DOWN_GROUP_AHEAD,
                                SUPPLIES = RECOVER_BRING_SUPPLIES;
    const Case cases[] = {
        {SLOW, {9000, 50, 50, 5000, 50}, 3},         {SLOW, {9000, 50, 500, 50, 50}, 2},
        {SLOW, {9000, 50, 500, 50, 900}, 4},         {SLOW, {9000, 50, 500, 50, 50}, -1, true},
        {SUPPLIES, {9000, 5000, 5000, 5000, 90}, 3}, {SLOW, {0, 5000, 50, 50, 50}, 1, false, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        Begin(SampleRace(100101, 1, 7));
        SendAhead(Rivals(), 60);
        Cyclist& leader = *race->PlayerLeader;
        race->CameraFollowedCyclist = &leader;
        std::vector<Cyclist*> team = leader.Team.Cyclists;
        std::stable_partition(team.begin(), team.end(),
                              [&](const Cyclist* rider) { return rider == &leader; });
        for (std::size_t i = 0; i < team.size(); ++i) {
            team[i]->SetPosition({leader.Position().x - float(i) / 10, 1});
            team[i]->SetVirtualEnergy(c.energies[i]);
            CyclistState::MakeAction(*team[i], GROUP_MATCH_PACE, {});
        }
        leader.Finished = c.hasLeaderFinished; // then the cards are the next rider's
        leader.Team.ActionChosenByPlayer(c.action, *team[c.hasLeaderFinished],
                                         {.forScenario = c.isAutoplay});
        for (std::size_t i = 0; i < team.size(); ++i)
            EXPECT_EQ(team[i]->Action() == c.action, int(i) == c.does) << i;
    }
}

TEST_F(RaceActions, EscapeFasterWithABetterCard) {
    const auto lead = [&](float faster) {
        RaceSetup setup = SampleRace(100101, 1, 7);
        setup.Effects.EscapeSpeedFromPeloton = faster;
        Begin(std::move(setup));
        Cyclist& leader = *race->PlayerLeader;
        SendAhead(leader.Team, 20);
        CyclistState::MakeAction(leader, OFFENSIVE_ESCAPE_FROM_PELOTON, {});
        Run(15);
        EXPECT_EQ(leader.Action(), OFFENSIVE_ESCAPE_FROM_PELOTON);
        return leader.Position().x - race->Peloton->GroupBegining();
    };
    EXPECT_GT(lead(0.3f), lead(0) + 2 * TileWidth());
}

TEST_F(RaceActions, CostLessWithABetterCard) {
    using Effects = PlayerRaceEffects;
    const std::pair<CyclistActionType, float Effects::*> CARDS[] = {
        {OFFENSIVE_ESCAPE_FROM_PELOTON, &Effects::ActionUpgrade_Escape_Energy},
        {SPRINTING_SPRINT_BEHIND_SOMEONE, &Effects::ActionUpgrade_SprintWithTeammate_Energy},
        {SPRINTING_ATTACK_WITH_TRAIN, &Effects::ActionUpgrade_CreateTrain_Energy},
        {GROUP_MAKE_A_PACELINE, &Effects::ActionUpgrade_Paceline_Energy},
        {GROUP_SLIPSTREAM, &Effects::ActionUpgrade_Slipstream_Energy}};
    for (const auto& [action, energy] : CARDS) {
        SCOPED_TRACE(int(action));
        const auto cost = [&](float saved) {
            RaceSetup setup = SampleRace(100101, 1, 7);
            setup.Effects.*energy = saved;
            Begin(std::move(setup));
            Cyclist& leader = *race->PlayerLeader;
            SendAhead(leader.Team, 20);
            CyclistState::MakeAction(leader, action, {.checkIfWholeTeamShouldDo = true});
            const float before = leader.VirtualEnergy();
            Run(3);
            EXPECT_EQ(leader.Action(), action);
            return before - leader.VirtualEnergy();
        };
        EXPECT_LT(cost(1.25f), cost(1));
    }
}

// On a flat stage a team may fall back in the peloton, and can play the card there, too.
TEST_F(RaceActions, EscapeFromAnywhereInThePeloton) {
    for (const float place : {0.0f, 0.45f, 0.55f, 1.0f}) { // from its end to its front
        SCOPED_TRACE(place);
        Begin(SampleRace(100101, 1, 7));
        Cyclist& leader = *race->PlayerLeader;
        const float start =
            Mix(race->Peloton->GroupEnding(), race->Peloton->GroupBegining(), place);
        for (Cyclist* rider : leader.Team.Cyclists)
            rider->SetPosition({start, rider->Position().y});
        Run(1.1f);
        leader.Team.ActionChosenByPlayer(OFFENSIVE_ESCAPE_FROM_PELOTON, leader, {});
        Run(20);
        EXPECT_EQ(leader.Action(), OFFENSIVE_ESCAPE_FROM_PELOTON);
        EXPECT_GT(leader.Position().x, race->Peloton->GroupBegining());
        for (Cyclist* rider : leader.Team.Cyclists) // and is caught again
            rider->SetPosition({race->Peloton->GroupEnding(), rider->Position().y});
        Run(1.1f);
        EXPECT_NE(leader.Action(), OFFENSIVE_ESCAPE_FROM_PELOTON);
    }
}

// Else a weak team would be exhausted when it leaves the peloton, and fall far behind uphill.
TEST_F(RaceActions, KeepTheirStrengthUntilAnEscapeIsOutOfThePeloton) {
    Team& team = race->PlayerTeam();
    const auto energy = [&team] {
        float sum = 0;
        for (const Cyclist* rider : team.Cyclists)
            sum += rider->VirtualEnergy();
        return sum;
    };
    for (Cyclist* rider : team.Cyclists) {
        rider->SetPosition({race->Peloton->GroupEnding(), rider->Position().y});
        rider->SetVirtualEnergy(5000);
    }
    Run(1.1f);
    const float rested = energy();
    EXPECT_GT(rested, 25000);
    team.ActionChosenByPlayer(OFFENSIVE_ESCAPE_FROM_PELOTON, *team.Leader, {});
    Run(3);
    EXPECT_EQ(team.Leader->Group(), race->Peloton);
    EXPECT_GE(energy(), rested);
}

// With a star for mountain points AUTO rides for the next summit, without one for the finish. A
// rider without energy recovers first, else he would come in last.
TEST_F(RaceActions, TakeAutoplayToTheNextGateThatWinsAStar) {
    constexpr std::int64_t CLIMBS = 100208;
    const auto begin = [&](bool hasStars) {
        RaceSetup setup = SampleRace(CLIMBS, 1, 7);
        setup.Autoplay = true;
        if (!hasStars)
            setup.Objectives = nullptr;
        race = std::make_unique<Race>(std::move(setup));
        Run(5);
    };
    const auto wait = [&] { Run(2.1f); };
    begin(true);
    const Gate* first = race->Map.MountainGates.front();
    Cyclist& climber = *race->PlayerLeader;
    EXPECT_EQ(race->CurrentlyFoughtObjective, FoughtObjective::MOUNTAIN_POINTS);
    EXPECT_EQ(climber.ExecutorStrategy()->Aims.Poi, first);
    climber.SetPosition({first->Position.x + 1, climber.Position().y});
    wait();
    EXPECT_EQ(climber.ExecutorStrategy()->Aims.Poi, race->Map.MountainGates[1]);

    for (const bool isEmpty : {false, true}) {
        begin(false);
        Cyclist& leader = *race->PlayerLeader;
        EXPECT_EQ(race->CurrentlyFoughtObjective, FoughtObjective::FINISH);
        const float length = race->Map.LengthInSceneValue;
        leader.SetPosition(
            {race->Map.FinishingLine->Position.x - 0.105f * length, leader.Position().y});
        leader.SetVirtualEnergy(isEmpty ? 1000 : 9000);
        wait();
        EXPECT_EQ(leader.Action() == OFFENSIVE_GIVE_ALL_YOU_HAVE, !isEmpty);
    }
}

TEST_F(RaceActions, GiveBoostersToThoseWhoStillRide) {
    for (const float ahead : {0.0f, 100.0f}) {
        RaceSetup setup = SampleRace(100101, 1, 7);
        setup.Boosters = {BoosterType::BOOSTER_TYPE_1_CANNONBALL};
        Begin(std::move(setup));
        Cyclist& leader = *race->PlayerLeader;
        race->CameraFollowedCyclist = &leader;
        leader.SetPosition({leader.Position().x + ahead, leader.Position().y});
        leader.Finished = true;
        race->Boosters.Start(BoosterType::BOOSTER_TYPE_1_CANNONBALL);
        const Cyclist* target =
            race->Boosters.TargetCyclist(BoosterType::BOOSTER_TYPE_1_CANNONBALL);
        ASSERT_TRUE(target) << ahead;
        EXPECT_NE(target, &leader);
    }
}

// The ally comes from another team, since the player's own riders help him already.
TEST_F(RaceActions, FindAnAllyAmongTheOthers) {
    RaceSetup setup = SampleRace(100101, 1, 7);
    setup.Boosters = {BoosterType::BOOSTER_TYPE_9_ALLIES};
    Begin(std::move(setup));
    std::ranges::stable_partition(race->Peloton->Cyclists, &Cyclist::IsPlayerCyclist);
    race->Boosters.Start(BoosterType::BOOSTER_TYPE_9_ALLIES);
    const Cyclist* ally = race->Boosters.TargetCyclist(BoosterType::BOOSTER_TYPE_9_ALLIES);
    ASSERT_TRUE(ally);
    EXPECT_FALSE(ally->IsPlayerCyclist);
}

TEST_F(RaceActions, SlowOthersDownMoreWithABooster) {
    const auto way = [&](BoosterType booster) { // of a group that one of the team slows down
        RaceSetup setup = SampleRace(100101, 1, 7);
        setup.Boosters = {booster};
        Begin(std::move(setup));
        SendAhead(Rivals(), 60);
        const Cyclist& rival = *Rivals().Leader;
        Cyclist& rider = *race->PlayerTeam().Cyclists.back();
        rider.SetPosition({rival.Group()->GroupEnding() - 3 * TileWidth(), 1});
        CyclistState::MakeAction(rider, OFFENSIVE_SLOW_DOWN_GROUP_AHEAD, {});
        Run(1.1f);
        EXPECT_TRUE(rival.Group()->IsGroupBeingSlowedDown);
        race->Boosters.Start(booster);
        const float start = rival.Position().x;
        Run(3);
        return rival.Position().x - start;
    };
    const float usual = way(BoosterType::NONE);
    EXPECT_LT(way(BoosterType::BOOSTER_TYPE_7_FLAT_TIRE), usual);
    EXPECT_LT(way(BoosterType::BOOSTER_TYPE_8_POLICEMAN), usual);
}

TEST_F(RaceActions, ClimbFasterWithABooster) {
    const auto way = [&](BoosterType booster) {
        RaceSetup setup = SampleRace(100205, 1, 7);
        setup.Boosters = {booster};
        Begin(std::move(setup), 1);
        int climb = 0;
        while (race->Map.GetRoadType(climb) != MapRoadType::HARD_ASC)
            ++climb;
        Cyclist& leader = *race->PlayerLeader;
        race->CameraFollowedCyclist = &leader;
        leader.SetPosition({float(climb) * TileWidth(), 1});
        Run(1.1f);
        race->Boosters.Start(booster);
        const float start = leader.Position().x;
        Run(3);
        return leader.Position().x - start;
    };
    EXPECT_GT(way(BoosterType::BOOSTER_TYPE_4_DANCER), way(BoosterType::NONE));
}

TEST_F(RaceActions, NeitherWaitNorHideInADuel) {
    RaceSetup duel = SampleRace(100101, 1, 7);
    duel.Mode = RaceMode::HEAD_TO_HEAD;
    Begin(std::move(duel));
    Cyclist& rider = *race->PlayerLeader;
    const std::shared_ptr<CyclistState> before = rider.State();
    CyclistState::MakeAction(rider, RECOVER_AWAIT_NEXT_GROUP, {.showNotifications = true});
    EXPECT_EQ(rider.State(), before);
    EXPECT_THAT(GetPossibleActions(rider), testing::Not(testing::Contains(GROUP_SLIPSTREAM)));
}

} // namespace

TEST(Objectives, DivideTheTeamsOfACompetition) {
    struct Case {
        EtapeSubType stage;
        int team;
        CyclistAIObjectiveType first;
    };
    using enum CyclistAIObjectiveType;
    const Case cases[] = {
        {EtapeSubType::NORMAL_FLAT, 0, WIN_BY_FINAL_SPRINT},
        {EtapeSubType::NORMAL_BUMPY, 1, FOCUS_ON_POINTS},
        {EtapeSubType::CLOBBERSTONE, 2, WIN_BY_FINAL_SPRINT},
        {EtapeSubType::NORMAL_MOUNTAIN, 2, WIN_BY_ESCAPE},
        {EtapeSubType::NORMAL_MOUNTAIN, 3, FOCUS_ON_MOUNTAIN_POINTS},
        {EtapeSubType::NORMAL_FLAT, -1, FOCUS_ON_POINTS}, // in no competition
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(int(c.stage) * 10 + c.team);
        EtapeStaticData stage;
        stage.SubType = c.stage;
        for (int type = 0; type < 4; ++type) {
            const CyclistAIObjectiveStaticData objective{CyclistAIObjectiveType(type), nullptr};
            if (objective.IsPossible(stage, c.team)) {
                EXPECT_EQ(objective.Type, c.first);
                break;
            }
        }
    }
}

} // namespace Kwy

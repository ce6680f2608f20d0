#include "data/RankingRules.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

using enum JerseyType;
using Order = std::vector<std::size_t>;

TEST(RankingRules, RanksRiders) {
    // Time, sprint points, mountain points, age.
    std::vector<RankedValues> riders = {
        {100, 5, 0, 30}, {90, 5, 3, 26}, {110, 9, 2, 25}, {95, 0, 7, 20}, {95, 2, 1, 22}};
    const CompetitionType velmarre = CompetitionType::VELMARRE_RULES_COMPETITION;
    EXPECT_EQ(RankingOrder(riders, TIME_RANKING_JERSEY, velmarre), (Order{1, 3, 4, 0, 2}));
    EXPECT_EQ(RankingOrder(riders, SPRINT_RANKING_JERSEY, velmarre), (Order{2, 1, 0, 4, 3}))
        << "of equal points the faster rider's count more";
    EXPECT_EQ(RankingOrder(riders, MOUNTAIN_RANKING_JERSEY, velmarre), (Order{3, 1, 2, 4, 0}));
    EXPECT_EQ(RankingOrder(riders, ADDITIONAL_RANKING_JERSEY, velmarre), (Order{3, 4, 2}))
        << "26 is too old";

    // The sums of places by time, sprint and mountain points: 1+2+2, 5+1+3, 3+4+4. Two riders lack
    // points of one kind.
    EXPECT_EQ(
        RankingOrder(riders, ADDITIONAL_RANKING_JERSEY, CompetitionType::OSTRANA_RULES_COMPETITION),
        (Order{1, 2, 4}));
    EXPECT_EQ(riders[1].CombinedPoints, 5);
    EXPECT_EQ(riders[0].CombinedPoints, -1);
}

TEST(RankingRules, GatesPayByPlace) {
    GatePointRules rules;
    EtapeGateTypeStaticData& points = rules[7];
    points.SprintIntermediate = {20, 10, 5};
    points.SprintFinishFlat = {50, 30};
    points.SprintFinishTimeTrial = {8};
    points.MountainCAT1 = {10, 8};
    points.BonusTimeOnArrival = {10, 6, 4};
    points.ShouldPointsBeDoubledForMountainGatesOnFinishLine = true;

    EtapeStaticData stage;
    stage.Type = EtapeType::ETAPE_NORMAL;
    EtapeGateStaticData sprint, finish, summit;
    sprint.Type = EtapeGateType::GATE_TYPE_INTERMEDIATE_SPRINT;
    finish.Type = EtapeGateType::GATE_TYPE_FINISH_LINE;
    finish.IsFinishLine = true;
    summit.Type = EtapeGateType::GATE_TYPE_MOUNTAIN_1;

    EXPECT_EQ(SprintPointForGate(stage, sprint, 2, rules, 7), 10);
    EXPECT_EQ(SprintPointForGate(stage, sprint, 4, rules, 7), 0);
    EXPECT_EQ(SprintPointForGate(stage, sprint, -1, rules, 7), 35) << "all that it gives";
    EXPECT_EQ(SprintPointForGate(stage, sprint, 1, rules, 8), 0) << "no such rules";
    EXPECT_EQ(SprintPointForGate(stage, finish, 1, rules, 7), 50);
    stage.Type = EtapeType::ETAPE_TIME_TRIAL;
    EXPECT_EQ(SprintPointForGate(stage, finish, 1, rules, 7), 8);
    stage.Type = EtapeType::ETAPE_TUTORIAL;
    EXPECT_EQ(SprintPointForGate(stage, finish, 1, rules, 7), 0);

    EXPECT_EQ(MountainPointForGate(summit, 1, rules, 7), 10);
    summit.IsFinishLine = true;
    EXPECT_EQ(MountainPointForGate(summit, 1, rules, 7), 20);
    EXPECT_EQ(MountainPointForGate(sprint, 1, rules, 7), 0);
    EXPECT_EQ(BonusTimeOnArrival(3, rules, 7), 4);
    EXPECT_EQ(BonusTimeOnArrival(4, rules, 7), 0);
}

} // namespace
} // namespace Kwy

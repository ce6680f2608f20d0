#include "data/ClanTables.h"
#include "events/CompetitionEventData.h"
#include "events/EventStar.h"
#include "multiplayer/MultiEventData.h"

#include <gtest/gtest.h>

namespace Kwy {
namespace {

TEST(EventRules, HuntsPayPlacesAndTiers) {
    PackEventStaticData hunt;
    hunt.TopXLevel1 = 3, hunt.TopXLevel1Points = 20;
    hunt.TopXLevel2 = 10, hunt.TopXLevel2Points = 10;
    const int places[][2] = {{1, 20}, {3, 20}, {4, 10}, {10, 10}, {11, 0}};
    for (const auto& [place, points] : places)
        EXPECT_EQ(hunt.GetPointsForRank(place), points) << place;
    hunt.TopXLevel1 = 0;
    EXPECT_EQ(hunt.GetPointsForRank(1), 10) << "the first band is switched off";

    hunt.RewardLevel1 = {40, "a"}, hunt.RewardLevel2 = {110, "b"};
    hunt.RewardLevel3 = {260, "c"}, hunt.RewardLevel4 = {480, "d"};
    const int scores[][2] = {{0, 0}, {39, 0}, {40, 1}, {110, 2}, {479, 3}, {9999, 4}};
    for (const auto& [score, tier] : scores)
        EXPECT_EQ(hunt.GetScoreTierReachedFromScore(score), tier) << score;
    EXPECT_EQ(hunt.GetPackReward(3)->RewardPackName, "d");
    EXPECT_FALSE(hunt.GetPackReward(4));
    EXPECT_FALSE(hunt.GetPackReward(-1));
}

TEST(EventRules, CupsPayTheFirstTierThatHoldsThePlace) {
    using enum JerseyType;
    CompetitionEventStaticData cup;
    cup.YellowJerseyCompRewards[0] = {1, 1, {{"C_SOFT", 500}, {"I_Cyclist_7", 1}}, 0};
    cup.YellowJerseyCompRewards[1] = {10, 2, {{"C_HARD", 2}}, 3};
    cup.GreenJerseyCompRewards[0] = {5, 1, {}, 6};
    const struct {
        int rank;
        JerseyType jersey;
        int tier;
    } cases[] = {{0, TIME_RANKING_JERSEY, 0},   {1, TIME_RANKING_JERSEY, 1},
                 {2, TIME_RANKING_JERSEY, 2},   {11, TIME_RANKING_JERSEY, 0},
                 {5, SPRINT_RANKING_JERSEY, 1}, {1, MOUNTAIN_RANKING_JERSEY, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(cup.GetRewardTier(c.rank, c.jersey), c.tier) << c.rank;
        if (c.rank > 0) // contests find the reward of a place in the same way
            EXPECT_EQ(FindTier(cup.RewardsOf(c.jersey), c.rank) != nullptr, c.tier > 0) << c.rank;
    }
    const auto prize = cup.GetJerseyRewardDataForRank(1, TIME_RANKING_JERSEY, 12);
    ASSERT_TRUE(prize);
    EXPECT_EQ(prize->reward.ValueOr("C_SOFT", 0), 6000u) << "amounts grow with the player's level";
    EXPECT_FALSE(cup.GetJerseyRewardDataForRank(0, TIME_RANKING_JERSEY, 12));
}

std::vector<EventBoard::Score> Scores(int from, int to) {
    std::vector<EventBoard::Score> scores;
    for (int rank = from; rank <= to; ++rank) {
        EventBoard::Score score;
        score.Rank = rank;
        score.ProfileId = std::to_string(rank);
        scores.push_back(score);
    }
    return scores;
}

TEST(EventRules, RankingsShowTheTopAndThePlayer) {
    const struct {
        int rank;
        std::vector<int> shown;
    } cases[] = {{10, {1, 2, 3, 8, 9, 10}}, {4, {1, 2, 3, 4, 5, 6}}, {1, {1, 2, 3, 4, 5, 6}}};
    for (const auto& c : cases) {
        const int first = std::max(1, c.rank - 2);
        std::vector<int> ranks;
        for (const EventBoard::Score& score : MergeScores(Scores(1, 6), Scores(first, first + 5)))
            ranks.push_back(*score.Rank);
        EXPECT_EQ(ranks, c.shown) << c.rank;
    }
    EXPECT_EQ(MergeScores(Scores(1, 2), Scores(1, 2)).size(), 2u);
}

TEST(EventRules, StarsRideAsTheFifthAndNeverTwice) {
    EXPECT_EQ(EventStar::TeamWith({1, 2, 3, 4, 5}, 9), (std::vector<int>{1, 2, 3, 4, 9}));
    EXPECT_EQ(EventStar::TeamWith({1, 9, 3, 4, 5}, 9), (std::vector<int>{1, 3, 4, 5, 9}));
}

} // namespace
} // namespace Kwy

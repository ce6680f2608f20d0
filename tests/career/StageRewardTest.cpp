#include "career/StageReward.h"

#include "ReachedStage.h"
#include "StartedGame.h"
#include "career/OpenResults.h"

namespace Kwy {
namespace {

TEST(StageReward, PaysTheFullRewardOfAStarOnce) {
    StartedGame game;
    const EtapeData& stage = *Career().GetCompetition(2, 1001)->EtapesDataList.front();
    const EtapeObjectivesStaticData& tables = stage.StaticData->ObjectivesStaticData;
    constexpr int ONCE[] = {7, 100, 200, 300}, AGAIN[] = {7, 10, 20, 30};
    for (std::size_t tier = 0; tier < OBJECTIVE_TIERS; ++tier) {
        *tables.FirstTryRewardsTiers[tier] = {.RewardSoftCurrencyDefault = ONCE[tier],
                                              .RewardSoftCurrencySeasonMulSeason2 = 2};
        *tables.RepeatTryRewardsTiers[tier] = {.RewardSoftCurrencyDefault = AGAIN[tier],
                                               .RewardSoftCurrencySeasonMulSeason2 = 2};
    }
    constexpr struct {
        int stars, before, coins;
    } CASES[] = {{0, 0, 7}, {0, 3, 7}, {2, 0, 300}, {2, 2, 30}, {3, 2, 330}, {1, 3, 10}};
    for (const auto& c : CASES)
        EXPECT_EQ(RewardForStars(stage, c.stars, c.before).coins, 2 * c.coins)
            << c.stars << " stars, " << c.before << " before";
}

// The game may restart after the video.
TEST(StageReward, StaysTheSameUntilAVideoRaisesIt) {
    StartedGame game;
    const CompetitionStatePtr race = ReachStage(1, 1001, 1);
    FinishStage(1, 1);
    const auto rewardNow = [&race] {
        OpenResult result = OpenResults::Next().value();
        return RewardForResult(result, race->EtapesDataList.front());
    };
    const StageReward first = rewardNow();
    ASSERT_GT(first.coins, 0);
    ASSERT_EQ(first.bikeParts.size(), 1u);
    for (const int factor : {1, 3}) {
        OpenResult result = OpenResults::Next().value();
        OpenResults::Raise(result, factor);
        const StageReward reward = rewardNow();
        EXPECT_EQ(reward.coins, factor * first.coins);
        EXPECT_EQ(reward.experience, first.experience);
        EXPECT_EQ(reward.bikeParts.front().Item, first.bikeParts.front().Item);
        EXPECT_EQ(reward.bikeParts.front().Quantity, factor * first.bikeParts.front().Quantity);
    }
}

} // namespace
} // namespace Kwy

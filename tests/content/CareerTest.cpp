#include "content/CareerWalk.h"
#include "content/ShippedGame.h"
#include "data/GameDataManager.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy {
namespace {

TEST(Career, CanBeWonStageAfterStageByASteadyPlayer) {
    ShippedGame game("2026-06-15 12:00:00Z");
    game.Load();
    const std::vector<CareerStep> steps = WalkCareer();
    std::size_t stages = 0;
    for (const CompetitionPtr& race : GameDataManager::Instance().CareerStaticData.Competitions)
        stages += race->EtapeStaticDataList.size();
    EXPECT_EQ(steps.size(), EtapeStaticData::SEASONS * stages);
    double tightest = 0; // with events, which help, but do not decide
    for (const CareerStep& step : steps) {
        tightest = std::max(tightest, step.ShareWithEvents());
        SCOPED_TRACE(CareerTable({step}));
        EXPECT_LE(step.Share(), 1); // never stuck, even without looking in for presents
        if (step.season > 1) {
            EXPECT_GE(step.Share(), 0.5);            // and never with coins but nothing to buy,
            EXPECT_GE(step.ShareWithDailies(), 0.4); // not even with the daily presents
        }
        EXPECT_LT(step.campShare, 0.85); // and other houses can be built too
        EXPECT_LE(step.buildingDays, step.trainingDays);
        EXPECT_GE(step.stars, step.starsNeeded);
        const bool isFirstRace = step.season == 1 && step.competition == 1; // made for newcomers
        EXPECT_GE(step.speedRatio, isFirstRace ? 0.65 : 0.7);
        EXPECT_LE(step.speedRatio, 1.2);
    }
    EXPECT_GE(tightest, 0.35);
    EXPECT_LE(tightest, 0.9);
}

} // namespace
} // namespace Kwy

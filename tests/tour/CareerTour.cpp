#include "career/CareerStateData.h"
#include "career/ReachedStage.h"
#include "engine/Tour.h"
#include "menu/KWYScreenManager.h"

// The way from the hub to a stage, in a career whose first race is half ridden.

using namespace Kwy;

TOUR_STEP("career", 82) {
    CareerStateData& career = Career();
    CompetitionStateData& race = *career.GetCompetition(1, 1001);
    for (std::size_t stage = 0; stage < 3; ++stage)
        race.StageObjectives[stage]->UpdateObjectives(int(4 * stage) + 1, 40, 20);
    career.SelectedSeason = 1;
    career.SelectedCompetition = 1001;
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    co_await tour.Tap("careerButton");
    co_await tour.Frames(90);
}

TOUR_STEP("career-rewards", 83) {
    co_await tour.Tap("rewardsButton");
    co_await tour.Frames(60);
}

TOUR_STEP("career-stages", 84) {
    co_await tour.Tap("mainParent");
    co_await tour.Frames(90);
}

TOUR_STEP("career-stage-team", 85) {
    co_await tour.Tap("startButton");
    co_await tour.Frames(120);
}

TOUR_STEP("career-rankings", 86) {
    co_await tour.Tap("rankingButton");
    co_await tour.Frames(120);
}

TOUR_STEP("career-season-2", 87) {
    ReachStage(2, 1003, 5, 2);
    Career().GetCompetition(2, 1002)->RewardsClaimed = false;
    co_await tour.Scene("MainMenu");
    co_await tour.Frames(60);
    co_await tour.Tap("careerButton");
    co_await tour.Frames(90);
}

TOUR_STEP("career-stage-details", 88) {
    ReachStage(1, 1001, 1); // which the steps after this one expect
    KWYScreenManager::Instance()->ToStage();
    co_await tour.Frames(60);
    co_await tour.Tap("topology");
    co_await tour.Frames(60);
}

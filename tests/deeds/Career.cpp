#include "deeds/Deeds.h"

#include "career/CareerResultsPopup.h"
#include "career/ReachedStage.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

void RideAStage(DeedGame&) {
    ReachStage(1, 1001, 5, 3);
    FinishStage(8);
}

void TakeResult(DeedGame& game) {
    CareerResultsPopup::ShowNext();
    game.Step(2);
    ModalManager::Find<CareerResultsPopup>("CareerResultsPopup")->CustomClose();
}
void TakeResultWithVideo(DeedGame& game) {
    CareerResultsPopup::ShowNext();
    game.Step(2);
    const auto popup = ModalManager::Find<CareerResultsPopup>("CareerResultsPopup");
    popup->OnRewardedVideoWatched();
    game.Step(1);
    popup->CustomClose();
}

CompetitionStateData& SpringTour() {
    return *Career().GetCompetition(1, 1002);
}
void FinishATour(DeedGame&) {
    ReachStage(1, 1003, 1, 3);
    SpringTour().RewardsClaimed = false;
    SpringTour().SaveDynamicData({}, true);
}
void TakeToursReward(DeedGame& game) {
    KWYScreenManager::Instance()->ToMainHub();
    game.Step(1);
    game.Tap("careerButton");
    game.Step(1);
    game.Tap("rewardsButton");
    game.Step(1);
    game.Tap("claimButton");
}

const DeedRows CAREER{
    {"result of a stage", RideAStage, TakeResult},
    {"result with its video", RideAStage, TakeResultWithVideo},
    {"finished tour", FinishATour, TakeToursReward},
};

} // namespace
} // namespace Kwy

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

template <bool WITH_VIDEO>
void TakeResult(DeedGame& game) {
    CareerResultsPopup::ShowNext();
    TakeRacesPay(game, WITH_VIDEO);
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
    {"result of a stage", RideAStage, TakeResult<false>},
    {"result with its video", RideAStage, TakeResult<true>},
    {"finished tour", FinishATour, TakeToursReward},
};

} // namespace
} // namespace Kwy

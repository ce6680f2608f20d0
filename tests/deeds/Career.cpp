#include "deeds/Deeds.h"

#include "career/CareerResultsPopup.h"
#include "career/CareerScreen.h"
#include "career/CompetitionStepCardView.h"
#include "career/ReachedStage.h"
#include "player/PlayerStateData.h"

namespace Kwy {
namespace {

// Rides the last stage of a race, which ends it.
void RideLastStage(const CompetitionStateData& race) {
    ReachStage(race.SeasonNumber, race.StaticData->CompetitionId, int(race.StageObjectives.size()),
               3);
    FinishStage(8);
}
void RideAStage(DeedGame&) {
    RideLastStage(*Career().GetCompetition(1, 1001));
}
void EndCareer(DeedGame&) {
    RideLastStage(*Career().CompetitionStateDataList.back().back());
}

template <bool WITH_VIDEO>
void TakeResult(DeedGame& game) {
    CareerResultsPopup::ShowNext();
    TakeRacesPay(game, WITH_VIDEO);
}

// Ends this race, and opens the next. The reward is not taken yet.
void Finish(CompetitionStateData& race) {
    const CompetitionStateData& next =
        *Career().FindNextCompetition(race.SeasonNumber, race.StaticData->CompetitionId);
    ReachStage(next.SeasonNumber, next.StaticData->CompetitionId, 1, 3);
    race.RewardsClaimed = false;
    race.SaveDynamicData();
}
void FinishATour(DeedGame&) {
    Finish(*Career().GetCompetition(1, 1002));
}
void FinishASeason(DeedGame&) {
    Finish(*Career().CompetitionStateDataList.front().back());
}

void TakeToursReward(DeedGame& game) {
    KWYScreenManager::Instance()->ToMainHub();
    game.TapInTurn({"careerButton"});
    game.Step(1);
    for (const auto& season : Career().CompetitionStateDataList)
        for (const CompetitionStatePtr& race : season)
            if (IsClaimable(race)) {
                CareerScreen& screen = *game.TheApp().FindAll<CareerScreen>().front();
                screen.TappedSeasonButton(race->SeasonNumber);
                screen.GoToStep(race->StaticData->Order, true);
            }
    game.TapInTurn({"rewardsButton", "claimButton"});
}

const DeedRows CAREER{
    {"result of a stage", RideAStage, TakeResult<false>, Comes::ONCE},
    {"result with its video", RideAStage, TakeResult<true>, Comes::ONCE},
    {"finished tour", FinishATour, TakeToursReward, Comes::ONCE},
    {"finished season", FinishASeason, TakeToursReward, Comes::ONCE},
    {"career's last result", EndCareer, TakeResult<false>, Comes::ONCE},
    {"career's last result with its video", EndCareer, TakeResult<true>, Comes::ONCE},
    {"finished career", After<EndCareer, TakeResult<false>>, TakeToursReward, Comes::ONCE},
};

} // namespace
} // namespace Kwy

#pragma once

#include "base/PerRun.h"
#include "career/EtapeData.h"
#include "career/OpenResults.h"
#include "career/PaidResultPopup.h"
#include "career/StageReward.h"

#include <cstdint>
#include <vector>

namespace Kwy {

class RankingController;
class ResultScreenRewardObject;
class SingleObjectiveController;
class StarView;

// What a stage of the career has brought: the stars of the last run, and what it pays. CONTINUE
// notes what it pays as owed, so it is paid later if the backend does not answer now.
class CareerResultsPopup : public PaidResultPopup {
public:
    static constexpr const char* FILE = "CareerResultsPopupModal";

    // Whether the last race was the first one in which the player finished its stage.
    static inline const PerRun<bool> PlayingFirstTimeAnalytics;
    static void SendCareerStageAnalytics(std::int64_t etapeId, bool start, bool firstTry, int stars,
                                         bool quit);

    // Opens with the next result that the player has not seen, over any screen. Does nothing if
    // there is none.
    static void ShowNext();
    void Setup(const EtapeDataPtr& etapeData, const OpenResult& openResult);
    EtapeDataPtr EtapeData() const { return etapeData; }

    void CustomClose() override;
    void OnRewardedVideoWatched() override; // raises coins and parts once
    void FullRankingsButtonTapped();
    void CloseFullRankingsButtonTapped();

protected:
    void Wire(Wiring& w) override;
    void GoBack() override;
    void GiveResultRewards() override;
    void RewardsArrived() override;
    void Finish() override;

private:
    std::string Advice() const; // after a stage without all of its stars
    void ShowObjectives(const EtapeObjectivesData& run);
    void SetupRewards(bool withAnimation);
    void ShowEndOfTour(CompetitionStateData& race);

    void FlyRewards();
    void LeaveCompetition(const CompetitionStateData& finished);

    Ref<Image> fade;
    Ref<Text> stageLabel, titleLabel, helpLabel;
    Ref<Text> titleAchieved;
    Ref<Object> titleFailed, rays;
    std::vector<Ref<StarView>> stageObjectiveAchievedStars, stageObjectiveAchievedIcons;
    std::vector<Ref<SingleObjectiveController>> stageObjectives;
    Ref<ResultScreenRewardObject> softReward, softFromMerchShopReward, softFromTechReward, xpReward,
        bikePartReward;
    Ref<Object> softParticleTarget, xpParticleTarget, bikePartsParticleTarget;
    Ref<Object> fullRankingsButton, rankingsPanel, confetti;
    Ref<Text> rankingsLabel;
    Ref<RankingController> rankingController; // created when it is first shown

    EtapeDataPtr etapeData;
    OpenResult result;
    StageReward reward;
    bool objectiveMet = false, endOfCompetition = false;
    // The race that this popup leaves once the player has seen all results.
    std::shared_ptr<CompetitionStateData> finishedTour;
};

} // namespace Kwy

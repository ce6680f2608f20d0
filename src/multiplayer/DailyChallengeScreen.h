#pragma once

#include "ui/AbstractScreen.h"

#include <memory>

namespace Kwy {

class BoardList;
class DailyChallengeData;
class EventSteps;
class JerseyTiers;
class RankingDetailContainer;

// The challenge of the day: who has won how often, what it pays, and the way to the start line.
class DailyChallengeScreen : public AbstractScreen {
public:
    void TransitionIn() override;
    void OnLaunchStage();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    std::shared_ptr<DailyChallengeData> Record() const;
    void Read();
    void ShowChallenge();
    void ShowRanking();
    void ShowTimeLeft();
    void OnRewardClaim();

    Ref<JerseyTiers> tiers;
    Ref<BoardList> ranking;
    Ref<RankingDetailContainer> playerRank;
    Ref<Text> competitionName, timeLeftLabel, totalPartsLabel, staminaCostLabel;
    Ref<Object> startStageLock, loadingIndicator;
    Ref<EventSteps> steps;
    bool isReading = false;
    float readAgainIn = 0, clockTimer = 0; // seconds
};

} // namespace Kwy

#pragma once

#include "multiplayer/ContestScreen.h"

#include <memory>

namespace Kwy {

class DailyChallengeData;
class EventSteps;
class JerseyTiers;

// The challenge of the day: who has won how often, what it pays, and the way to the start line.
class DailyChallengeScreen : public ContestScreen {
public:
    void TransitionIn() override;
    void OnLaunchStage();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    bool LacksPlace() const override;
    void FetchPlaces(Callback<> read) override;
    void PlacesRead() override;

private:
    std::shared_ptr<DailyChallengeData> Record() const;
    void ShowChallenge();
    void ShowTimeLeft();
    void OnRewardClaim();

    Ref<JerseyTiers> tiers;
    Ref<Text> competitionName, timeLeftLabel, totalPartsLabel, staminaCostLabel;
    Ref<Object> startStageLock;
    Ref<EventSteps> steps;
    float clockTimer = 0; // seconds
};

} // namespace Kwy

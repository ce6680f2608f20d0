#pragma once

#include "multiplayer/ContestScreen.h"

#include <memory>

namespace Kwy {

class DailyChallengeData;
class JerseyTiers;

// The challenge of the day: who has won how many races, the rewards, and the start button.
class DailyChallengeScreen : public ContestScreen {
public:
    void TransitionIn() override;
    void OnLaunchStage();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    std::string_view Section() const override;
    void ShowContest() override;
    bool LacksPlace() const override;
    void PlacesRead() override;
    void ShowRaces() override;

private:
    std::shared_ptr<DailyChallengeData> Record() const;
    void ShowTimeLeft();

    Ref<JerseyTiers> tiers;
    Ref<Text> competitionName, timeLeftLabel, totalPartsLabel, staminaCostLabel;
    Ref<Object> startStageLock;
    float clockTimer = 0; // seconds
};

} // namespace Kwy

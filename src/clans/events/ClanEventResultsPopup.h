#pragma once

#include "ui/AbstractModalController.h"

#include <optional>
#include <vector>

namespace Kwy {

class CyclistCardView;
struct ClanEventStageRewards;

// What a race for the clan has brought. It stands in the player's record until he has taken it, so
// it opens again after a game that died.
class ClanEventResultsPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "ClanEventResultsPopupModal";
    void Setup();
    void CustomClose(); // the button: pays
    void OnWatchRewardedVideo();
    void OnRewardedVideoWatched(); // money and parts become more, once

protected:
    void Wire(Wiring& w) override;

private:
    static std::optional<ClanEventStageRewards> Rewards();
    void ShowRewards();
    void GiveResultRewards(const ClanEventStageRewards& rewards);
    bool FlyRewards(const ClanEventStageRewards& rewards); // false: there is none
    void Finish();

    Ref<Text> title, buttonLabel;
    Ref<Object> titleWon, titleLost, lostHint, rays;
    std::vector<Ref<CyclistCardView>> riders;
    Ref<Text> pointsReward, coinsReward, cashReward, xpReward, partsReward;
    Ref<Object> rewardedAdButton, nextStageButton;
    Ref<Object> clanPointsParticleTarget, softParticleTarget, hardParticleTarget, xpParticleTarget,
        bikePartsParticleTarget; // the counters that the rewards fly to
    Ref<Text> rewardedAdMultiplierLabel;
    bool continueClicked = false;
};

} // namespace Kwy

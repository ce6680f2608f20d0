#pragma once

#include "career/PaidResultPopup.h"

#include <optional>
#include <vector>

namespace Kwy {

class CyclistCardView;
struct ClanEventStageRewards;

// What a race for the clan has brought. It is in the player's record until he has taken it, so it
// opens again after a game that died.
class ClanEventResultsPopup : public VideoRewardPopup {
public:
    static constexpr const char* FILE = "ClanEventResultsPopupModal";
    void Setup();
    void OnRewardedVideoWatched() override; // raises money and parts once

protected:
    void Wire(Wiring& w) override;
    void GiveResultRewards() override;

private:
    static std::optional<ClanEventStageRewards> Rewards();
    void ShowRewards();
    void Pay(const ClanEventStageRewards& rewards);
    bool FlyRewards(const ClanEventStageRewards& rewards); // false: there are no rewards
    void Finish();

    Ref<Text> title, buttonLabel;
    Ref<Object> titleWon, titleLost, lostHint, rays;
    std::vector<Ref<CyclistCardView>> riders;
    Ref<Text> pointsReward, coinsReward, cashReward, xpReward, partsReward;
    Ref<Object> nextStageButton;
    Ref<Object> clanPointsParticleTarget, softParticleTarget, hardParticleTarget, xpParticleTarget,
        bikePartsParticleTarget; // the counters to which the rewards fly
};

} // namespace Kwy

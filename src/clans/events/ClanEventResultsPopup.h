#pragma once

#include "ui/AbstractModalController.h"

#include <vector>

namespace Kwy {

class CyclistCardView;
struct ClanEventStageRewards;

// What a race for the clan has brought. It stands in the player's record until he has taken it, so
// it opens again after a game that died.
class ClanEventResultsPopup : public AbstractModalController {
public:
    void Setup();
    void CustomClose(); // the button: pays

protected:
    void Wire(Wiring& w) override;

private:
    const ClanEventStageRewards* Rewards() const;

    Ref<Text> title, buttonLabel;
    Ref<Object> titleWon, titleLost, rays;
    std::vector<Ref<CyclistCardView>> riders;
    Ref<Text> pointsReward, coinsReward, cashReward, xpReward, partsReward;
};

} // namespace Kwy

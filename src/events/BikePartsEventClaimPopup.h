#pragma once

#include "data/BikePartItemReward.h"
#include "ui/AbstractModalController.h"

#include <string>
#include <vector>

namespace Kwy {

class BikePartRewardViewWithLevel;

// The rewards of a workshop: up to six kinds of parts, coins and cash.
class BikePartsEventClaimPopup : public AbstractModalController {
public:
    static constexpr const char* FILE = "BikePartsEventClaimModal";
    void Setup(const std::string& titleId, const std::vector<BikePartItemReward>& parts,
               int softReward, int hardReward); // also opens it

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> titleLabel, softRewardLabel, hardRewardLabel;
    Ref<Object> softRewardParent, hardRewardParent;
    std::vector<Ref<Object>> bikeRewardParents; // rows of parts
    std::vector<Ref<BikePartRewardViewWithLevel>> bikeRewardsElements;
};

} // namespace Kwy

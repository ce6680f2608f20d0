#pragma once

#include "data/RiderTables.h"
#include "ui/AbstractModalController.h"

#include <string>

namespace Kwy {

class CyclistCardView;

// Shows a rider as a reward: one who can be won, or one who has just joined the team.
class SpecialEventCyclistRewardInfoModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "SpecialEventCyclistRewardInfoModal";
    void Setup(const CyclistPtr& rider, bool isGiven); // opens the popup, unless `rider` is none
    // Shows the rider with training, and with other texts.
    void SetTrainedRiderState(const std::string& title, const std::string& description,
                              int trainingLevel);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> titleLabel, descriptionLabel;
    Ref<CyclistCardView> card;
    Ref<Object> rays;
};

} // namespace Kwy

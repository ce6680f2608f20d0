#pragma once

#include "data/RiderTables.h"
#include "ui/AbstractModalController.h"

#include <string>

namespace Kwy {

class CyclistCardView;

// A rider as a reward: one who can be won, or who has just joined the team.
class SpecialEventCyclistRewardInfoModal : public AbstractModalController {
public:
    static constexpr const char* FILE = "SpecialEventCyclistRewardInfoModal";
    void Setup(const CyclistPtr& rider, bool isGiven); // opens it; nothing happens without a rider
    // Shows him trained, with other words.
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

#pragma once

#include "team/CyclistData.h"
#include "ui/AbstractModalController.h"

namespace Kwy {

class CyclistCardView;

// Shows the rider who leaves and the one who comes side by side, before the change is made.
class ChangeCardsModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "ChangeCardsModal";
    void setData(const CyclistDataPtr& incoming, const CyclistDataPtr& outgoing);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<CyclistCardView> current, toChange;
};

} // namespace Kwy

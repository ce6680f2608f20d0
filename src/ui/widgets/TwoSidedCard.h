#pragma once

#include "engine/Component.h"
#include "engine/Motion.h"

namespace Kwy {

// A card with something on its back, one side shown at a time.
class TwoSidedCard : public Component {
public:
    void Turn(bool toBack); // with an animation
    void ShowFrontAtOnce(); // without one

protected:
    void Wire(Wiring& w) override;

private:
    void Swap();
    Ref<Object> front, back;
    Sequence turning;
    bool showsBack = false;
};

} // namespace Kwy

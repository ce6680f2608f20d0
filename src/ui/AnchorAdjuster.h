#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Moves an anchor a tiny bit each time it is shown, right and left in turn, for layouts that only
// follow a change.
class AnchorAdjuster : public Component {
public:
    Ref<Object> rectTransform;

protected:
    void Wire(Wiring& w) override;
    void OnEnable() override { toUpdate = true; }
    void OnUpdate() override;
    void Nudge();

private:
    bool directionFlag = false, toUpdate = false;
};

// The same every two seconds.
class AnchorAdjusterForcefull : public AnchorAdjuster {
protected:
    void OnUpdate() override;

private:
    float updateTimer = 2;
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Covers an event's window until the player has reached the level for it, and shows that level.
class EventsLockOverlay : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> lockLabel; // on the panel, which is hidden later
    float lockUpdateTimer = 0;
};

} // namespace Kwy

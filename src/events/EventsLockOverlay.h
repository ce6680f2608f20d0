#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// Covers an event's window until the player's level lets him ride there, and says which it takes.
class EventsLockOverlay : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> lockLabel; // on the panel that is shown or hidden
    float lockUpdateTimer = 0;
};

} // namespace Kwy

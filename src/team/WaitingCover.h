#pragma once

#include "engine/Component.h"

namespace Kwy {

// Takes the taps of a screen while a request runs, and after a moment shows the waiting popup. It
// gives up with that popup, which errors close, or after half a minute without an answer.
class WaitingCover : public Component {
public:
    void Show(bool show);
    // For taps whose price depends on the time, which is unknown right after a pause. The tap waits
    // for it as for any answer, and is dropped when the player has left the screen or waited too
    // long.
    void TapAtKnownTime(Callback<> tap);

protected:
    void OnUpdate() override;

private:
    Task WaitForTime(Callback<> tap);

    float seconds = 0;
    bool hasWheel = false;
};

} // namespace Kwy

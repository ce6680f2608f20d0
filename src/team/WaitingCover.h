#pragma once

#include "engine/Component.h"

namespace Kwy {

// Takes the taps of a screen while a request runs. What takes longer also gets the wheel of the
// waiting popup. Whoever reports an error hides that one, and an answer may never come: the screen
// stays usable.
class WaitingCover : public Component {
public:
    void Show(bool show);
    // Right after a pause nobody knows the time, nor what an early end costs. A tap waits for it as
    // for any answer, and is forgotten when the player has given up or left the screen.
    void TapAtKnownTime(Callback<> tap);

protected:
    void OnUpdate() override;

private:
    Task WaitForTime(Callback<> tap);

    float seconds = 0;
    bool hasWheel = false;
};

} // namespace Kwy

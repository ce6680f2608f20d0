#pragma once

#include "engine/Component.h"

namespace Kwy {

// Takes the taps of a screen while a request runs. What takes longer also gets the wheel of the
// waiting popup. Whoever reports an error hides that one, and an answer may never come: the screen
// stays usable.
class WaitingCover : public Component {
public:
    void Show(bool show);

protected:
    void OnUpdate() override;

private:
    float seconds = 0;
    bool hasWheel = false;
};

} // namespace Kwy

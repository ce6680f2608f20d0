#pragma once

#include "engine/Component.h"
#include "race/engine/SampleRace.h"

namespace Kwy {

// A way to look on at a race without a career: opens one as soon as the tables are there.
class RaceDoor : public Component {
public:
    // Before the scene is loaded. The race waits for the player, or begins at once.
    static void Choose(const RaceChoice& choice, bool startsAtOnce = false);

protected:
    void OnUpdate() override;
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "race/setup/SampleRace.h"

namespace Kwy {

// Shows a race without a career, as soon as the tables are loaded.
class SampleRaceStarter : public Component {
public:
    // Call it before the scene is loaded. The race waits for the player, or begins at once.
    static void Choose(const RaceChoice& choice, bool startsAtOnce = false);

protected:
    void OnUpdate() override;
};

} // namespace Kwy

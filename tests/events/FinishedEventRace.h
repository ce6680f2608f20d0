#pragma once

#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"

#include <string_view>

namespace Kwy {

// Changes the player's records as a race against others does, from its launch to its end, without
// riding it.
inline void FinishEventRace(std::string_view section, const EventOutcome& outcome) {
    MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    Value note;
    if (mode->count)
        mode->count(state, 1, note);
    mode->finished(state, outcome);
}

} // namespace Kwy

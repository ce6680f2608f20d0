#pragma once

#include "multiplayer/MultiplayerMode.h"
#include "player/MultiplayerStateData.h"

#include <string_view>

namespace Kwy {

// What a race against others does with the player's records, from its launch to its end, without
// being ridden.
inline void FinishEventRace(std::string_view section, const EventOutcome& outcome) {
    MultiplayerStateData& state = MultiplayerState();
    const MultiplayerMode* mode = FindMultiplayerMode(section);
    Value note;
    if (mode->count)
        mode->count(state, 1, note);
    mode->finished(state, outcome);
}

} // namespace Kwy

#pragma once

#include "data/Kinds.h"

#include <vector>

namespace Kwy {

class Cyclist;

// What the player may order right now, for his cards.
std::vector<CyclistActionType> GetPossibleActions(Cyclist& cyclist);
// Whether an offered action will not be there much longer.
bool CanActionBeImpossibleSoon(const Cyclist& leader, CyclistActionType action);

// Whether a card may be dropped on this rider.
bool CanCyclistSprint(const Cyclist& cyclist);
bool CanCyclistEscape(const Cyclist& cyclist);
bool CanCyclistAwait(const Cyclist& cyclist);

} // namespace Kwy

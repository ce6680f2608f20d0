#pragma once

#include "engine/Ref.h"

#include <cstddef>
#include <memory>

namespace Kwy {

class CompetitionStateData;

// The night after a stage: the player's riders get back energy, point by point, while he looks at
// them. It goes on when he looks elsewhere, and is over before he rides again.
class EnergyRefill {
public:
    // Does nothing while one runs, or when nobody has ridden since the last one. The callback names
    // each rider who has got a point, by his place.
    static void Begin(const std::shared_ptr<CompetitionStateData>& race,
                      Callback<void(std::size_t)> refilled);
    static void End(); // at once, with all that is still to come
};

} // namespace Kwy

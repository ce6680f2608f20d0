#pragma once

#include "engine/Ref.h"

#include <cstddef>
#include <memory>

namespace Kwy {

class CompetitionStateData;

// The rest after a stage: the player's riders get energy back, point by point, while he watches. It
// goes on when he opens another page, and ends before the next stage.
class EnergyRefill {
public:
    // Does nothing while a refill of this race runs, or if there was no stage since the last one.
    // The callback gets the position of each rider who has got a point.
    static void Begin(const std::shared_ptr<CompetitionStateData>& race,
                      Callback<void(std::size_t)> refilled);
    static void End(); // gives at once all energy that is still missing
};

} // namespace Kwy

#pragma once

#include "base/PerRun.h"
#include "data/Kinds.h"

#include <optional>

namespace Kwy {

// The part that the player's bike needs next. Set it before leading him to the clan's market, which
// then opens with the tab of this part.
struct HighlightedPart {
    BikePartType type = BikePartType::PEDAL;
    LeagueCategory rarity = LeagueCategory::BRONZE;
    int stars = 1;
};
inline const PerRun<std::optional<HighlightedPart>> highlightedClanPart;

} // namespace Kwy

#pragma once

#include "backend/model/ItemsCollection.h"
#include "data/BikePartItemReward.h"

#include <string>
#include <vector>

namespace Kwy {

// For analytics: goods that the player has gained, and what for.
void ReportGained(const ItemsCollection& items, const std::string& category);
// For analytics: how many of these parts the player has by now.
void ReportPartsOwned(const std::vector<BikePartItemReward>& parts);

} // namespace Kwy

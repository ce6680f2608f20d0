#pragma once

#include "data/Kinds.h"

#include <string>

namespace Kwy {

std::string RarityName(LeagueCategory rarity);
const char* RarityKey(LeagueCategory rarity); // "GOLD", for text ids and reports
// The name of a rarity's icon.
std::string RarityIcon(LeagueCategory rarity);

} // namespace Kwy

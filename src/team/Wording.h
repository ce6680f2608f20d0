#pragma once

#include "data/Kinds.h"

#include <string>

namespace Kwy {

std::string RarityName(LeagueCategory rarity);
const char* RarityKey(LeagueCategory rarity); // "GOLD", in ids and reports
// The emblem of a rarity, a picture of the icons.
std::string RarityIcon(LeagueCategory rarity);

} // namespace Kwy

#pragma once

#include "data/Kinds.h"

#include <string>
#include <vector>

namespace Kwy {

// A text of the player's language with its places {1}, {2} ... filled.
std::string Localized(const std::string& id, const std::vector<std::string>& values);
std::string RarityName(LeagueCategory rarity);
const char* RarityKey(LeagueCategory rarity); // "GOLD", in ids and reports
// The emblem of a rarity, a picture of the icons.
std::string RarityIcon(LeagueCategory rarity);

} // namespace Kwy

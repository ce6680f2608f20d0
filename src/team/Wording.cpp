#include "team/Wording.h"

#include "base/Texts.h"
#include "data/LocalizationManager.h"

#include <algorithm>

namespace Kwy {

constexpr const char* RARITIES[LEAGUE_CATEGORIES] = {"ANY",      "BRONZE",  "SILVER", "GOLD",
                                                     "PLATINUM", "DIAMOND", "MASTER"};

static int Known(LeagueCategory rarity) {
    return std::clamp(int(rarity), int(LeagueCategory::BRONZE), int(LeagueCategory::MASTER));
}

const char* RarityKey(LeagueCategory rarity) {
    return RARITIES[rarity == LeagueCategory::ANY ? 0 : Known(rarity)];
}

std::string RarityName(LeagueCategory rarity) {
    return Localized(std::string("ID_") + RARITIES[Known(rarity)]);
}

std::string RarityIcon(LeagueCategory rarity) {
    const int number = Known(rarity);
    return "icons/rarity-" + std::to_string(number) + "-" + LowerCase(RARITIES[number]);
}

} // namespace Kwy

#pragma once

#include "data/BikeTables.h"
#include "data/InventoryItem.h"

#include <set>
#include <vector>

namespace Kwy {

// In percent; 0 if the pack never has it.
int ChanceOf(const ShopPackItem& pack, LeagueCategory rarity);
int ChanceOf(const ShopPackItem& pack, CyclistType speciality);

// The lowest or the highest rarity in a pack, or the next one after it.
LeagueCategory GetPossibleRarity(const ShopPackItem& pack, bool getHighestRarity,
                                 bool secondRarity);
inline LeagueCategory LowestRarity(const ShopPackItem& pack) {
    return GetPossibleRarity(pack, false, false);
}
inline LeagueCategory SecondLowestRarity(const ShopPackItem& pack) {
    return GetPossibleRarity(pack, false, true);
}
inline LeagueCategory HighestRarity(const ShopPackItem& pack) {
    return GetPossibleRarity(pack, true, false);
}

// How many of the player's riders or bikes have at least this rarity.
int CountOwned(LeagueCategory atLeast, bool bikes);

// Whether the player has come far enough to be shown this pack.
bool ConditionsMet(const ShopPackItem& pack, bool isPreviousPackAvailable);

// The riders whom the player has, or is owed.
std::set<int> RidersOfPlayer();
// The riders in his running offers. Defined in shop/offers.
std::vector<int> RidersOnOffer();

// The riders whom the player can still win: all in the shop, except the ones above. Cards and draws
// use the same list, so that no player pays for a pack without a rider for him.
std::vector<CyclistPtr> RidersToWin();
std::vector<CyclistPtr> RidersToWin(const ShopPackItem& pack);
bool HasSignedAll(const ShopPackItem& pack); // riders in his offers don't count as signed

} // namespace Kwy

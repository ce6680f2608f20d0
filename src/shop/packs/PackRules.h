#pragma once

#include "data/BikeTables.h"
#include "data/InventoryItem.h"

#include <set>
#include <vector>

namespace Kwy {

// In percent; 0 for what it never holds.
int ChanceOf(const ShopPackItem& pack, LeagueCategory rarity);
int ChanceOf(const ShopPackItem& pack, CyclistType speciality);

// The lowest or the highest rarity in a pack, or the one next to it.
LeagueCategory GetPossibleRarity(const ShopPackItem& pack, bool getHighestRarity,
                                 bool secondRarity);

// How many of the player's riders or bikes are of this rarity or a better one.
int CountOwned(LeagueCategory atLeast, bool bikes);

// Whether the player has come far enough to be shown this pack.
bool ConditionsMet(const ShopPackItem& pack, bool isPreviousPackAvailable);

// Those whom the player has, or is owed.
std::set<int> RidersOfPlayer();
// Those who wait for him in a running offer. The offers know them.
std::vector<int> RidersOnOffer();

// Whom the player can still win: nobody of these. Cards and draws go by the same list, so nobody
// pays for a pack that can give him no rider.
std::vector<CyclistPtr> RidersToWin();
std::vector<CyclistPtr> RidersToWin(const ShopPackItem& pack);
bool HasSignedAll(const ShopPackItem& pack); // also those whom an offer holds back

} // namespace Kwy

#pragma once

#include "base/PerRun.h"
#include "clans/ClanTypes.h"

namespace Kwy {

// The player's last search. Without a filter the list shows clans that have room.
inline const PerRun<ClanBriefFilter> clanFilter;

// The country that the player has last chosen, for a search or for a new clan.
inline const PerRun<std::string> chosenLocation;
std::string ChosenLocation();

} // namespace Kwy

#pragma once

#include "base/PerRun.h"
#include "clans/ClanTypes.h"

namespace Kwy {

// What the player has last looked for. Without a filter the list shows clans that have room.
inline const PerRun<ClanBriefFilter> clanFilter;

// The country that he has last chosen, for clans to find as for one to found.
inline const PerRun<std::string> chosenLocation;
std::string ChosenLocation();

} // namespace Kwy

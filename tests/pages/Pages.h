#pragma once

#include "deeds/Deeds.h"

#include <functional>
#include <set>
#include <string>
#include <vector>

namespace Kwy {

// The pages of the menu, and what may happen while the player is elsewhere. When he comes back to a
// page, it must say the same as after a restart, not what was true when he last looked.
struct Page {
    std::string name;
    std::function<void(DeedGame&)> open; // from the hub
};
const std::vector<Page>& AllPages();

const std::vector<DeedRow>& AllHappenings();

// Brings him far enough that nothing in the menu is locked, and back to the hub.
void ComeFar(DeedGame& game);
void GoHome(DeedGame& game); // to the hub, from any page

// For each kind of event, noon of the day before the next one begins.
std::set<DateTime> DaysBeforeEvents();
void BeginOn(DeedGame& game, DateTime time); // restarts the game at this time, on the hub

// He looks at the page and goes back to the hub, this happens, and he looks again. Gives how the
// page then differs from what it says after a restart, or "".
std::string SaysWrongly(DeedGame& game, const Page& page, const DeedRow& happening);

} // namespace Kwy

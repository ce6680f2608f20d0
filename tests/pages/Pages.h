#pragma once

#include "deeds/Deeds.h"

#include <functional>
#include <set>
#include <string>
#include <vector>

namespace Kwy {

// The pages of the menu, and what may happen while the player is not there. A page that he opens
// again says what it says after a new start; else it shows what was true when he last looked.
struct Page {
    std::string name;
    std::function<void(DeedGame&)> open; // from the hub
};
const std::vector<Page>& AllPages();

const std::vector<DeedRow>& AllHappenings();

// With all doors of the menu open, on the hub.
void ComeFar(DeedGame& game);

// At midnight something may begin, each kind of event on days of its own: noon of the day before
// the next one of each kind.
std::set<DateTime> DaysBeforeEvents();
void BeginOn(DeedGame& game, DateTime time); // anew, on the hub

// He looks at the page, goes back to the hub, this happens, and he looks again. Empty where the
// page then says the same as after a new start.
std::string SaysWrongly(DeedGame& game, const Page& page, const DeedRow& happening);

} // namespace Kwy

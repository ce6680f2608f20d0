#pragma once

#include "engine/Phone.h"

namespace Kwy {

// Stand-ins for what the phone's maker and other companies run: ads, leaderboards, reminders and
// analytics. Dialogs ask the player what should happen, since real services can fail, too.
void AddLocalServices(Phone& phone);

} // namespace Kwy

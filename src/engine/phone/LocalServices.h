#pragma once

#include "engine/Phone.h"

namespace Kwy {

// Stand-ins for what a phone's makers and partners run: the store, ads, the social network, boards
// and reminders. They ask the player how things shall go, since a real payment can go wrong in many
// ways.
void AddLocalServices(Phone& phone);

} // namespace Kwy

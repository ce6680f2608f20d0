#pragma once

#include "engine/Task.h"

namespace Kwy {

// The pause of whoever tries again by itself. It ends at once when the network is back:
//
//     co_await PauseOrNetwork(60);
Wait PauseOrNetwork(double seconds);

void NetworkIsBack();         // says whoever watches it
bool WasNetworkBackJustNow(); // so what fails now may have left before

} // namespace Kwy

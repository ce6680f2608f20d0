#pragma once

#include "engine/Task.h"

namespace Kwy {

// A pause before another try. It ends at once when the network is back:
//
//     co_await PauseOrNetwork(60);
Wait PauseOrNetwork(double seconds);

void NetworkIsBack();         // called by what watches it
bool WasNetworkBackJustNow(); // what fails now may have been sent before

} // namespace Kwy

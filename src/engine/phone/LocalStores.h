#pragma once

#include "engine/Phone.h"

namespace Kwy {

// Preferences, credentials, saves and cache in files of this machine.
void AddLocalStores(Phone& phone);

} // namespace Kwy

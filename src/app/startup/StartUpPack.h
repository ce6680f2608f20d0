#pragma once

#include "base/Errors.h"
#include "engine/Task.h"

namespace Kwy {

// Reads the catalogue of the start-up pack, which is downloaded only when it has changed, and hands
// it to OrbituneManager. Afterwards there is an error, or the catalogue.
Task ReadStartUpPack(ErrorPtr& failure);

} // namespace Kwy

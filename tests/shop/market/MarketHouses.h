#pragma once

#include "player/ICampHandlerService.h"
#include "runtime/Answer.h"
#include "runtime/ServiceLocator.h"

namespace Kwy {

// Without these buildings the markets have no open places.
inline Task BuildMarketHouses() {
    for (const char* type : {"utilities", "hall"}) {
        Answer<> built;
        if (!ServiceLocator::Instance().Camp->IsBuildingUnlocked(type))
            ServiceLocator::Instance().Camp->UnlockBuilding(type, built, built);
        else
            continue;
        co_await built;
    }
}

} // namespace Kwy

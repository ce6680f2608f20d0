#pragma once

#include "player/ICampHandlerService.h"
#include "runtime/Answer.h"
#include "runtime/ServiceLocator.h"

namespace Kwy {

// The markets have no offers without these buildings.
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

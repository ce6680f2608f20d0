#include "race/engine/RaceHandlers.h"

#include "race/engine/GameplayControllerHandlerNormal.h"
#include "race/engine/Race.h"

#include <vector>

namespace Kwy {

static std::vector<RaceHandler>& Handlers() {
    static std::vector<RaceHandler> handlers;
    return handlers;
}

bool AddRaceHandler(RaceHandler handler) {
    Handlers().push_back(handler);
    return true;
}

std::unique_ptr<GameplayControllerHandlerGeneric> MakeRaceHandler(Race& race) {
    for (const RaceHandler& handler : Handlers())
        if (handler.isFor(race.Setup))
            return handler.make(race);
    return std::make_unique<GameplayControllerHandlerNormal>(race);
}

} // namespace Kwy

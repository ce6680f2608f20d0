#pragma once

#include "race/engine/GameplayControllerHandlerGeneric.h"
#include "race/engine/RaceSetup.h"

#include <memory>

namespace Kwy {

// Which handler runs a race. A special kind of race adds its own in its own source; all others are
// run as a stage of the career:
//
//     RACE_HANDLER(GameplayControllerHandlerTutorial, setup.IsTutorial());
struct RaceHandler {
    bool (*isFor)(const RaceSetup& setup);
    std::unique_ptr<GameplayControllerHandlerGeneric> (*make)(Race& race);
};
bool AddRaceHandler(RaceHandler handler);
std::unique_ptr<GameplayControllerHandlerGeneric> MakeRaceHandler(Race& race);

#define RACE_HANDLER(Class, condition)                                                             \
    static const bool handlerOf##Class = ::Kwy::AddRaceHandler(                                    \
        {[](const ::Kwy::RaceSetup& setup) -> bool { return condition; },                          \
         [](::Kwy::Race& race) -> std::unique_ptr<::Kwy::GameplayControllerHandlerGeneric> {       \
             return std::make_unique<Class>(race);                                                 \
         }})

} // namespace Kwy

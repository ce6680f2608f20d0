#include "career/SeasonAnswers.h"

#include "engine/Object.h"

namespace Kwy {

// The simulated player reads that a hunt has begun, and goes on.
static const bool answersNewEvent =
    AddSeasonAnswer({[](const AbstractModalController& popup) {
                         return popup.object->id == "NewEventStartedInfoModal";
                     },
                     [](SeasonPlayer& player, AbstractModalController& popup) {
                         player.Tap(popup, "buttonClose");
                     }});

} // namespace Kwy

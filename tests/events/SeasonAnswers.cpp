#include "career/SeasonAnswers.h"

#include "engine/Object.h"

namespace Kwy {

// He has read that a hunt begins, and rides on.
static const bool answersNewEvent =
    AddSeasonAnswer({[](const AbstractModalController& popup) {
                         return popup.object->id == "NewEventStartedInfoModal";
                     },
                     [](SeasonPlayer& player, AbstractModalController& popup) {
                         player.Tap(popup, "buttonClose");
                     }});

} // namespace Kwy

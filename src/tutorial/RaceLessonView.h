#pragma once

#include "data/Kinds.h"

#include <optional>
#include <string>

namespace Kwy {

class Cyclist;

// What a scripted race needs from its screen. The script uses no widgets, so it can also run
// without a screen.
class RaceLessonView {
public:
    virtual ~RaceLessonView() = default;

    // Shows the sentence of this step. Gives the name of its function, which may be empty; none if
    // the lesson has no such step.
    virtual std::optional<std::string> SetUIForStep(int step) = 0;

    // The visible parts of the race's screen, and the one action that can be chosen.
    struct Layout {
        enum class Shows { NOTHING, CARD, GOAL, ROAD };
        Shows shows = Shows::NOTHING;
        CyclistActionType action = CyclistActionType::GROUP_REACH_FRONT;
        bool gates = false, names = false; // highlighted
        bool fastForward = false, autoplay = false;
        bool operator==(const Layout&) const = default;
    };
    virtual void Show(const Layout& layout) = 0;
    virtual void ShowSuccess(float delay) = 0;

    // A speed of 0 pauses the race, but not its animations.
    virtual void SetSpeed(float fastForwardingSpeed, float timeScale) = 0;
    virtual float Speed() const = 0;
    virtual void Follow(Cyclist* cyclist) = 0; // even if the other riders are far away
    virtual void Leave() = 0;                  // opens the menu
};

} // namespace Kwy

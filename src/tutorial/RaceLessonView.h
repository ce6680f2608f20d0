#pragma once

#include "data/Kinds.h"

#include <optional>
#include <string>

namespace Kwy {

class Cyclist;

// What a scripted race asks of its picture. The script knows no widget, so it also runs unseen.
class RaceLessonView {
public:
    virtual ~RaceLessonView() = default;

    // Shows the sentence of this step and tells the name of what it does, or of nothing; none: the
    // lesson has no such step.
    virtual std::optional<std::string> SetUIForStep(int step) = 0;

    // What is left of the race's own screen, and the one action that it offers.
    struct Layout {
        enum class Shows { NOTHING, CARD, GOAL, ROAD };
        Shows shows = Shows::NOTHING;
        CyclistActionType action = CyclistActionType::GROUP_REACH_FRONT;
        bool gates = false, names = false; // glow
        bool fastForward = false, autoplay = false;
        bool operator==(const Layout&) const = default;
    };
    virtual void Show(const Layout& layout) = 0;
    virtual void ShowSuccess(float delay) = 0;

    // 0 holds the race, while its picture lives on.
    virtual void SetSpeed(float fastForwardingSpeed, float timeScale) = 0;
    virtual float Speed() const = 0;
    virtual void Follow(Cyclist* cyclist) = 0; // also where the others are far
    virtual void Leave() = 0;                  // for the menu
};

} // namespace Kwy

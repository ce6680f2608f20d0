#pragma once

#include "engine/Component.h"

namespace Kwy {

class ScreenManager;

// Leads a new player through the menu, which asks it how it shall begin.
class MenuGuide : public Component {
public:
    static Ref<MenuGuide> InMenu(); // none outside it

    // Turns the stored step into the lesson that runs. True: the menu gives way to a race.
    virtual bool Begin(ScreenManager& menu) = 0;

    bool EnabledTutorial = false; // until the first lessons are over
};

} // namespace Kwy

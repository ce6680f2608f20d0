#pragma once

#include "engine/Component.h"

namespace Kwy {

class ScreenManager;

// Leads a new player through the menu. The menu asks it which lesson to begin with.
class MenuGuide : public Component {
public:
    static Ref<MenuGuide> InMenu(); // none outside it

    // Starts the lesson of the saved step. True: the lesson leads to a race, so the menu need not
    // open.
    virtual bool Begin(ScreenManager& menu) = 0;

    bool EnabledTutorial = false; // true until the first lessons are over
};

} // namespace Kwy

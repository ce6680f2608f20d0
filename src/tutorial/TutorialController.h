#pragma once // open to all folders

#include "base/PerRun.h"

namespace Kwy {

// Which lesson of the first start runs right now: five in the race, six around it. While one does,
// prices, waiting times and taps behave as the lesson wants them.
class TutorialController {
public:
    static constexpr int FIRST_STEP_AFTER_LESSONS = 10; // of all that the first start leads through

    static inline PerRun<bool> INGAME_TUTORIAL_I, INGAME_TUTORIAL_II, INGAME_TUTORIAL_III,
        INGAME_TUTORIAL_IV, INGAME_TUTORIAL_V;
    static inline PerRun<bool> OUTGAME_TUTORIAL_I, OUTGAME_TUTORIAL_II, OUTGAME_TUTORIAL_III,
        OUTGAME_TUTORIAL_IV, OUTGAME_TUTORIAL_V, OUTGAME_TUTORIAL_VI;

    static bool IsMandatoryTutorialInProgress() {
        return *INGAME_TUTORIAL_I || *INGAME_TUTORIAL_II || *INGAME_TUTORIAL_III ||
               *INGAME_TUTORIAL_IV || *INGAME_TUTORIAL_V || *OUTGAME_TUTORIAL_I ||
               *OUTGAME_TUTORIAL_II || *OUTGAME_TUTORIAL_III || *OUTGAME_TUTORIAL_IV ||
               *OUTGAME_TUTORIAL_V || *OUTGAME_TUTORIAL_VI;
    }
};

} // namespace Kwy

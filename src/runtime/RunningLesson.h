#pragma once

#include "base/PerRun.h"

namespace Kwy {

// How far a new player has come in the first lessons, as his profile stores it: three races, each
// with its result and a lesson in the menu, and a last lesson after the first race of his own.
enum class GlobalTutorialStep {
    INGAME_I = 1,
    OUTGAME_I_RESULT_SCREEN,
    OUTGAME_I,
    INGAME_II,
    OUTGAME_II_RESULT_SCREEN,
    OUTGAME_II,
    INGAME_III,
    OUTGAME_III_RESULT_SCREEN,
    OUTGAME_III,
    INGAME_IV, // this and the next one come from older profiles alone
    OUTGAME_IV_RESULT_SCREEN,
    OUTGAME_IV,
    END,
    // Nothing leads to these today.
    OUTGAME_V,
    INGAME_V,
    OUTGAME_VI_RESULT_SCREEN,
    OUTGAME_VI
};

// Which of these lessons runs right now: five in the race, six around it. While one does, prices,
// waiting times and taps behave as it wants them.
struct RunningLesson {
    static constexpr int WAIT_SECONDS = 30; // each training and upgrade takes this long
    static constexpr int RIDER = 2;         // the rider who is trained and gets a better bike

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

    // In the third lesson of the menu, trainings and upgrades end at once, and these hide those
    // that still run. They only count while OUTGAME_TUTORIAL_III is set.
    static inline PerRun<bool> BLOCK_TRAINING_UIS, BLOCK_BIKE_UPGRADE_UIS, BLOCK_ACTION_UPGRADE_UIS;
    static bool IsHidden(const PerRun<bool>& block) { return *OUTGAME_TUTORIAL_III && *block; }
};

} // namespace Kwy

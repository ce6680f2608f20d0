#pragma once // open to all folders

#include "base/PerRun.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <vector>

namespace Kwy {

class AbstractOutgameTutorialScenario;
class ScreenManager;
struct EtapeStaticData;

// How far the player has come on the road that leads him into the game, as his profile stores it:
// three races, each with its result, and a lesson in the menu after each of them.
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
    // Nothing leads beyond the end.
    OUTGAME_V,
    INGAME_V,
    OUTGAME_VI_RESULT_SCREEN,
    OUTGAME_VI
};

// The road that leads a new player into the game. Its flags say which lesson runs right now: five
// in the race, six around it. While one does, prices, waiting times and taps behave as it wants
// them. The menu asks its own one how it shall begin.
class TutorialController : public Component {
public:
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

    // In the third lesson of the menu the player's own work is done at once. These hide what of it
    // still runs; they only count while OUTGAME_TUTORIAL_III is set.
    static inline PerRun<bool> BLOCK_TRAINING_UIS, BLOCK_BIKE_UPGRADE_UIS, BLOCK_ACTION_UPGRADE_UIS;
    static bool IsHidden(const PerRun<bool>& block) { return *OUTGAME_TUTORIAL_III && *block; }

    static Ref<TutorialController> InMenu(); // none outside it
    // Tells how far players get; most steps have no name and tell nothing.
    static void SendTutorialAnalytics(bool outgameTutorial, int part, int step);

    // While a lesson of the menu leads to a race of the road: that race's stage, with its goal and
    // what it pays. None otherwise.
    static std::shared_ptr<EtapeStaticData> StageOfNextRace();

    bool EnabledTutorial = false; // until the road has ended

    // Turns the stored step into the lesson that runs. True: the menu gives way to a race.
    bool Begin(ScreenManager& menu);
    void DisableAll();
    bool UpdateTutorial(int step); // false: no lesson of the menu has it
    void Active(AbstractOutgameTutorialScenario& scenario);
    void ShowResultScreenIfNeeded(int step);
    void Remove(AbstractOutgameTutorialScenario& scenario); // once it has said all

    // What the races of the road pay, as the backend has it: a table of amounts for each, the first
    // one first. None until it has answered.
    std::shared_ptr<const std::vector<Value>> tutorialRewards;

protected:
    void Wire(Wiring& w) override;

private:
    bool ShouldStartOnTutorial(int step, const ScreenManager& menu);
    bool RunProperTutorial(int step, ScreenManager& menu);
    void FetchRewards();
    void LeaveForRace(int lesson, GlobalTutorialStep next);
    void EndOfRoad();

    Ref<AbstractOutgameTutorialScenario> currentTutorialScenario;
    // Over a menu that gives way to a race at once.
    Template cover;
    Ref<Object> aboveMenu;
};

} // namespace Kwy

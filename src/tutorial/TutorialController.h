#pragma once

#include "engine/Names.h"
#include "menu/MenuGuide.h"
#include "runtime/RunningLesson.h"

#include <memory>
#include <vector>

namespace Kwy {

class AbstractOutgameTutorialScenario;

// Leads a new player through the first lessons, one after the other.
class TutorialController : public MenuGuide, public RunningLesson {
public:
    static Ref<TutorialController> InMenu(); // none outside it
    // Tells how far players get; most steps have no name and tell nothing.
    static void SendTutorialAnalytics(bool outgameTutorial, int part, int step);

    bool Begin(ScreenManager& menu) override;
    void DisableAll();
    bool UpdateTutorial(int step); // false: no lesson of the menu has it
    void Active(AbstractOutgameTutorialScenario& scenario);
    void ShowResultScreenIfNeeded(int step);
    void Remove(AbstractOutgameTutorialScenario& scenario); // once it has said all

    // What the races of the lessons pay, as the backend has it: a table of amounts for each, the
    // first one first. None until it has answered.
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

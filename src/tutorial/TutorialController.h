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
    static Ref<TutorialController> InMenu(); // none outside the menu
    // Reports how far players get. Steps without a name are not reported.
    static void SendTutorialAnalytics(bool outgameTutorial, int part, int step);

    bool Begin(ScreenManager& menu) override;
    void DisableAll();
    bool UpdateTutorial(int step); // false if the step has no lesson in the menu
    void Active(AbstractOutgameTutorialScenario& scenario);
    void ShowResultScreenIfNeeded(int step);
    void Remove(AbstractOutgameTutorialScenario& scenario); // when the lesson is over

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
    // Covers the menu if it opens only for a moment before a race.
    Template cover;
    Ref<Object> aboveMenu;
};

} // namespace Kwy

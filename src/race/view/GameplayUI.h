#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <vector>

namespace Kwy {

class InGameActionSelectionController;
class InGameOverlayUIController;
class Cyclist;
class ResultScreen;

// All widgets over a running race: those above tell the player how it stands, with those below he
// steers it.
class GameplayUI : public Component {
public:
    static GameplayUI* Instance(); // none outside a race

    Ref<InGameActionSelectionController> ActionSelection;
    Ref<InGameOverlayUIController> OverlayUI;

    Ref<Kwy::ResultScreen> ResultScreen; // none until the race's result is shown, if it ever is

    void ShowGameplayUI(bool show);
    void ShowResults();
    // For the player's rider who wins the stage.
    void PlayWinAnimation();
    void EndWinAnimation(const Cyclist& winner);
    void OnQuitClick();

    // Lessons show the part of the race that they speak of, and offer the action that they teach.
    struct LessonMarks {
        bool gates = false, names = false, autoplay = false; // glow
        bool fastForward = false;                            // can be tapped
    };
    void TutorialOnly_ShowActionSelection(CyclistActionType actionToShow);
    void TutorialOnly_ShowActionSelectionWithGoal(CyclistActionType actionToShow);
    void TutorialOnly_ShowActionSelectionWithMinimap(CyclistActionType actionToShow,
                                                     LessonMarks marks);
    void TutorialOnly_ShowActionSelectionWithMinimapFF(CyclistActionType actionToShow);
    void TutorialOnly_ShowAlsoAutoplay();
    void TutorialOnly_Reset();
    void TutorialOnly_EverythingExceptMinimap();
    void TutorialOnly_ShowEmptyCyclistBubbles();
    void TutorialOnly_ShowOnlyCyclistBoxes();
    void TutorialOnly_ShowAlsoActionSelection();
    void TutorialOnly_ShowEverythingExceptGoalAndFF();

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    void ShowForLesson(bool withOverlay);

    // Hidden while the winner is shown in slow motion.
    std::vector<Ref<Object>> fadedGroups;
    Ref<Object> winParticles;
};

} // namespace Kwy

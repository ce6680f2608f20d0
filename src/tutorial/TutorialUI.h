#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class IngameTutorialStepUI;
class RaceLessonView;

// The sentences of a scripted race, over the race's own screen. Its file has one line for each
// step; only those of the race that runs are made.
class TutorialUI : public Component {
public:
    TutorialUI();
    ~TutorialUI() override;
    static TutorialUI* Instance(); // none outside a scripted race

    bool SetUIForStep(int step) { return SetUIForTutorial(step); }
    bool SetUIForTutorial(int stepNumber); // false: there is none
    const std::string& WhatDoes(int step) const;
    void DisableTutorialSteps();
    void Tapped(); // the present step is done

    // What a sentence points at, by its number; none while it is not there.
    static Object* FindObject(int tutorialStep);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    Template TutorialIngame1, TutorialIngame2, TutorialIngame3;
    Ref<Object> blocker; // the race's own buttons take no tap
    std::vector<Ref<IngameTutorialStepUI>> steps;
    std::unique_ptr<RaceLessonView> view;
};

} // namespace Kwy

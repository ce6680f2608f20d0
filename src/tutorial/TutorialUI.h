#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy {

class IngameTutorialStepUI;
class RaceLessonView;

// The sentences of a scripted race, above the race's own screen. Its file has one line for each
// step. Only the sentences of the present race are created.
class TutorialUI : public Component {
public:
    TutorialUI();
    ~TutorialUI() override;
    static TutorialUI* Instance(); // none outside a scripted race

    bool SetUIForStep(int step) { return SetUIForTutorial(step); }
    bool SetUIForTutorial(int stepNumber); // false if there is no such step
    const std::string& WhatDoes(int step) const;
    void DisableTutorialSteps();
    void Tapped(); // ends the present step

    // The element that a sentence is about, by its number; none if it is not there.
    static Object* FindObject(int tutorialStep);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    Template TutorialIngame1, TutorialIngame2, TutorialIngame3;
    Ref<Object> blocker; // keeps taps away from the race's own buttons
    std::vector<Ref<IngameTutorialStepUI>> steps;
    std::unique_ptr<RaceLessonView> view;
};

} // namespace Kwy

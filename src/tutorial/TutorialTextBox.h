#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

#include <string>
#include <vector>

namespace Kwy {

class TutorialData;

// Shows its elements, such as a hand, while a lesson is at one step. Screens may place more of
// them: `tutorialTypeToActivate="1" tutorialStepToActivate="4"`.
class TutorialHandUI : public Component {
public:
    void SetNewValues(TutorialType type, int step);

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;

private:
    bool IsWanted() const;
    TutorialType tutorialTypeToActivate = TutorialType::NONE;
    int tutorialStepToActivate = -1;
    std::vector<Ref<Object>> elementsToActivate;
    float checkTimer = 1; // seconds until the next check
};

// The coach at the side of the screen, who explains one thing of a feature. Screens have
// `<CoachBox/>` and give it the lesson; it follows the steps by itself. If both sides of a screen
// are in use, `<CoachLine/>` shows the same in one broad line.
class TutorialTextBox : public Component {
public:
    void Setup(TutorialData& tutorial);
    // Called in each frame by pages of the menu; none: he says nothing. With `mayBegin` false no
    // new sentence begins, since other things must be shown first. What comes during a sentence
    // waits for its end.
    void Say(TutorialData* tutorial, bool mayBegin = true);
    // Shows or hides the box. In both cases a race that it has paused goes on.
    void Hide(bool show);
    void BoxTapped();
    void PauseGameplay();
    void ResumeGameplay();
    void EnableNeededObjects(bool shown);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    TutorialData* Shown() const;
    void InternalSetup(const TutorialData& tutorial);
    void StandAt(bool rightSide);

    Ref<Text> textLabel;
    Ref<Object> personImage;
    Ref<TutorialHandUI> tutorialHand;
    bool keepsPlace = false; // stays where its file places it, whatever the step says
    TutorialType tutorialType = TutorialType::NONE; // of the lesson that is shown
    int currentlyDisplayedStep = -1;
    std::string currentScreenName;
    TaskHandle holding; // pauses the race a second after the sentence has appeared
};

} // namespace Kwy

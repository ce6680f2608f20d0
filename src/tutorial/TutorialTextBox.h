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
    float checkTimer = 1; // seconds until the next look
};

// The coach at the side of the screen, who explains one thing of a feature. Its screens place
// `<CoachBox/>` and hand it the lesson; it follows the steps by itself. Where both sides are taken,
// `<CoachLine/>` says the same in one broad line.
class TutorialTextBox : public Component {
public:
    void Setup(TutorialData& tutorial);
    // For pages of the menu, each frame; none: he is silent. Before each sentence the player sees
    // all that waits for him, and what comes then waits for its end.
    void Say(TutorialData* tutorial, bool mayBegin = true);
    // Shows or hides the box; either way a race that it holds goes on.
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
    bool keepsPlace = false;                        // that of its file, whatever side a step wants
    TutorialType tutorialType = TutorialType::NONE; // of the lesson shown
    int currentlyDisplayedStep = -1;
    std::string currentScreenName;
    TaskHandle holding; // the race, a second after the sentence has come
};

} // namespace Kwy

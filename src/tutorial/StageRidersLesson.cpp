#include "career/CareerTeamController.h"
#include "engine/Object.h"
#include "engine/Wiring.h"
#include "menu/ContextTutorials.h"
#include "tutorial/TutorialTextBox.h"

#include <utility>

namespace Kwy {

// Explains what a stage wants of its riders, while their page is open: the coach is at the side,
// and the things that he explains glow. The player can use the page meanwhile.
class StageRidersLesson : public Component {
protected:
    void Wire(Wiring& w) override { WIRE(riders, box); }

    void OnUpdate() override {
        using enum TutorialType;
        TutorialData* running = Tutorial::TutorialController::Instance().CurrentTutorialData();
        const bool isOn = running && running->TutorialType() == CAREER_RECOMMENDATIONS &&
                          running->CurrentStep() && !riders->inReplace;
        box->Say(isOn ? running : nullptr);
        const int sentence = box->IsActive() ? running->currentTutorialStep : -1;
        if (std::exchange(shown, sentence) != sentence)
            riders->ShowTutorialGlowRecommendations(sentence == 0, sentence == 1, sentence == 2);
    }

    void OnDisable() override {
        Tutorial::TutorialController::Instance().SetCurrentTutorial(nullptr);
    }

private:
    Ref<CareerTeamController> riders;
    Ref<TutorialTextBox> box;
    int shown = -1; // the sentence, from 0
};
REGISTER_COMPONENT(StageRidersLesson);

} // namespace Kwy

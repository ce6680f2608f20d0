#include "engine/Object.h"
#include "engine/Wiring.h"
#include "tutorial/TutorialController.h"

namespace Kwy {

// The loading picture between two scenes of the first lessons. It shows the text of the start
// instead of a hint.
class LessonLoading : public Component {
protected:
    void Wire(Wiring& w) override { w("usual", usual); }

    void OnCreate() override {
        const bool isTaught = TutorialController::IsMandatoryTutorialInProgress();
        object->SetActive(isTaught);
        usual->SetActive(!isTaught);
    }

private:
    Ref<Object> usual;
};
REGISTER_COMPONENT(LessonLoading);

} // namespace Kwy

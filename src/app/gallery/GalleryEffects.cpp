#include "engine/Object.h"
#include "engine/Wiring.h"
#include "tutorial/LessonEffects.h"
#include "ui/AbstractScreen.h"

namespace Kwy {

// Effects for scripted races that the lessons don't use.
class GalleryEffects : public AbstractScreen {
protected:
    void Wire(Wiring& w) override {
        AbstractScreen::Wire(w);
        WIRE(lit, framed, strip, frame, advices, fade);
        w.Action("ShowFade", &GalleryEffects::ShowFade);
    }

    void OnStart() override {
        frame->SetTarget(framed.Get());
        advices->Setup({"ID_TUTORIAL_MENU_2_4", "ID_TUTORIAL_MENU_2_5"});
    }

    void OnUpdate() override {
        AbstractScreen::OnUpdate();
        strip->SetRectangleAndFades(lit->ScreenPosition());
    }

private:
    void ShowFade() {
        fade->ShowFade(1, Bind([this] { fade->object->SetActive(false); }));
    }

    Ref<Object> lit, framed;
    Ref<IngameTutorialStepUIWithMovingRectangle> strip;
    Ref<IngameTutorialFrame> frame;
    Ref<IngameTutorialAdvices> advices;
    Ref<IngameTutorialFade> fade;
};
REGISTER_COMPONENT(GalleryEffects);

} // namespace Kwy

#include "shop/boosters/BoosterSelectionWidget.h"

#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/Wiring.h"
#include "shop/boosters/BoostersController.h"

namespace Kwy {

REGISTER_COMPONENT(BoosterSelectionWidget);

// Kept, since a lesson asks for it in each frame and searching a scene takes long.
static const PerRun<Ref<BoosterSelectionWidget>> ofScene;

Ref<BoosterSelectionWidget> BoosterSelectionWidget::InScene() {
    if (!*ofScene)
        *ofScene = App::Current().Find<BoosterSelectionWidget>(true);
    return *ofScene;
}

void BoosterSelectionWidget::Wire(Wiring& w) {
    SideDrawer::Wire(w);
    WIRE(content);
}

void BoosterSelectionWidget::Show(bool open) {
    if (!open && !IsOpened())
        return;
    if (!boostersController)
        boostersController = content.Make(*drawer).Find<BoostersController>();
    if (open)
        Build();
    Slide(open);
}

void BoosterSelectionWidget::Build() {
    if (boostersController)
        boostersController->UpdateCards();
}

} // namespace Kwy

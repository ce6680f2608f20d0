#include "shop/boosters/BoosterSelectionWidget.h"

#include "engine/App.h"
#include "engine/Wiring.h"
#include "shop/boosters/BoostersController.h"
#include "shop/boosters/BoostersManager.h"

namespace Kwy {

REGISTER_COMPONENT(BoosterSelectionWidget);

Ref<BoosterSelectionWidget> BoosterSelectionWidget::InScene() {
    return App::Current().Find<BoosterSelectionWidget>(true);
}

void BoosterSelectionWidget::Wire(Wiring& w) {
    SideDrawer::Wire(w);
    w("content", content);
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

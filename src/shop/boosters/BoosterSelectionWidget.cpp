#include "shop/boosters/BoosterSelectionWidget.h"

#include "engine/App.h"
#include "engine/Wiring.h"
#include "shop/boosters/BoostersController.h"
#include "shop/boosters/BoostersManager.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(BoosterSelectionWidget);

constexpr float SLIDE_SECONDS = 2, SLIDE_SPEED = 5;
constexpr float HIDDEN = -4000; // units to the side

Ref<BoosterSelectionWidget> BoosterSelectionWidget::InScene() {
    return App::Current().Find<BoosterSelectionWidget>(true);
}

void BoosterSelectionWidget::Wire(Wiring& w) {
    w("content", content);
    w("parent", parent);
}

void BoosterSelectionWidget::Show(bool open) {
    if (!open && !isOpened)
        return;
    isOpened = open;
    parent->SetActive(true);
    if (!boostersController) {
        place = parent->Position();
        parent->SetPosition(place + Vector2{HIDDEN, 0});
        boostersController = content.Make(*parent).Find<BoostersController>();
    }
    if (open)
        Build();
    targetPosParent = place + Vector2{open ? 0 : HIDDEN, 0};
    animationTimer = SLIDE_SECONDS;
}

void BoosterSelectionWidget::Build() {
    if (boostersController)
        boostersController->UpdateCards();
}

void BoosterSelectionWidget::DisableWidget(bool disable, bool force) {
    isVisible = !disable;
    forced = force;
    if (disable)
        Show(false);
}

// Each frame a share of the way that is left, and never more than all of it.
void BoosterSelectionWidget::OnUpdate() {
    if (animationTimer <= 0)
        return;
    animationTimer -= FrameSeconds();
    const bool isOutside = !isOpened && parent->Position().x < place.x - parent->Area().width;
    if (animationTimer <= 0 || isOutside) {
        animationTimer = 0;
        parent->SetPosition(targetPosParent);
        parent->SetActive(isOpened);
        return;
    }
    parent->SetPosition(
        Mix(parent->Position(), targetPosParent, std::min(1.0f, FrameSeconds() * SLIDE_SPEED)));
}

} // namespace Kwy

#include "ui/widgets/SideDrawer.h"

#include "base/Find.h"
#include "base/PerRun.h"
#include "engine/Object.h"
#include "engine/Stage.h"
#include "engine/Wiring.h"

#include <algorithm>
#include <ranges>

namespace Kwy {

constexpr float DRAWER_SECONDS = 2, SLIDE_SPEED = 5;
constexpr Vector2 ASIDE{-4000, 0};

// Kept, since they are needed in each frame and searching a scene takes long.
static const PerRun<std::vector<Ref<SideDrawer>>> ofScene;

const std::vector<Ref<SideDrawer>>& SideDrawer::InScene() {
    std::erase_if(*ofScene, [](const Ref<SideDrawer>& drawer) { return !drawer; });
    return *ofScene;
}

Ref<SideDrawer> SideDrawer::Open() {
    const std::vector<Ref<SideDrawer>>& all = InScene();
    return FindWhere(std::views::reverse(all),
                     [](const Ref<SideDrawer>& drawer) { return drawer->IsOpened(); });
}

void SideDrawer::Wire(Wiring& w) {
    WIRE(drawer);
}

void SideDrawer::OnCreate() {
    ofScene->push_back(this);
}

void SideDrawer::DisableWidget(bool disable, bool force) {
    isVisible = !disable;
    forced = force;
    if (disable)
        Show(false);
}

void SideDrawer::Slide(bool open) {
    isOpened = open;
    drawer->SetActive(true);
    Stage::ShowNextWhole();
    if (!place) {
        place = drawer->Position();
        drawer->SetPosition(*place + ASIDE);
    }
    animationTimer = DRAWER_SECONDS;
}

// Each frame a share of the way that is left, and never more than all of it.
void SideDrawer::OnUpdate() {
    if (animationTimer <= 0)
        return;
    animationTimer -= FrameSeconds();
    const Vector2 target = isOpened ? *place : *place + ASIDE;
    const bool isOutside = !isOpened && drawer->Position().x < place->x - drawer->Area().width;
    if (animationTimer <= 0 || isOutside) {
        animationTimer = 0;
        drawer->SetPosition(target);
        drawer->SetActive(isOpened);
        return;
    }
    drawer->SetPosition(
        Mix(drawer->Position(), target, std::min(1.0f, FrameSeconds() * SLIDE_SPEED)));
}

} // namespace Kwy

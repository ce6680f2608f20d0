#include "ui/Draggable.h"

#include "engine/App.h"
#include "engine/Motion.h"

namespace Kwy {

REGISTER_COMPONENT(Draggable);

constexpr float WAY_HOME_SECONDS = 0.25f;

void Draggable::OnBeginDrag(const Touch&) {
    Tween::CompleteAll(*object);
    home = object->Position();
    App::Current().Input().SetCarried(object);
}

void Draggable::OnDrag(const Touch& touch) {
    object->SetScreenPosition(object->ScreenPosition() + touch.movement);
}

void Draggable::OnEndDrag(const Touch&) {
    App::Current().Input().SetCarried(nullptr);
    Tween::Position(*object, home, WAY_HOME_SECONDS).InRealTime();
}

} // namespace Kwy

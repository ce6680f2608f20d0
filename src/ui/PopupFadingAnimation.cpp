#include "ui/PopupFadingAnimation.h"

#include "base/Log.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"

using namespace Kwy;

namespace Larkvane::UI {

REGISTER_COMPONENT(PopupFadingAnimation);

void PopupFadingAnimation::Wire(Wiring& w) {
    WIRE(text, popupAnimation, popupBackgroundAnimation);
}

void PopupFadingAnimation::Show(const std::string& message) {
    text->text = message;
    popupAnimation->Play("show");
    popupBackgroundAnimation->Play("show");
}

void PopupFadingAnimation::ShowAndLogError(const std::string& message) {
    Log::Error(message);
    Show(message);
}

} // namespace Larkvane::UI

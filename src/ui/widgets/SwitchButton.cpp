#include "ui/widgets/SwitchButton.h"

#include "engine/Object.h"
#include "engine/Widgets.h"

namespace Larkvane::UI {

REGISTER_COMPONENT(SwitchButton);

void SwitchButton::Wire(Kwy::Wiring& w) {
    WIRE(label);
    WIRE_OPTIONAL(OnLabel, OffLabel, IsOn);
}

void SwitchButton::OnEnable() {
    if (Kwy::Button* button = object->Get<Kwy::Button>())
        button->clicked = Bind([this] { Switch(); });
}

void SwitchButton::SetLabels(std::string onLabel, std::string offLabel) {
    OnLabel = std::move(onLabel);
    OffLabel = std::move(offLabel);
    ShowLabel();
}

void SwitchButton::Switch() {
    IsOn = !IsOn;
    ShowLabel();
    onSwitch(IsOn);
}

void SwitchButton::ShowLabel() {
    if (label)
        label->text = IsOn ? OnLabel : OffLabel;
}

} // namespace Larkvane::UI

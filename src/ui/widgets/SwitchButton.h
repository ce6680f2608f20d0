#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Larkvane::UI {

// A button that says whether something is on, and switches it with each tap.
class SwitchButton : public Kwy::Component {
public:
    std::string OnLabel = "On", OffLabel = "Off";
    bool IsOn = false; // the label follows with the next switch or new labels
    Kwy::Callback<void(bool on)> onSwitch;

    void SetLabels(std::string onLabel, std::string offLabel);
    void Switch();

protected:
    void Wire(Kwy::Wiring& w) override;
    void OnEnable() override;

private:
    void ShowLabel();
    Kwy::Ref<Kwy::Text> label;
};

} // namespace Larkvane::UI

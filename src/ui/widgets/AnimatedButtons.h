#pragma once

#include "engine/Motion.h"
#include "ui/widgets/TwoStatesButton.h"

namespace Kwy {

// Fills something up, or shows a cross where there is nothing to fill it with.
class FillButtonController : public TwoStatesButton {
public:
    void Enable() override;
    void Disable() override;
    void OnTouch() override;
    void Reset() override;

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Object> AbleToFill, UnableToFill, Cross;
};

// A plus that opens details and turns into the minus that closes them.
class ShowDetailsButtonController : public TwoStatesButton {
public:
    void Enable() override;  // shows the plus
    void Disable() override; // shows the minus
    void Reset() override;

protected:
    void Wire(Wiring& w) override;

private:
    void Swap(Object& leaving, Object& coming);
    Ref<Object> plusButton, minusButton;
    Sequence swap;
};

} // namespace Kwy

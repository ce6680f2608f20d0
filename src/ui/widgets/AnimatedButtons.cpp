#include "ui/widgets/AnimatedButtons.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(FillButtonController);
REGISTER_COMPONENT(ShowDetailsButtonController);

namespace {

constexpr float TURN_SECONDS = 1, SPRING_SECONDS = 2, PRESSED_SCALE = 0.8f, CROSSED_ANGLE = -45;
constexpr float LEAVE_SECONDS = 0.2f, COME_SECONDS = 0.5f, FADE_SECONDS = 0.3f;

} // namespace

void FillButtonController::Wire(Wiring& w) {
    TwoStatesButton::Wire(w);
    WIRE(AbleToFill, UnableToFill, Cross);
}

void FillButtonController::Enable() {
    Tween::Scale(*AbleToFill, 1, TURN_SECONDS).InRealTime().With(Ease::OUT_BACK);
    Tween::Scale(*UnableToFill, 0, TURN_SECONDS).InRealTime();
    Tween::Angle(*Cross, 0, TURN_SECONDS).InRealTime().With(Ease::OUT_BACK);
    TwoStatesButton::Enable();
}

void FillButtonController::Disable() {
    Tween::Scale(*UnableToFill, 1, TURN_SECONDS).InRealTime().With(Ease::OUT_BACK);
    Tween::Scale(*AbleToFill, 0, TURN_SECONDS).InRealTime();
    Tween::Angle(*Cross, CROSSED_ANGLE, TURN_SECONDS).InRealTime().With(Ease::OUT_BACK);
    TwoStatesButton::Disable();
}

void FillButtonController::OnTouch() {
    if (!active)
        return;
    Tween::Scale(*AbleToFill, 1, SPRING_SECONDS)
        .InRealTime()
        .With(Ease::OUT_ELASTIC)
        .From(PRESSED_SCALE);
    Tween::Scale(*Cross, 1, TURN_SECONDS).InRealTime().From(PRESSED_SCALE);
}

void FillButtonController::Reset() {
    TwoStatesButton::Reset();
    UnableToFill->SetScale(0);
}

void ShowDetailsButtonController::Wire(Wiring& w) {
    TwoStatesButton::Wire(w);
    WIRE(plusButton, minusButton);
}

void ShowDetailsButtonController::Swap(Object& leaving, Object& coming) {
    swap.Stop();
    swap = {};
    coming.SetActive(true);
    coming.SetScale(1);
    coming.MoveToBack();
    coming.opacity = 0;
    swap.Then(Tween::Scale(leaving, 0, LEAVE_SECONDS).InRealTime())
        .Then(Tween::Scale(coming, 1, COME_SECONDS).InRealTime().With(Ease::OUT_ELASTIC).From(0.5f))
        .At(LEAVE_SECONDS, Tween::Opacity(coming, 1, FADE_SECONDS).InRealTime());
}

void ShowDetailsButtonController::Enable() {
    Swap(*minusButton, *plusButton);
    TwoStatesButton::Enable();
}

void ShowDetailsButtonController::Disable() {
    Swap(*plusButton, *minusButton);
    TwoStatesButton::Disable();
}

void ShowDetailsButtonController::Reset() {
    swap.Stop();
    minusButton->SetActive(false);
    plusButton->SetActive(true);
    plusButton->SetScale(1);
    plusButton->opacity = 1;
    TwoStatesButton::Reset();
}

} // namespace Kwy

#include "ui/widgets/TwoSidedCard.h"

#include "engine/Object.h"

namespace Kwy {

REGISTER_COMPONENT(TwoSidedCard);

constexpr float HALF_TURN_SECONDS = 0.125f;

void TwoSidedCard::Wire(Wiring& w) {
    WIRE(front, back);
}

void TwoSidedCard::Turn(bool toBack) {
    if (toBack == showsBack)
        return;
    showsBack = toBack;
    turning.Stop();
    turning = {};
    Object& leaving = toBack ? *front : *back;
    Object& coming = toBack ? *back : *front;
    turning
        .Then(Tween::Scale(leaving, Vector2{0, 1}, HALF_TURN_SECONDS)
                  .InRealTime()
                  .With(Ease::IN)
                  .OnEnd(Bind([this] { Swap(); })))
        .Then(Tween::Scale(coming, Vector2{1, 1}, HALF_TURN_SECONDS).InRealTime().From({0, 1}));
}

void TwoSidedCard::ShowFrontAtOnce() {
    turning.Stop();
    showsBack = false;
    Swap();
    front->SetScale(1);
}

void TwoSidedCard::Swap() {
    front->SetActive(!showsBack);
    back->SetActive(showsBack);
}

} // namespace Kwy

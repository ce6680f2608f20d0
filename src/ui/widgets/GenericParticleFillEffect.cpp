#include "ui/widgets/GenericParticleFillEffect.h"

#include "base/PerRun.h"
#include "base/Random.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>
#include <cmath>

namespace Kwy {

REGISTER_COMPONENT(GenericParticleObject);
REGISTER_COMPONENT(GenericParticleFillEffect);

namespace {

constexpr float SCATTER_AT_START = 40, SCATTER_AT_TARGET = 10; // along a diagonal
constexpr float ARRIVED = 10;                                  // pixels
constexpr float ITEM_SCALE = 1.5f;

PerRun<Random> scatter{Random(23)};

Vector2 Diagonal(float most) {
    const float both = scatter->Between(-most, most);
    return {both, both};
}

} // namespace

void GenericParticleObject::Wire(Wiring& w) {
    WIRE_OPTIONAL(label);
}

void GenericParticleObject::Setup(float itemSpeed, Vector2 to, int value) {
    speed = fadeTimer = itemSpeed;
    target = to;
    object->SetActive(true);
    object->opacity = 1;
    if (label)
        label->text = value < 1 ? "" : std::to_string(value);
}

void GenericParticleObject::OnUpdate() {
    const float share = std::min(1.0f, speed * RealFrameSeconds());
    const Vector2 offset = object->ScreenPosition() - target;
    object->SetScreenPosition(object->ScreenPosition() - offset * share);
    fadeTimer -= speed * RealFrameSeconds();
    object->opacity = std::clamp(fadeTimer, 0.0f, 1.0f);
    if (std::abs(offset.x) < ARRIVED && std::abs(offset.y) < ARRIVED)
        object->SetActive(false);
}

void GenericParticleFillEffect::Wire(Wiring& w) {
    WIRE(elementToDuplicate);
    WIRE_OPTIONAL(target, frequency, speed, time, delay);
}

void GenericParticleFillEffect::StartAnimation(const Ref<Object>& newTarget, int value) {
    Stop();
    timer = emmitTimer = 0;
    valueToDisplay = value;
    if (newTarget)
        target = newTarget;
}

void GenericParticleFillEffect::Stop() {
    timer = std::numeric_limits<float>::max();
    for (const Ref<Object>& item : poolOfObjects)
        if (item)
            item->SetActive(false);
}

void GenericParticleFillEffect::OnUpdate() {
    timer += RealFrameSeconds();
    if (timer < delay || timer >= delay + time)
        return;
    emmitTimer -= RealFrameSeconds();
    if (emmitTimer > 0 || !target)
        return;
    emmitTimer = frequency;
    Emit();
}

Object& GenericParticleFillEffect::NextItem() {
    for (const Ref<Object>& item : poolOfObjects)
        if (item && !item->IsSwitchedOn())
            return *item;
    Object& made = elementToDuplicate.Make(*object);
    poolOfObjects.push_back(&made);
    return made;
}

void GenericParticleFillEffect::Emit() {
    Object& item = NextItem();
    item.SetPosition(Diagonal(SCATTER_AT_START));
    item.SetScale(ITEM_SCALE);
    if (GenericParticleObject* flight = item.Get<GenericParticleObject>())
        flight->Setup(speed, target->ScreenPosition() + Diagonal(SCATTER_AT_TARGET),
                      valueToDisplay);
}

} // namespace Kwy

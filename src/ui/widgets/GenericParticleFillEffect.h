#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <limits>

namespace Kwy {

// One of the small pictures that carry a reward to its counter, with the amount on it.
class GenericParticleObject : public Component {
public:
    void Setup(float speed, Vector2 target, int value); // the target in pixels

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> label;
    Vector2 target;
    float speed = 0;
    float fadeTimer = 0;
};

// A stream of such pictures from a reward to the counter that receives it.
class GenericParticleFillEffect : public Component {
public:
    float frequency = 0.1f; // seconds from one to the next
    float speed = 2;        // the share of the way left that they fly in a second
    float time = 1;         // seconds in which they start
    Ref<Object> target;

    void StartAnimation(const Ref<Object>& target, int value); // no target: the one it has
    void OverrideDelay(float seconds) { delay = seconds; }

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void OnDisable() override { Stop(); } // or they would fly on when its screen comes back

private:
    void Stop();
    Object& NextItem();
    void Emit();
    Template elementToDuplicate;
    std::vector<Ref<Object>> poolOfObjects; // flying, or hidden and free
    float delay = 0;
    float timer = std::numeric_limits<float>::max(); // since the start; not started yet
    float emmitTimer = 0;                            // to the next item
    int valueToDisplay = 0;
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The player's riders train in front of the camp. Each keeps the place that the scene gives him,
// now a little ahead of it and now behind, so that the picture stays full.
class TrainingRide : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    std::vector<Ref<Rider>> riders;
    std::vector<float> places;
    float speed = 5; // units a second
    float reach = 0.4f;
    float seconds = 0;
};

} // namespace Kwy

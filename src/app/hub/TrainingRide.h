#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The player's riders roll past the camp: who leaves the picture comes back on the other side.
class TrainingRide : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    std::vector<Ref<Rider>> riders;
    float speed = 1.2f; // units a second
};

} // namespace Kwy

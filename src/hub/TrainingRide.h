#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

class RiderPicture;

// The player's riders train in front of the camp. They ride into the picture, and one who leaves it
// comes back on the other side, so the group keeps its order on every screen.
class TrainingRide : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnStart() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void Dress(); // gives the riders the team's jersey

    std::vector<Ref<RiderPicture>> riders;
    bool isDressed = false;
    float speed = 400; // units a second
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "race/engine/SampleRace.h"

namespace Kwy {

// A way to look on at a race without a career: opens one as soon as the tables are there.
class RaceDoor : public Component {
public:
    static void Choose(const RaceChoice& choice); // before the scene is loaded

protected:
    void OnUpdate() override;
};

} // namespace Kwy

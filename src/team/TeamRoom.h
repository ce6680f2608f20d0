#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The scene with all that the player does with his team, without the hub around it. It opens team
// management as soon as the player has been loaded.
class TeamRoom : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> coinLabel, cashLabel;
    bool isOpen = false;
};

} // namespace Kwy

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// A scene for team management, without the hub around it. It opens the screen as soon as the
// player's data has loaded.
class TeamRoom : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> coinLabel, cashLabel;
    bool isOpen = false;
};

} // namespace Kwy

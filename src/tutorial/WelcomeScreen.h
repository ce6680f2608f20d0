#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The first picture of the first race: the player's team is announced while it still rides behind
// the others. It ends the step that it belongs to.
class WelcomeScreen : public Component {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    Ref<Object> elementToEnable;
    Ref<Image> jerseyImage;
    Ref<Text> teamLabel;
    float time = 4, timer = 0; // seconds
};

} // namespace Kwy

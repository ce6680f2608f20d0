#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// One of the boosters that the player took along. It works once.
class InGameBoosterButton : public Component {
public:
    void Setup(BoosterType type);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void OnClick();

    Ref<Button> background;
    Ref<Image> icon;
    Ref<Text> label;
    Ref<Object> emptySlot, contents;
    Color runningColor;
    BoosterType boosterType = BoosterType::NONE;
    bool isRunning = false;
};

} // namespace Kwy

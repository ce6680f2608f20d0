#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The picture of a booster and how many of them there are. Without any it hides.
class BoosterViewWithQuantity : public Component {
public:
    void Setup(int quantity, BoosterType type);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> quantityLabel;
    Ref<Image> icon;
};

} // namespace Kwy

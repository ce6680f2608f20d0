#pragma once

#include "data/Kinds.h"
#include "engine/Component.h"
#include "engine/Names.h"

namespace Kwy {

// The picture of a booster and its number. Hidden if there are none.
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

#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy {

// A price on dark ground. One that is too high turns red and gets a cross, so that the colour is
// not the only sign.
class PriceLabel : public Component {
public:
    static const Color TOO_HIGH;

    void Show(int amount, bool isAffordable);
    void Show(std::string text, bool isAffordable);

protected:
    void Wire(Wiring& w) override;

private:
    Ref<Text> price;
    Ref<Object> tooHigh;
};

} // namespace Kwy

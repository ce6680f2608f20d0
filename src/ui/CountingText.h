#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <cstdint>

namespace Kwy {

// A number that counts up or down to its new value, so that the player sees what has been won or
// spent. The first value appears at once.
class CountingText : public Component {
public:
    void Show(std::int64_t amount);
    void ShowAtOnce(std::int64_t amount);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    Ref<Text> label;
    std::int64_t from = 0, to = 0;
    float seconds = 1.5f, delay = 0.7f;
    float passed = 0;
    bool counting = false, hasShown = false;
};

} // namespace Kwy

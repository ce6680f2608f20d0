#include "ui/CountingText.h"

#include "base/Numbers.h"
#include "engine/Motion.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CountingText);

void CountingText::Wire(Wiring& w) {
    WIRE(label);
    WIRE_OPTIONAL(seconds, delay);
}

void CountingText::ShowAtOnce(std::int64_t amount) {
    hasShown = true;
    counting = false;
    from = to = amount;
    if (label)
        label->text = NumberText(amount);
}

void CountingText::Show(std::int64_t amount) {
    if (!hasShown) {
        ShowAtOnce(amount);
        return;
    }
    if (amount == to)
        return;
    from = TryParseLong(label ? label->text : "").value_or(to);
    to = amount;
    passed = 0;
    counting = true;
}

void CountingText::OnUpdate() {
    if (!counting || !label)
        return;
    passed += RealFrameSeconds();
    const float share = std::clamp((passed - delay) / seconds, 0.0f, 1.0f);
    label->text = NumberText(from + Nearest(double(to - from) * Eased(Ease::OUT_QUAD, share)));
    counting = share < 1;
}

} // namespace Kwy

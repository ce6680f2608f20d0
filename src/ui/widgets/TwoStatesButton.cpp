#include "ui/widgets/TwoStatesButton.h"

#include "engine/App.h"
#include "engine/Object.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {

void TwoStatesButton::Wire(Wiring& w) {
    WIRE_OPTIONAL(button);
    if (!button)
        button = object->Get<Button>();
}

Vector2 TwoStatesButton::GetButtonPosition(float& widthOfRectangle) const {
    const auto corners = object->Corners();
    const auto [left, right] =
        std::minmax({corners[0].x, corners[1].x, corners[2].x, corners[3].x});
    const float screen = App::Current().PictureSize().x;
    widthOfRectangle = left > 0 && right < screen ? (right - left) / screen : 0;
    return (corners[0] + corners[1] + corners[2] + corners[3]) / 4;
}

} // namespace Kwy

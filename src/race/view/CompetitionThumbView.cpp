#include "race/view/CompetitionThumbView.h"

#include "career/CareerLook.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"

#include <algorithm>

namespace Kwy {

REGISTER_COMPONENT(CompetitionThumbView);

void CompetitionThumbView::Wire(Wiring& w) {
    WIRE(icon);
    WIRE_OPTIONAL(typeLabel, totalLabel);
}

void CompetitionThumbView::SetNumberOfEtapes(EtapeSubType type, int value) {
    icon->sprite = Picture::Named(CareerLook::KindIcon(type));
    if (typeLabel)
        typeLabel->text = CareerLook::KindName(type);
    if (totalLabel)
        totalLabel->text = std::to_string(std::max(value, 0));
}

} // namespace Kwy

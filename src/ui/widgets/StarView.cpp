#include "ui/widgets/StarView.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(StarView);

void StarView::Wire(Wiring& w) {
    w("filled", filled);
    w("unfilled", unfilled);
}

void StarView::Show(bool full) {
    if (filled)
        filled->SetActive(full);
    if (unfilled)
        unfilled->SetActive(!full);
}

} // namespace Kwy

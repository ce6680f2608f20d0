#include "ui/widgets/StarView.h"

#include "engine/Object.h"
#include "engine/Wiring.h"

namespace Kwy {

REGISTER_COMPONENT(StarView);
REGISTER_COMPONENT(StandardStateContentView);

void StarView::Wire(Wiring& w) {
    WIRE(filled, unfilled);
}

void StarView::Show(bool full) {
    if (filled)
        filled->SetActive(full);
    if (unfilled)
        unfilled->SetActive(!full);
}

void StandardStateContentView::Wire(Wiring& w) {
    WIRE(container);
}

void StandardStateContentView::Show() {
    container->SetActive(true);
}

void StandardStateContentView::Hide() {
    container->SetActive(false);
}

} // namespace Kwy

#include "team/ChangeCardsModalController.h"

#include "engine/Object.h"
#include "engine/Widgets.h"
#include "runtime/RunningLesson.h"
#include "team/CyclistCardView.h"

namespace Kwy {

REGISTER_COMPONENT(ChangeCardsModalController);

void ChangeCardsModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(current, toChange);
}

void ChangeCardsModalController::setData(const CyclistDataPtr& incoming,
                                         const CyclistDataPtr& outgoing) {
    current->BlockAnyActions = toChange->BlockAnyActions = true;
    current->buildCard(outgoing);
    toChange->buildCard(incoming);
    if (buttonClose)
        buttonClose->object->SetActive(!RunningLesson::IsMandatoryTutorialInProgress());
}

} // namespace Kwy

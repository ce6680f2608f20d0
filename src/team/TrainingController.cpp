#include "team/TrainingController.h"

#include "team/CyclistCardView.h"
#include "team/TrainingManager.h"

namespace Kwy {

REGISTER_COMPONENT(TrainingController);

void TrainingController::OnCreate() {
    showForTraining = showMoreInfoIcon = true;
    RiderSelectionFilters::OnCreate();
}

void TrainingController::OnStart() {
    TrainingManager::Instance().LoadTrainingStaticData(); // prices may have changed since the start
}

void TrainingController::Refresh() {
    for (const Ref<CyclistCardView>& card : cardList)
        card->finalizeWork();
}

} // namespace Kwy

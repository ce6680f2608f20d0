#include "team/OverdueClaims.h"

#include "runtime/RunningLesson.h"
#include "runtime/ServerTime.h"
#include "team/BikeManager.h"
#include "team/BikeReports.h"
#include "team/TrainingManager.h"

#include <vector>

namespace Kwy {

void ClaimWhatIsDone(const Callback<>& claimed) {
    if (!ServerTime::IsUpdated() || RunningLesson::IsMandatoryTutorialInProgress())
        return;
    TrainingManager& trainings = TrainingManager::Instance();
    // This is a copy, since each claim replaces the list.
    const std::vector<TrainingState> running = trainings.GetCurrentTrainings();
    for (const TrainingState& training : running)
        if (training.RemainingTimeInSeconds() < 1)
            trainings.FinishTraining(training.CyclistId, claimed, {});

    BikeManager& bikes = BikeManager::Instance();
    for (const BikeDataPtr& bike : bikes.GetOngoingUpgrades()) {
        if (bike->UpgradeData.RemainingTimeInSeconds() > 0)
            continue;
        const auto done = bikes.Bind([claimed, id = bike->GeneratedBikeId] {
            ReportFrame(id);
            claimed();
        });
        bikes.FinishBikeUpgrade(bike, done, {});
    }
}

} // namespace Kwy

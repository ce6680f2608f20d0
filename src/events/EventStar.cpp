#include "events/EventStar.h"

#include "base/Log.h"
#include "data/ItemDatabase.h"
#include "data/NameHelpers.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/PlayerInventory.h"
#include "runtime/Answer.h"
#include "team/BikeManager.h"
#include "team/TeamData.h"
#include "team/TrainingManager.h"

#include <algorithm>

namespace Kwy {

constexpr double SECONDS_BETWEEN_TRIES = 5;

void EventStar::TrainGuest(CyclistData& star, int trainingLevel) {
    TrainingManager& trainings = TrainingManager::Instance();
    const TrainingBenefitsPtr own = trainings.GetCurrentBenefitsForCyclist(star.CyclistId());
    if (!own || own->CardLevel < trainingLevel)
        star.SetPredefinedTrainingData(
            trainings.GetBenefitsForCyclistCard(star.StaticData->LeagueLevel, trainingLevel));
}

std::vector<int> EventStar::TeamWith(const std::vector<int>& playerRiders, int starId) {
    std::vector<int> ids = playerRiders;
    std::erase(ids, starId);
    ids.resize(std::size_t(TeamData::CYCLISTS - 1), 1);
    ids.push_back(starId);
    return ids;
}

static Task RaiseTraining(CyclistPtr star, int level) {
    TrainingManager& trainings = TrainingManager::Instance();
    const auto& levels = trainings.TrainingStaticDataList[std::size_t(int(star->LeagueLevel) - 1)];
    if (level < 1 || std::size_t(level) > levels.size())
        co_return;
    Answer<> trained;
    trainings.SetHigherTrainingLevelAsDefaultForCyclist(
        star->CyclistId, level, *levels[std::size_t(level - 1)].Item, trained, trained);
    co_await trained;
}

// The game may have ended after the rider had arrived and before his bike had. If he no longer
// rides that bike, it is found by its number.
static Task RaiseBike(CyclistPtr star, int level, int number) {
    BikeManager& bikes = BikeManager::Instance();
    co_await bikes.BeLoaded();
    BikeDataPtr bike = bikes.GetCurrentBikeForCyclistAllowNull(star->CyclistId);
    if (!bike)
        bike = bikes.GetBikeData(number);
    Answer<> saved;
    if (bike)
        bikes.RaiseParts(bike->GeneratedBikeId, level, saved, saved);
    else
        bikes.CreateNewBikeData(star->LeagueLevel, star->Type, saved, saved, std::max(1, level),
                                star->CyclistId, true, number);
    co_await saved;
}

Task EventStar::Give(int cyclistId, int trainingLevel, int bikeLevel, int bikeNumber) {
    const std::string player = PlayerSide::ProfileId();
    const CyclistPtr star = FindCyclistStaticData(cyclistId);
    if (!star || !ItemDatabase::Instance().GetCyclistItemByID(cyclistId)) {
        Log::Error("EventStar::Give - there is no rider " + std::to_string(cyclistId));
        co_return;
    }
    for (bool isDone = false; !isDone && PlayerSide::ProfileId() == player;) {
        try {
            if (!PlayerInventory::Instance().GetOwnedCyclist(cyclistId)) {
                Answer<> given;
                OrbituneManager::Instance().GiveCyclist(cyclistId, trainingLevel, -1, given, given);
                co_await given;
            }
            co_await RaiseTraining(star, trainingLevel);
            co_await RaiseBike(star, bikeLevel, bikeNumber);
            isDone = true;
        } catch (const FailedAnswer&) {
        }
        if (!isDone)
            co_await RealSeconds(SECONDS_BETWEEN_TRIES);
    }
}

} // namespace Kwy

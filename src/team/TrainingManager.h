#pragma once

#include "backend/model/Transactions.h"
#include "base/Dates.h"
#include "data/RiderTables.h"
#include "runtime/Globals.h"
#include "runtime/Singleton.h"
#include "team/RelationEntries.h"
#include "team/TrainingBenefits.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Larkvane::Orbitune::Entities {
struct Setting;
}

namespace Kwy {

class CyclistData;
namespace Entities = Larkvane::Orbitune::Entities;

// A level of the catalogue: what reaching it costs, and what it brings.
struct TrainingStaticData {
    int TrainingLevel = 0;
    std::uint32_t DurationInSeconds = 0;
    Price TrainingPrice, SpeedupPrice;
    TrainingBenefitsPtr Benefits;
    std::shared_ptr<const Entities::Item> Item;

    std::uint32_t SoftCurrencyPrice() const;
    const std::string& Label() const { return *Item->Label; }
};

// A rider in training, until the new level is claimed.
struct TrainingState {
    std::shared_ptr<const Entities::ItemUpgrade> UpgradedItem; // none in the lesson of the start
    int CyclistId = 0, TargetLevel = 0;
    std::uint32_t SpeedUpPriceFactor = 1;
    DateTime StartTime, EndTime;

    int RemainingTimeInSeconds() const;
    int CurrentSpeedUpPrice() const;
    Price GetCurrentSpeedUpPrice() const;
};

// The riders' training. A running one is an upgrade on the backend; who trains and which level
// everybody has reached is in one entry for each rider there. Of a rider's wishes only one is under
// way at a time: another tap does nothing and is called back at once, and what follows a payment
// waits for its turn.
class TrainingManager : public Singleton<TrainingManager> {
public:
    using LevelList = std::vector<TrainingStaticData>;
    // By league - 1. Place i of the first leads to level i + 1, place i of the second from level i
    // several levels up at once.
    std::vector<LevelList> TrainingStaticDataList, TrainingStaticDataListMulti;

    void Initialize(Callback<void(bool)> callback);
    bool IsLoaded() const { return !cyclistsBenefits.empty(); } // everybody has a level
    void LoadTrainingStaticData(Callback<> callback = {});
    Task Refresh(); // the same, for tasks; throws a FailedAnswer

    void TrainCyclist(const CyclistPtr& cyclist, bool isMultiTraining, Callback<> callback,
                      ErrorCallback errorCallback, bool forceForTutorial = false);
    void SpeedUpTraining(int cyclistId, Callback<> callback, ErrorCallback errorCallback,
                         bool forceForTutorial = false);
    void FinishTraining(int cyclistId, Callback<> callback, ErrorCallback errorCallback);
    void SpeedUpAllExistingTrainings();
    // For riders who come trained, and for those who leave.
    void SetHigherTrainingLevelAsDefaultForCyclist(int cyclistId, int level,
                                                   const Entities::Item& item, Callback<> callback,
                                                   ErrorCallback errorCallback);
    void DeleteCyclistTrainingData(int cyclistId, Callback<> callback, ErrorCallback errorCallback);

    const std::vector<TrainingState>& GetCurrentTrainings() const { return trainings; }
    const TrainingState* GetCurrentTrainingOfCyclist(int cyclistId) const; // none when idle
    bool IsCyclistInTraining(int cyclistId) const {
        return GetCurrentTrainingOfCyclist(cyclistId) != nullptr;
    }
    bool HasOngoingRequest(int cyclistId) const; // cards show that they wait
    bool AnyTrainingsInProgress() const { return !trainings.empty(); }
    bool AnyTrainingDone() const { return FindHighestTrainingLevel() > 1; }
    int HowManyRidersUpgrading() const { return int(trainings.size()); }
    int HowManyRidersFinishedTrainingAndAwaitingClaim() const;

    // None for riders whom the player does not own.
    TrainingBenefitsPtr GetCurrentBenefitsForCyclist(int cyclistId);
    TrainingBenefitsPtr GetNextLevelBenefitsForCyclist(int cyclistId, bool isMultiTraining) const;
    // None past the last level, empty benefits for level 0.
    TrainingBenefitsPtr GetBenefitsForCyclistCard(LeagueCategory league, int level) const;
    // The step that a rider would train for next; none at the end.
    const TrainingStaticData* NextTraining(int cyclistId, LeagueCategory league,
                                           bool isMultiTraining) const;

    int MaxLevelOfTrainingForLeague(LeagueCategory league) const;
    int TrainingsLeft() const;            // until all of his riders have learnt everything
    int FindHighestTrainingLevel() const; // 1 at least
    int FindAmountOfCyclistsWithTrainingLevel(LeagueCategory league, int targetLevel) const;
    bool HaveEnoughResourcesToTrainCyclist(const CyclistData& cyclist, bool isMultiTraining) const;
    bool CanSpeedUpCyclistById(int cyclistId) const;

    // A training that only looks as if it ran, for the lesson of the start.
    int AddFakeTutorialTraining(); // its rider, or -1
    void ClearAllFakeTrainings() { trainings.clear(); }

private:
    Task LoadAll(Callback<void(bool)> callback);
    Task LoadCatalogue();
    Task LoadCatalogueAndTell(Callback<> callback);
    void SetTrainingSettings(const std::vector<Entities::Setting>& settings);
    void ReadBenefits();
    Task AddMissingEntries();
    Value EntryOf(const Entities::ItemUpgrade& upgrade) const; // none where nobody trains for it
    Value Corrected(Value entry, const Entities::ItemUpgrade& upgrade) const;
    Task AttachUpgrades(std::vector<Entities::ItemUpgrade> upgrades);

    // Every change goes this way: alone for its rider, on data that is not in doubt, and with a
    // look at what the backend really did.
    Task Change(int cyclistId, Task change, Callback<> callback, ErrorCallback errorCallback);
    Task ChangeInTurn(int cyclistId, Task change, Callback<> callback, ErrorCallback errorCallback);
    Task Train(CyclistPtr cyclist, bool isMultiTraining);
    Task End(int cyclistId, bool speedUp);
    Task WriteLevel(int cyclistId, int level, std::string label);
    Task Forget(int cyclistId);

    int MultiTrainingLevels() const;
    int KnownLevel(int cyclistId) const; // 0 when nothing is known

    RelationEntries entries{Globals::CYCLIST_TRAINING_ORBITUNE_RELATION_TYPE_NAME,
                            "TrainingManager"};
    std::vector<TrainingState> trainings;
    std::map<int, TrainingBenefitsPtr> cyclistsBenefits;
    std::vector<int> CyclistIdWithOngoingRequests;
    int changesEnded = 0;
};

} // namespace Kwy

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

// A training level of the catalogue: its price and its effect.
struct TrainingStaticData {
    int TrainingLevel = 0;
    std::uint32_t DurationInSeconds = 0;
    Price TrainingPrice, SpeedupPrice;
    TrainingBenefitsPtr Benefits;
    std::shared_ptr<const Entities::Item> Item;

    std::uint32_t SoftCurrencyPrice() const;
    const std::string& Label() const { return *Item->Label; }
};

// A running or finished training, until its level is claimed.
struct TrainingState {
    std::shared_ptr<const Entities::ItemUpgrade> UpgradedItem; // none in the first lessons
    int CyclistId = 0, TargetLevel = 0;
    std::uint32_t SpeedUpPriceFactor = 1;
    DateTime StartTime, EndTime;

    int RemainingTimeInSeconds() const;
    int CurrentSpeedUpPrice() const;
    Price GetCurrentSpeedUpPrice() const;
};

// The riders' training. A running training is an upgrade on the backend. The rider who trains, and
// the level that each rider has, are in one entry for each rider there. A rider takes only one
// change at a time: another tap meanwhile does nothing, and its callback runs at once; what follows
// a payment waits for its turn.
class TrainingManager : public Singleton<TrainingManager> {
public:
    using LevelList = std::vector<TrainingStaticData>;
    // The first index is the league - 1. Entry i of the first list trains a rider to level i + 1.
    // Entry i of the second trains him from level i, several levels at once.
    std::vector<LevelList> TrainingStaticDataList, TrainingStaticDataListMulti;

    void Initialize(Callback<void(bool)> callback);
    bool IsLoaded() const { return !cyclistsBenefits.empty(); } // every rider has a level then
    void LoadTrainingStaticData(Callback<> callback = {});
    Task Refresh(); // loads the trainings again; throws a FailedAnswer

    void TrainCyclist(const CyclistPtr& cyclist, bool isMultiTraining, Callback<> callback,
                      ErrorCallback errorCallback, bool forceForTutorial = false);
    void SpeedUpTraining(int cyclistId, Callback<> callback, ErrorCallback errorCallback,
                         bool forceForTutorial = false);
    void FinishTraining(int cyclistId, Callback<> callback, ErrorCallback errorCallback);
    void SpeedUpAllExistingTrainings();
    // For riders who come with training, and for those who leave.
    void SetHigherTrainingLevelAsDefaultForCyclist(int cyclistId, int level,
                                                   const Entities::Item& item, Callback<> callback,
                                                   ErrorCallback errorCallback);
    void DeleteCyclistTrainingData(int cyclistId, Callback<> callback, ErrorCallback errorCallback);

    const std::vector<TrainingState>& GetCurrentTrainings() const { return trainings; }
    const TrainingState* GetCurrentTrainingOfCyclist(int cyclistId) const; // none if he is idle
    bool IsCyclistInTraining(int cyclistId) const {
        return GetCurrentTrainingOfCyclist(cyclistId) != nullptr;
    }
    bool HasOngoingRequest(int cyclistId) const; // his card shows that it waits
    bool AnyTrainingsInProgress() const { return !trainings.empty(); }
    bool AnyTrainingDone() const { return FindHighestTrainingLevel() > 1; }
    int HowManyRidersUpgrading() const { return int(trainings.size()); }
    int HowManyRidersFinishedTrainingAndAwaitingClaim() const;

    // None for riders whom the player does not own.
    TrainingBenefitsPtr GetCurrentBenefitsForCyclist(int cyclistId);
    TrainingBenefitsPtr GetNextLevelBenefitsForCyclist(int cyclistId, bool isMultiTraining) const;
    // None past the last level, empty benefits for level 0.
    TrainingBenefitsPtr GetBenefitsForCyclistCard(LeagueCategory league, int level) const;
    // The next training that a rider can get; none if he is fully trained.
    const TrainingStaticData* NextTraining(int cyclistId, LeagueCategory league,
                                           bool isMultiTraining) const;

    int MaxLevelOfTrainingForLeague(LeagueCategory league) const;
    int TrainingsLeft() const;            // until all of his riders are fully trained
    int FindHighestTrainingLevel() const; // at least 1
    int FindAmountOfCyclistsWithTrainingLevel(LeagueCategory league, int targetLevel) const;
    bool HaveEnoughResourcesToTrainCyclist(const CyclistData& cyclist, bool isMultiTraining) const;
    bool CanSpeedUpCyclistById(int cyclistId) const;

    // Shows a training that does not really run, for a lesson of the first start.
    int AddFakeTutorialTraining(); // gives its rider, or -1
    void ClearAllFakeTrainings() { trainings.clear(); }

private:
    Task LoadAll(Callback<void(bool)> callback);
    Task LoadCatalogue();
    Task LoadCatalogueAndTell(Callback<> callback);
    void SetTrainingSettings(const std::vector<Entities::Setting>& settings);
    void ReadBenefits();
    Task AddMissingEntries();
    Value EntryOf(const Entities::ItemUpgrade& upgrade) const; // none if no rider trains for it
    Value Corrected(Value entry, const Entities::ItemUpgrade& upgrade) const;
    Task AttachUpgrades(std::vector<Entities::ItemUpgrade> upgrades);

    // The player's changes of trainings run through this: one at a time for each rider, only after
    // data in doubt has been read again, and with a look at the result afterwards.
    Task Change(int cyclistId, Task change, Callback<> callback, ErrorCallback errorCallback);
    Task ChangeInTurn(int cyclistId, Task change, Callback<> callback, ErrorCallback errorCallback);
    Task Train(CyclistPtr cyclist, bool isMultiTraining);
    Task End(int cyclistId, bool speedUp);
    Task WriteLevel(int cyclistId, int level, std::string label);
    Task Forget(int cyclistId);

    int MultiTrainingLevels() const;
    int KnownLevel(int cyclistId) const; // 0 if he has no entry

    RelationEntries entries{Globals::CYCLIST_TRAINING_ORBITUNE_RELATION_TYPE_NAME,
                            "TrainingManager"};
    std::vector<TrainingState> trainings;
    std::map<int, TrainingBenefitsPtr> cyclistsBenefits;
    std::vector<int> CyclistIdWithOngoingRequests;
    int changesEnded = 0;
};

} // namespace Kwy

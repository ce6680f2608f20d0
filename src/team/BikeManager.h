#pragma once

#include "data/BikePartItemReward.h"
#include "data/NewBike.h"
#include "runtime/Globals.h"
#include "runtime/Singleton.h"
#include "runtime/TryAgain.h"
#include "team/BikeData.h"
#include "team/RelationEntries.h"

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Kwy {

class EtapeData;

BikePtr FindBikeStaticData(int id); // none for an unknown id

// The chances of the levels 2 to 10 for bike parts that a building of the camp makes, by the
// building's level.
struct BikePartsCampProductionDistrib {
    int BuildingLevel = 0;
    float BPLvl2Probability = 0, BPLvl3Probability = 0, BPLvl4Probability = 0,
          BPLvl5Probability = 0, BPLvl6Probability = 0, BPLvl7Probability = 0,
          BPLvl8Probability = 0, BPLvl9Probability = 0, BPLvl10Probability = 0;
};

// The player's bikes, one entry each on the backend. A bike takes only one change at a time:
// another tap meanwhile does nothing, and its callback runs at once; what follows a payment waits
// for its turn. A load makes new objects, so remember a bike by its generated id.
class BikeManager : public Singleton<BikeManager> {
public:
    void Begin();    // at each start of the game: forgets what was there before
    Event<> Arrived; // when they have been loaded after Begin()
    void LoadData(Callback<> callback = {}, ErrorCallback errorCallback = {});
    Task Reload();   // loads them again; throws a FailedAnswer
    Task BeLoaded(); // loads them if that has not happened yet: a payment may come before that
    void ReloadBikeData(); // builds the list again from the last answer, without a request

    const std::vector<BikeDataPtr>& BikesDataList() const { return bikesData; }
    BikeDataPtr GetBikeData(int generatedId) const;
    BikeDataPtr GetCurrentBikeForCyclistAllowNull(int cyclistId) const;
    BikeCardState GetProperCardStateFor(const BikeDataPtr& bike, const CyclistData* cyclist) const;

    // Creates bikes. They are in the list at once, and stored if `save` is set. Choose the number
    // first if the gift may be repeated: if a bike has that number already, it is returned.
    static int NewGeneratedId(); // random, so that no other phone gives the same one
    BikeDataPtr CreateNewBikeData(LeagueCategory rarity, CyclistType speciality,
                                  Callback<> callback, ErrorCallback errorCallback,
                                  int bikeLevelAtStart = 1, int assignToCyclist = -1,
                                  bool save = true, int generatedId = NewGeneratedId());
    std::vector<BikeDataPtr> CreateNewBikesData(const std::vector<NewBike>& bikes,
                                                Callback<> callback, ErrorCallback errorCallback);
    // Stores the bike as it is now.
    void UpdateBikeData(const BikeDataPtr& bike, Callback<> callback, ErrorCallback errorCallback);
    void DeleteBikeData(const BikeDataPtr& bike, Callback<> callback, ErrorCallback errorCallback);
    // Gives the rider that bike, and his old one to its former rider. If he has that bike already,
    // it is taken off.
    void ChangeBike(int cyclistId, int generatedBikeId, Callback<> callback,
                    ErrorCallback errorCallback);
    void TakeBike(int cyclistId, Callback<> callback, ErrorCallback errorCallback);
    // Raises all parts of a bike to this level. Better parts stay, and none gets beyond its highest
    // level.
    void RaiseParts(int generatedBikeId, int level, Callback<> callback,
                    ErrorCallback errorCallback);

    // Parts. The level rises when the finished upgrade is claimed, or when the player pays to end
    // it early.
    void UpgradeBike(const BikeDataPtr& bike, BikePartType part, Callback<> callback,
                     ErrorCallback errorCallback, bool forceForTutorial = false);
    void SpeedUpBikeUpgrade(const BikeDataPtr& bike, Callback<> callback,
                            ErrorCallback errorCallback, bool fromSpeedUp = true,
                            bool forceForTutorial = false);
    void FinishBikeUpgrade(const BikeDataPtr& bike, Callback<> callback,
                           ErrorCallback errorCallback) {
        SpeedUpBikeUpgrade(bike, std::move(callback), std::move(errorCallback), false);
    }
    Task MakePaidPart(Value paid, bool isDone);   // after a part, or its early end, was paid
    static bool IsPartOwed(const BikeData& bike); // ordered, while its payment is still to come
    bool HasOngoingRequest(const BikeData& bike) const {
        return busyBikes.contains(bike.GeneratedBikeId);
    }

    const BikeUpgradeStaticData* GetNextUpgrade(const BikeDataPtr& bike, BikePartType part) const;
    static std::shared_ptr<const BikePartItem>
    GetBikePartItemForUpgrade(const BikeUpgradeStaticData* upgrade);
    bool HaveEnoughPartsForUpgrade(const BikeUpgradeStaticData* upgrade) const;
    bool IsUpgradePurchasable(const BikeDataPtr& bike, BikePartType part) const;
    // The label of the part that is missing first; none if the player has enough parts for at least
    // one upgrade.
    std::optional<std::string>
    CantAffordAnyNextUpgradeBecauseOfBikeParts(const BikeDataPtr& bike) const;

    std::vector<BikeDataPtr> GetOngoingUpgrades() const;
    int HowManyPlayerRidersBikesUpgrading() const { return int(GetOngoingUpgrades().size()); }
    int HowManyPlayerRidersBikesUpgradesFinishedAwaitingClaim() const;
    bool AnyUpgradeDone() const;
    bool AnyUpgradesInProgress() const { return !GetOngoingUpgrades().empty(); }
    int GetTotalAmountOfBikeParts() const;
    static std::string GetPartNameLocalized(BikePartType part);

    // For the lessons of the first start.
    void AddFakeUpgrade();
    void DoTutorialUpgrade();
    void SpeedUpAllExistingUpgrades();

    // Random parts for rewards, as good as a stage of the career gives.
    // `maximumAllowedAmountOfDifferentTypes` limits how many different ones there are.
    struct Draw {
        int totalCountToGive = 0, maximumAllowedAmountOfDifferentTypes = 1;
        std::optional<BikePartType> requiredType = {};
        bool takeSelectedStage = false;        // otherwise the first stage that is not passed
        int forcedQuality = 0;                 // 0: random
        std::shared_ptr<EtapeData> stage = {}; // decides instead of both
    };
    static std::vector<BikePartItemReward> RandomizeBikePartRewards(const Draw& draw);
    // So many parts whose kind is not decided yet.
    static std::vector<BikePartItemReward> GetGenericListOfBikePartsRewards(int count);
    // Gives nothing yet: no building of the camp has such chances.
    static std::vector<BikePartItemReward>
    SelectBikePartsRewardFromDistribution(const BikePartsCampProductionDistrib& row, int amount);
    static ItemsCollection
    ParseBikeRewardsToItemsCollection(const std::vector<BikePartItemReward>& rewards,
                                      ItemsCollection addToCollection = {});

private:
    void AskForBikes();
    void ReadEntries();
    Task GiveDefaultBikes();
    Task LoadAndTell(Callback<> callback, ErrorCallback errorCallback);
    Task Write(std::vector<BikeDataPtr> bikes);
    Task Store(std::vector<BikeDataPtr> bikes);
    BikeDataPtr AddBike(const NewBike& bike, int level, int cyclistId);
    BikeDataPtr LessonBike();

    // The player's changes of bikes run through this: one at a time for each bike, and only after
    // data in doubt has been read again.
    Task Change(std::vector<int> generatedIds, Task change, Callback<> callback,
                ErrorCallback errorCallback);
    Task ChangeInTurn(std::vector<int> generatedIds, Task change, Callback<> callback,
                      ErrorCallback errorCallback);
    Task Raise(int generatedId, int level);
    Task Upgrade(int generatedId, BikePartType part);
    Task SetPart(BikeDataPtr bike, BikePartType part, bool isDone);
    Task EndUpgrade(int generatedId, bool fromSpeedUp, bool isFree, int shownPrice);
    Task Delete(int generatedId);
    Task Swap(int cyclistId, int generatedBikeId);
    Task TakeOff(int cyclistId);

    RelationEntries entries{Globals::CYCLIST_BIKES_ORBITUNE_RELATION_TYPE_NAME, "BikeManager"};
    std::vector<BikeDataPtr> bikesData;
    std::set<int> busyBikes;
    TryAgain tryAgain;
};

} // namespace Kwy

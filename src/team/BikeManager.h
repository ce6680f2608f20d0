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

BikePtr FindBikeStaticData(int id); // none for an unknown one

// How good the parts are that a level of a camp's building makes: the chances of levels 2 to 10.
struct BikePartsCampProductionDistrib {
    int BuildingLevel = 0;
    float BPLvl2Probability = 0, BPLvl3Probability = 0, BPLvl4Probability = 0,
          BPLvl5Probability = 0, BPLvl6Probability = 0, BPLvl7Probability = 0,
          BPLvl8Probability = 0, BPLvl9Probability = 0, BPLvl10Probability = 0;
};

// The player's bikes, one entry each on the backend. Of a bike's changes only one is under way at a
// time: another tap does nothing and is called back at once, and what follows a payment waits for
// its turn. A load makes new objects, so remember a bike by its generated id.
class BikeManager : public Singleton<BikeManager> {
public:
    void Begin();    // at each start of the game: forgets what was there before
    Event<> Arrived; // once they are loaded after such a start
    void LoadData(Callback<> callback = {}, ErrorCallback errorCallback = {});
    Task Reload();         // the same, for tasks; throws a FailedAnswer
    Task BeLoaded();       // only where they are not there yet: a payment may come before them
    void ReloadBikeData(); // from what was loaded last, without a request

    const std::vector<BikeDataPtr>& BikesDataList() const { return bikesData; }
    BikeDataPtr GetBikeData(int generatedId) const;
    BikeDataPtr GetCurrentBikeForCyclistAllowNull(int cyclistId) const;
    BikeCardState GetProperCardStateFor(const BikeDataPtr& bike, const CyclistData* cyclist) const;

    // New bikes. They are in the list at once, and stored where `save` says so. Choose the number
    // first if the gift may be repeated: then it gives the bike that is there already under it.
    static int NewGeneratedId(); // that no phone has ever given
    BikeDataPtr CreateNewBikeData(LeagueCategory rarity, CyclistType speciality,
                                  Callback<> callback, ErrorCallback errorCallback,
                                  int bikeLevelAtStart = 1, int assignToCyclist = -1,
                                  bool save = true, int generatedId = NewGeneratedId());
    std::vector<BikeDataPtr> CreateNewBikesData(const std::vector<NewBike>& bikes,
                                                Callback<> callback, ErrorCallback errorCallback);
    // Writes it as it is.
    void UpdateBikeData(const BikeDataPtr& bike, Callback<> callback, ErrorCallback errorCallback);
    void DeleteBikeData(const BikeDataPtr& bike, Callback<> callback, ErrorCallback errorCallback);
    // Gives the rider that bike, and his old one to its former rider. If he has that bike already,
    // it is taken off.
    void ChangeBike(int cyclistId, int generatedBikeId, Callback<> callback,
                    ErrorCallback errorCallback);
    void TakeBike(int cyclistId, Callback<> callback, ErrorCallback errorCallback);
    // For a bike that comes with better parts: none gets worse, and none better than it can be.
    void RaiseParts(int generatedBikeId, int level, Callback<> callback,
                    ErrorCallback errorCallback);

    // Parts. The level rises when the finished upgrade is claimed, or is paid to end at once.
    void UpgradeBike(const BikeDataPtr& bike, BikePartType part, Callback<> callback,
                     ErrorCallback errorCallback, bool forceForTutorial = false);
    void SpeedUpBikeUpgrade(const BikeDataPtr& bike, Callback<> callback,
                            ErrorCallback errorCallback, bool fromSpeedUp = true,
                            bool forceForTutorial = false);
    void FinishBikeUpgrade(const BikeDataPtr& bike, Callback<> callback,
                           ErrorCallback errorCallback) {
        SpeedUpBikeUpgrade(bike, std::move(callback), std::move(errorCallback), false);
    }
    Task MakePaidPart(Value paid, bool isDone); // what follows the payment of a part, or of its end
    static bool IsPartOwed(const BikeData& bike); // ordered, while its payment still waits
    bool HasOngoingRequest(const BikeData& bike) const {
        return busyBikes.contains(bike.GeneratedBikeId);
    }

    const BikeUpgradeStaticData* GetNextUpgrade(const BikeDataPtr& bike, BikePartType part) const;
    static std::shared_ptr<const BikePartItem>
    GetBikePartItemForUpgrade(const BikeUpgradeStaticData* upgrade);
    bool HaveEnoughPartsForUpgrade(const BikeUpgradeStaticData* upgrade) const;
    bool IsUpgradePurchasable(const BikeDataPtr& bike, BikePartType part) const;
    // The label of the part that is missing first; none while one of the parts can be improved.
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

    // Draws of parts for rewards, by what the career has reached. At most so many of them are
    // different ones.
    struct Draw {
        int totalCountToGive = 0, maximumAllowedAmountOfDifferentTypes = 1;
        std::optional<BikePartType> requiredType = {};
        bool takeSelectedStage = false; // else the first one that is not passed
        int forcedQuality = 0;          // 0: by chance
    };
    static std::vector<BikePartItemReward> RandomizeBikePartRewards(const Draw& draw);
    // So many parts whose kind is still open.
    static std::vector<BikePartItemReward> GetGenericListOfBikePartsRewards(int count);
    // Nothing yet: no building of the camp has chances of its own.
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

    // Every change goes this way: alone for its bikes, and on data that is not in doubt.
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

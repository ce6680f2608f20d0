#pragma once

#include "base/Dates.h"
#include "data/RiderTables.h"
#include "engine/Task.h"
#include "player/StateRecord.h"

#include <deque>
#include <vector>

namespace Kwy {

// How far the player has brought one race action. While an upgrade runs or waits for its claim, the
// target is one level above the level.
struct ActionLevelingData {
    ActionLevelingStaticData StaticData;
    int Level = 1, TargetLevel = 1;
    DateTime UpgradeEndTime;

    bool IsUpgrading() const { return Level != TargetLevel; }
    int RemainingTimeInSeconds() const;
    int GetSpeedUpCost() const; // 0 once it only waits for its claim

    // Level n is entry n - 1, whatever its row says. None outside the list.
    const ActionLevelStaticData* GetLevelStaticDataAllowNull(int level) const;
    const ActionLevelStaticData* GetCurrentLevelStaticDataAllowNull() const {
        return GetLevelStaticDataAllowNull(Level);
    }
    const ActionLevelStaticData* GetNextLevelStaticDataAllowNull() const {
        return GetLevelStaticDataAllowNull(Level + 1);
    }

    // What the levels up to this one add to an effect, with the help of the camp.
    int GetEffect(std::size_t index, int untilLevel) const;
    int GetCurrentEffect(std::size_t index) const { return GetEffect(index, Level); }
    int GetTotalEffectValue(std::size_t index) const {
        return GetEffect(index, int(StaticData.LevelsList.size()));
    }
};

// The levels of the race actions, which help all riders of the player's team. All of them are one
// property of his profile. Of an action's changes only one is under way at a time: another tap does
// nothing and is called back at once.
class ActionsLevelingManager : public Player::StateRecord, public Tracked {
public:
    static ActionsLevelingManager& Instance();

    std::vector<ActionLevelingData> ActionLevelingDataList; // in the order of the table
    std::deque<CyclistActionType> UpgradePopupsQueue;       // done, but not yet shown

    void Init();
    void LoadActionsLevelingStaticData(); // from the profile, without what was not saved

    ActionLevelingData* GetActionData_AllowNull(CyclistActionType action);
    int GetCurrentLevelActionData(CyclistActionType action); // 1 without a record
    int FindHighestUpgradeLevel() const;
    int FindLowestUpgradeLevel() const;
    bool ToBeClaimed(const ActionLevelingData& data) const;
    int HowManyUpgradesToClaim() const;
    std::vector<ActionLevelingData*> GetOngoingUpgrades();
    int GetOngoingUpgradesCount() const;
    bool AnyUpgradeDone() const { return FindHighestUpgradeLevel() > 1; }
    bool AnyUpgradeInProgress() const; // true from the first upgrade on
    bool DoesActionAtMaxLevel(const ActionLevelingData& data) const;
    bool CanUpgradeActionRequirementsMet(const ActionLevelingData& data) const;
    bool HasOngoingRequest(CyclistActionType action) const;
    // Whether the player has the coins for its next level. One that is ordered needs none any more.
    bool CanPayNextLevel(const ActionLevelingData& data) const;

    void UpgradeAction(CyclistActionType action, Callback<> callback, ErrorCallback errorCallback,
                       bool forceForTutorial = false);
    void SpeedUpUpgrade(CyclistActionType action, Callback<> callback, ErrorCallback errorCallback,
                        bool fromSpeedUp = true, bool forceForTutorial = false);
    void FinishUpgrade(CyclistActionType action, Callback<> callback, ErrorCallback errorCallback,
                       bool forceForTutorial = false) {
        SpeedUpUpgrade(action, std::move(callback), std::move(errorCallback), false,
                       forceForTutorial);
    }
    Task MakePaidLevel(Value paid, bool isDone); // what follows the payment of a level, or its end
    void SpeedUpAllExistingUpgrades();
    void AddFakeUpgrade(); // for the lesson of the start; a load removes it again

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    // They wait, and another team may be loaded meanwhile: each looks up the one that is there.
    static Task Change(CyclistActionType action, Task change, Callback<> callback,
                       ErrorCallback errorCallback);
    static Task Upgrade(CyclistActionType action, bool forceForTutorial);
    static Task EndUpgrade(CyclistActionType action, bool fromSpeedUp, bool isFree);
    Task Push();
    void Run(CyclistActionType action, Task change, Callback<> callback,
             ErrorCallback errorCallback, bool forceForTutorial);

    std::vector<CyclistActionType> busyActions;
};

} // namespace Kwy

#pragma once

#include "base/Dates.h"
#include "data/RiderTables.h"
#include "engine/Task.h"
#include "player/StateRecord.h"

#include <deque>
#include <vector>

namespace Kwy {

// One race action of the player. While its upgrade runs or waits to be claimed, the target level is
// one above the level.
struct ActionLevelingData {
    ActionLevelingStaticData StaticData;
    int Level = 1, TargetLevel = 1;
    DateTime UpgradeEndTime;

    bool IsUpgrading() const { return Level != TargetLevel; }
    int RemainingTimeInSeconds() const;
    int GetSpeedUpCost() const; // 0 if it only has to be claimed

    // The row of level n is entry n - 1, whatever number it has itself. None outside the list.
    const ActionLevelStaticData* GetLevelStaticDataAllowNull(int level) const;
    const ActionLevelStaticData* GetCurrentLevelStaticDataAllowNull() const {
        return GetLevelStaticDataAllowNull(Level);
    }
    const ActionLevelStaticData* GetNextLevelStaticDataAllowNull() const {
        return GetLevelStaticDataAllowNull(Level + 1);
    }

    // The sum of an effect over all levels up to this one, with what the camp adds.
    int GetEffect(std::size_t index, int untilLevel) const;
    int GetCurrentEffect(std::size_t index) const { return GetEffect(index, Level); }
    int GetTotalEffectValue(std::size_t index) const {
        return GetEffect(index, int(StaticData.LevelsList.size()));
    }
};

// The levels of the race actions, which help all riders of the player's team. All of them are one
// property of his profile. An action takes only one change at a time: another tap meanwhile does
// nothing, and its callback runs at once.
class ActionsLevelingManager : public Player::StateRecord, public Tracked {
public:
    static ActionsLevelingManager& Instance();

    std::vector<ActionLevelingData> ActionLevelingDataList; // in the order of the table
    std::deque<CyclistActionType> UpgradePopupsQueue; // finished, but their popup is still to come

    void Init();
    void LoadActionsLevelingStaticData(); // reads the profile; changes that were not saved are lost

    ActionLevelingData* GetActionData_AllowNull(CyclistActionType action);
    int GetCurrentLevelActionData(CyclistActionType action); // 1 if it has no record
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
    // Whether the player has the coins for the next level. A level that is ordered already needs
    // none.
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
    Task MakePaidLevel(Value paid, bool isDone); // after a level, or its early end, was paid
    void SpeedUpAllExistingUpgrades();
    void AddFakeUpgrade(); // for the lesson of the start; a load removes it again

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;

    // These tasks wait, and the records may be loaded again meanwhile. So each looks up the current
    // one.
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

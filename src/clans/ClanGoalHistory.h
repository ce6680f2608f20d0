#pragma once

#include "backend/model/Profile.h"
#include "base/Dates.h"
#include "player/StateRecord.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Kwy {

struct ClanRewardStaticData;

// A sprint: for some days the clan collects fans, and so does each member for himself. Where the
// clan reaches its goal, each member who has reached his own gets a pack.
struct ClanGoalData {
    DateTime CurrentSprintEndTime;
    int GoalFansToReachWholeClan = 0, CurrentFansThisSprintWholeClan = 0;
    int GoalFansToReachPersonal = 0, CurrentFansThisSprintPersonal = 0;
    std::string PackRewardName; // the text id of a pack: it finds the row of rewards
    bool RewardClaimed = false;
    bool JoinedClanAfterGoalDefined = false; // he takes part in the next goal, not in this one

    const ClanRewardStaticData& SelectedReward() const;
    bool IsPersonalGoalReached() const {
        return CurrentFansThisSprintPersonal >= GoalFansToReachPersonal;
    }
    bool IsGoalReached() const {
        return CurrentFansThisSprintWholeClan >= GoalFansToReachWholeClan &&
               IsPersonalGoalReached();
    }
    void AddFans(int fans);
};

// The goals of the player's clan. The backend knows none of this: each member keeps a copy in his
// own profile, and each phone merges them. The copy that was saved last says which goals there are,
// each member's own copy what he has won.
class ClanGoalHistory : public Player::StateRecord {
public:
    using Profiles = std::vector<Larkvane::Orbitune::Entities::Profile>;

    static ClanGoalHistory& Current(); // the player's

    // Reads it again from the player's profile, and merges what the members have.
    static void LoadWith(const Profiles& members);

    // The running goal; if there is none, a new one. None if there is no table of rewards.
    ClanGoalData* GetCurrentClanGoal(const Profiles& members);
    ClanGoalData* RunningGoal();
    ClanGoalData* GetClanGoalWhereThereIsSomethingToClaim();
    void AddFansToCurrentClanGoal(int fans);
    void AddUp(const Profiles& members); // sums up the fans of all members
    void Reset();                        // when the player joins or leaves a clan
    void Store(bool push);

    std::vector<ClanGoalData> History; // the oldest first
    DateTime LastUpdateTime;
    int ClanFans = 0; // of all members together, at the last merge

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
    void Merge(const Profiles& members);
    void AddUp(std::vector<ClanGoalHistory> copies);
};

} // namespace Kwy

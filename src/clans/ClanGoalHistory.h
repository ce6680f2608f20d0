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
    std::string PackRewardName; // names the row of the table with the rewards
    bool RewardClaimed = false;
    bool JoinedClanAfterGoalDefined = false; // he takes part from the next one on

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

    // The one that runs; a new one is begun where none does. None without a table of rewards.
    ClanGoalData* GetCurrentClanGoal(const Profiles& members);
    ClanGoalData* RunningGoal();
    ClanGoalData* GetClanGoalWhereThereIsSomethingToClaim();
    void AddFansToCurrentClanGoal(int fans);
    void AddUp(const Profiles& members); // the fans of the whole clan
    void Reset();                        // the player has come to a clan, or left one
    void Store(bool push);

    std::vector<ClanGoalData> History; // the oldest first
    DateTime LastUpdateTime;
    int ClanFans = 0; // all that the members have, as of the last merge

private:
    Value Save(bool nested) const override;
    void Load(const Value& object) override;
    void Merge(const Profiles& members);
    void AddUp(std::vector<ClanGoalHistory> copies);
};

} // namespace Kwy

#pragma once

#include "backend/model/ItemsCollection.h"
#include "backend/model/Profile.h"
#include "base/Errors.h"
#include "player/ProfileProperties.h"
#include "player/StateRecord.h"
#include "player/Unconfirmed.h"
#include "runtime/Singleton.h"

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy {
class MultiplayerStateData;
using Larkvane::Orbitune::Entities::Profile;
} // namespace Kwy

namespace Kwy::Player {

class PlayerStateData;

// Nothing on the backend belongs to this player yet.
class NoProfileError : public Error {
public:
    using Error::Error;
    SHARED_ERROR(NoProfileError)
};

// The player's profile on the backend, for the whole run. Reads answer from the loaded copy; writes
// change it and wait until somebody asks for a push: at once, or with the next batch.
class PlayerProfile : public Singleton<PlayerProfile>, public ProfileProperties {
public:
    // The properties that hold the records of features.
    static constexpr const char *UPGRADE_ACTIONS_SAVE_TAG = "UpgradesActions",
                                *PLAYER_BEHAVIOUR_SAVE_TAG = "PlayerBehaviour",
                                *DAILY_REWARD_SAVE_TAG = "DailyRewardSave",
                                *RATE_APP_SAVE_TAG = "RateApp",
                                *PLAYER_STATE_SAVE_TAG = "PlayerStateData",
                                *PLAYER_DAILY_TASKS_STATE_SAVE_TAG = "DailyTasks",
                                *MULTIPLAYER_STATE_SAVE_TAG = "MultiplayerStateData",
                                *TUTORIAL_STATE_SAVE_TAG = "TutorialData",
                                *CLAN_STATE_SAVE_TAG = "ClanData",
                                *CLAN_EVENT_STATE_SAVE_TAG = "ClanEventData",
                                *CLAN_EVENT_PLAYER_STATE_SAVE_TAG = "ClanEventDataPlayer",
                                *PROMOTION_HISTORY_STATE_SAVE_TAG = "PromoHistoryData",
                                *PURCHASE_HISTORY_STATE_SAVE_TAG = "IAPHistoryData",
                                *PRE_PURCHASE_HISTORY_STATE_SAVE_TAG = "PreIAPPromoData";

    void LoadPlayerProfile(Callback<> onSuccess, ErrorCallback onFail);
    // Takes over what another phone has written since into the properties that begin like this. If
    // one of them is a record, which is in memory, the game restarts. Throws a FailedAnswer.
    Task ReadAnew(std::vector<std::string> beginnings);
    bool IsLoaded() const { return playerProfile != nullptr; }
    // None, and an error, before the first load.
    const Profile* GetProfile() const;

    const Value& GetProperty(std::string_view name) const override;
    void SetProperty(std::string_view name, Value value) override;
    void UpdateProfile(Push push, Callback<> callback = {},
                       ErrorCallback errorCallback = {}) override;
    using ProfileProperties::UpdateProfile;

    // The records of features. Saving one writes it into the profile, and those that the phone
    // keeps too into its store.
    void SaveRecord(std::string_view tag, Push push, Callback<> callback = {},
                    ErrorCallback errorCallback = {});
    // Reads the record again: what another phone has written, or else the copy with the later
    // stamp. Its feature calls it at its place among the dynamic data.
    void LoadRecord(std::string_view tag, bool saveIfNeeded = false);
    // For a feature's own accessor. The record is made at its first use.
    StateRecord* Record(std::string_view tag); // none for an unknown tag

    void SaveAfterLoad(); // what was asked for while the player was being built

    Player::PlayerStateData& PlayerStateData();
    Kwy::MultiplayerStateData& MultiplayerStateData();
    // Without `save` the callback runs at once.
    void SavePlayerStateData(Callback<> callback = {}, bool save = true,
                             ErrorCallback errorCallback = {}, bool saveLater = false);
    void SaveMultiplayerStateData(Callback<> callback, bool save);
    void SaveTutorialStateData(Callback<> callback, bool save);
    void SavePlayerBehaviourData(bool saveImmediately);
    void SaveDailyRewardData(bool saveImmediately);
    void SaveRateAppData(bool saveImmediately);
    void SavePlayerDailyTasksStateData(Callback<> callback = {}, ErrorCallback errorCallback = {});
    void SavePromotionHistoryData(Callback<> callback = {}, ErrorCallback errorCallback = {});

    // True: the disk has refused saves, which wait in memory.
    bool IsDiskFull() { return IsLoaded() && unconfirmed.IsDiskFull(); }

    // The team's name: an invented one, which the player may replace once by his own.
    std::string UniqueTeamName() const;
    std::string GetDefaultTeamName() const;
    // Answers false for a name that is taken. Without an answer the callback is not called.
    void SetUniqueTeamName(bool withUniqueCheck, std::string name, Callback<void(bool)> callback,
                           ErrorCallback errorCallback = {});
    void SetTeamName(const std::string& name, Callback<void(bool)> callback = {},
                     ErrorCallback errorCallback = {});
    void SetNameChanged();
    bool WasNameChanged() const;

    // The trail of what the player did last: ten steps with the time between them.
    void SetStepDone(std::string_view stepName, bool update = true);
    DateTime GetLastStepTime() const;

    int GetPreviousSessionPlayTime(bool reset); // seconds
    std::string GetFirstLoginTime() const;      // ticks of the server's clock
    void SetFirstLoginTime(const std::string& ticks);
    std::string GetGameVersionOnWhichProfileWasCreated() const;
    int GetNumberOfDaysFromProfileCreation() const;

    // Called when the player has reached a level: with the level, its rewards, what to do once they
    // have been claimed, and the stamina among them.
    Callback<void(int, const ItemsCollection&, Callback<>, int)> LevelUpCallback;
    // False when no screen can show it now: it then waits until LevelUpCallback is set again.
    bool ShowLevelUp(int level, Callback<> done);

protected:
    void OnUpdate() override;
    void OnPause(bool paused) override;
    std::optional<DateTime> CreationDate() const override;

private:
    struct Listener {
        Callback<> callback;
        ErrorCallback errorCallback;
    };
    // Properties that are sent together, and the listeners that wait for the answer.
    struct Batch {
        std::vector<std::string> names;
        std::vector<Listener> listeners;
    };
    using BatchPtr = std::shared_ptr<Batch>;

    void ProfileReceived(std::shared_ptr<Profile> profile);
    void SetPlayerFlag();
    bool MaySave() const;
    Task SaveMarkedRecords();

    void SendAtEndOfFrame();
    bool MustWait();
    Task SendPending(); // in the steps below, which return their failure, if any
    TaskOf<ErrorPtr> WaitForTurn();
    BatchPtr TakePending();
    void LookSoon();
    TaskOf<ErrorPtr> LookForOthers();
    TaskOf<ErrorPtr> Send(BatchPtr batch);
    TaskOf<ErrorPtr> SendTogether(std::vector<std::string> names);
    void EndPush(const std::vector<Listener>& waiting, const ErrorPtr& failure);
    void TakeBack(const std::string& name);
    bool IsAnyOnTheWay(const std::vector<std::string>& names) const;
    void SetPlayTime();

    void WriteRecord(std::string_view tag);
    void ReadInto(StateRecord& record, std::string_view tag, const Value& saved);

    std::shared_ptr<Profile> playerProfile;
    Unconfirmed unconfirmed;
    std::vector<std::string> pending; // names of what was set since its last push
    std::vector<Listener> listeners;  // of the push at the end of this frame
    std::vector<BatchPtr> onTheWay;
    bool isSending = false; // at the end of this frame
    // After a push that failed, or a while in the background, another phone may have played on.
    bool isInDoubt = false;
    DateTime pausedAt;

    bool playerProfileUpdateNeeded = false;
    float profileUpdateTimer = 5; // seconds until the next batch
    bool countPreviousSessionPlayTime = false;
    std::deque<std::string> lastPlayerSteps;
    Callback<void(int, const ItemsCollection&, Callback<>, int)> toldOfLevels;

    std::map<std::string, std::unique_ptr<StateRecord>, std::less<>> records;
    std::set<std::string, std::less<>> savesAfterLoad; // asked for while the player was being built
    TaskHandle autosave;
};

} // namespace Kwy::Player

namespace Kwy {
using Player::PlayerProfile;
}

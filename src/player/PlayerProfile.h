#pragma once

#include "backend/model/ItemsCollection.h"
#include "backend/model/Profile.h"
#include "player/ProfileProperties.h"
#include "player/StateRecord.h"
#include "runtime/Singleton.h"

#include <deque>
#include <memory>
#include <string>
#include <string_view>

namespace Kwy {
class MultiplayerStateData;
using Larkvane::Orbitune::Entities::Profile;
} // namespace Kwy

namespace Kwy::Player {

class PlayerStateData;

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
    bool IsLoaded() const { return playerProfile != nullptr; }
    // None, and an error, before the first load.
    const Profile* GetProfile() const;

    const Value& GetProperty(std::string_view name) const override;
    void SetProperty(std::string_view name, Value value) override;
    void UpdateProfile(Callback<> callback = {}, ErrorCallback errorCallback = {}) override;

    // The records. Saving one writes it into the profile, and those that the phone keeps too into
    // its store; `save` pushes at once.
    Player::PlayerStateData& PlayerStateData();
    Kwy::MultiplayerStateData& MultiplayerStateData();
    void SavePlayerStateData(Callback<> callback = {}, bool save = true,
                             ErrorCallback errorCallback = {}, bool saveLater = false);
    void SaveMultiplayerStateData(Callback<> callback, bool save);
    void SaveTutorialStateData(Callback<> callback, bool save);
    void SavePlayerActionUpgradesData(Callback<> callback = {});
    void SavePlayerBehaviourData(bool saveImmediately);
    void SaveDailyRewardData(bool saveImmediately);
    void SaveRateAppData(bool saveImmediately);
    void SavePlayerDailyTasksStateData(Callback<> callback = {}, ErrorCallback errorCallback = {});
    void SavePromotionHistoryData(Callback<> callback = {}, ErrorCallback errorCallback = {});
    void SavePurchaseHistoryData(Callback<> callback = {}, ErrorCallback errorCallback = {});
    void SavePrePurchaseHistoryData(Callback<> callback = {}, ErrorCallback errorCallback = {});

    // What a feature's own accessor rests on: the record under this tag, made on first use; none
    // while no feature has taken the tag.
    StateRecord* Record(std::string_view tag);

    // The team's name: invented at first, then the player's own, which he may change once.
    std::string UniqueTeamName() const;
    std::string GetDefaultTeamName() const;
    // Answers false for a name that is taken. Without an answer the callback is not called.
    void SetUniqueTeamName(bool withUniqueCheck, std::string name, Callback<void(bool)> callback);
    void SetTeamName(const std::string& name, Callback<void(bool)> callback = {});
    void SetNameChanged();
    bool WasNameChanged() const;

    // The trail of what the player did last: ten steps with the time between them.
    void SetStepDone(std::string_view stepName);
    DateTime GetLastStepTime() const;
    void SetLastStepTime();

    int GetPreviousSessionPlayTime(bool reset); // seconds
    std::string GetFirstLoginTime() const;      // ticks of the server's clock
    void SetFirstLoginTime(const std::string& ticks);
    std::string GetGameVersionOnWhichProfileWasCreated() const;
    int GetNumberOfDaysFromProfileCreation() const;

    // Called when the player has reached a level: with the level, its rewards, what to do once they
    // have been claimed, and the stamina among them.
    Callback<void(int, const ItemsCollection&, Callback<>, int)> LevelUpCallback;

protected:
    void OnUpdate() override;
    std::optional<DateTime> CreationDate() const override;

private:
    std::unique_ptr<Profile> playerProfile;
};

} // namespace Kwy::Player

namespace Kwy {
using Player::PlayerProfile;
}

#include "base/Find.h"
#include "base/Log.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "online/FacebookManager.h"
#include "player/LocalRecords.h"
#include "player/MultiplayerStateData.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Controller.h"
#include "runtime/ServerTime.h"

// How the records of features are saved and loaded, whatever they hold.
namespace Kwy::Player {

namespace {

constexpr int ANDROID = 2;

std::map<std::string, RecordMaker, std::less<>>& Makers() {
    static std::map<std::string, RecordMaker, std::less<>> makers;
    return makers;
}

std::optional<DateTime> ReadStamp(const std::optional<std::string>& text) {
    return text ? TryParseDate(*text) : std::nullopt;
}

// Two saves may share a second, and the clock may be set back or be in another zone until the
// backend has told its time: the later save still has the later stamp.
std::string NextStamp(const std::optional<std::string>& last) {
    const DateTime now = ServerTime::Now();
    const auto before = ReadStamp(last);
    return DateText(before && now < *before + TimeSpan::FromSeconds(1)
                        ? *before + TimeSpan::FromSeconds(1)
                        : now);
}

// A phone with older data may overwrite the backend's record with its own. If this phone's disk was
// full, it has no copy either. So from that day on its owed rewards are also kept in a property of
// their own, next to the phone's age.
std::string NameOfOwed(const Unconfirmed& unconfirmed) {
    return unconfirmed.AgeName() + "_Owed";
}

} // namespace

bool RegisterRecord(std::string_view tag, RecordMaker make) {
    ASSERT(Makers().emplace(tag, make).second, "two records want the same property");
    return true;
}

// The phone keeps these, too, with a stamp of their last save.
bool IsMirrored(std::string_view tag) {
    return tag == PlayerProfile::PLAYER_STATE_SAVE_TAG ||
           tag == PlayerProfile::MULTIPLAYER_STATE_SAVE_TAG ||
           tag == PlayerProfile::TUTORIAL_STATE_SAVE_TAG;
}

StateRecord* PlayerProfile::Record(std::string_view tag) {
    if (const auto held = records.find(tag); held != records.end())
        return held->second.get();
    const auto maker = Makers().find(tag);
    if (maker == Makers().end())
        return nullptr;
    return records.emplace(tag, maker->second()).first->second.get();
}

void PlayerProfile::SaveRecord(std::string_view tag, Push push, Callback<> callback,
                               ErrorCallback errorCallback) {
    const GameDataManager& data = GameDataManager::Instance();
    if (!data.isDynamicDataLoaded || data.IsBuildingPlayer())
        savesAfterLoad.emplace(tag);
    else
        WriteRecord(tag);
    UpdateProfile(push, callback, errorCallback);
}

void PlayerProfile::WriteRecord(std::string_view tag) {
    StateRecord* record = Record(tag);
    if (!record || !MaySave())
        return;
    record->ShouldBeSaved = false;
    if (!IsMirrored(tag)) {
        SetProperty(tag, record->SaveToJSONObject());
        return;
    }
    record->Timestamp = NextStamp(record->Timestamp);
    const Value saved = record->SaveToJSONObject();
    SetProperty(tag, saved);
    const std::string owed = NameOfOwed(unconfirmed);
    if (tag == PLAYER_STATE_SAVE_TAG && (unconfirmed.IsDiskFull() || !GetProperty(owed).IsNone()))
        SetProperty(owed, Value::Object({{"Owed", saved["Owed"]}}));
    SaveHelper::SaveData(tag, record->SaveToJSON());
    SaveHelper::SaveTimestamp(tag, *record->Timestamp);
}

void PlayerProfile::LoadRecord(std::string_view tag, bool saveIfNeeded) {
    const auto maker = Makers().find(tag);
    if (maker == Makers().end())
        return; // the property stays as it is
    records.erase(std::string(tag));
    StateRecord& record = *Record(tag);
    const Value saved = ReadInnerRecord(GetProperty(tag));
    ReadInto(record, tag, saved);
    bool isSavedAnew = false;
    if (IsMirrored(tag)) {
        const auto own = ReadStamp(record.Timestamp);
        const auto local = ReadStamp(SaveHelper::LoadTimestamp(tag));
        const Value kept = ReadInnerRecord(SaveHelper::LoadData(tag).value_or(""));
        // If another phone has written the record, that one counts, whatever the clocks say.
        const bool isForeign = unconfirmed.WasWrittenElsewhere(tag);
        isSavedAnew = !own || (local && *local > *own && !isForeign);
        if (isSavedAnew)
            ReadInto(record, tag, kept);
        record.TakeOver(isSavedAnew ? saved : kept);
        if (tag == PLAYER_STATE_SAVE_TAG)
            record.TakeOver(GetProperty(NameOfOwed(unconfirmed)));
        isSavedAnew |= isForeign;
    }
    record.Loaded();
    if (isSavedAnew)
        SaveRecord(tag, saveIfNeeded ? Push::NOW : Push::NONE);
}

// A record that cannot be read as a whole is kept on the phone, beside the new record that takes
// its place.
void PlayerProfile::ReadInto(StateRecord& record, std::string_view tag, const Value& saved) {
    try {
        record.LoadFromJSONObject(saved);
    } catch (const Error& error) {
        Log::Warning("PlayerProfile::ReadInto - " + std::string(tag) +
                     " is broken and set aside: " + error.FullText());
        SaveHelper::SaveData(std::string(tag) + ".broken", WriteJson(saved));
    }
}

// Marked records are saved every few seconds of the game's own time.
Task PlayerProfile::SaveMarkedRecords() {
    while (true) {
        for (const char* tag : {PLAYER_STATE_SAVE_TAG, TUTORIAL_STATE_SAVE_TAG})
            if (const auto held = records.find(tag);
                held != records.end() && held->second->ShouldBeSaved)
                SaveRecord(tag, Push::NOW);
        co_await Seconds(5);
    }
}

void PlayerProfile::SaveAfterLoad() {
    for (const std::string& tag : std::exchange(savesAfterLoad, {}))
        WriteRecord(tag);
    UpdateProfile(Push::BATCHED);
}

// --- The saves by their names

void PlayerProfile::SavePlayerStateData(Callback<> callback, bool save, ErrorCallback errorCallback,
                                        bool saveLater) {
    if (save) {
        SaveRecord(PLAYER_STATE_SAVE_TAG, Push::NOW, callback, errorCallback);
        return;
    }
    SaveRecord(PLAYER_STATE_SAVE_TAG, saveLater ? Push::BATCHED : Push::NONE);
    callback();
}

void PlayerProfile::SaveMultiplayerStateData(Callback<> callback, bool save) {
    SaveRecord(MULTIPLAYER_STATE_SAVE_TAG, save ? Push::NOW : Push::BATCHED, callback);
}

void PlayerProfile::SaveTutorialStateData(Callback<> callback, bool save) {
    SaveRecord(TUTORIAL_STATE_SAVE_TAG, save ? Push::NOW : Push::NONE, callback);
}

void PlayerProfile::SavePlayerBehaviourData(bool saveImmediately) {
    SaveRecord(PLAYER_BEHAVIOUR_SAVE_TAG, saveImmediately ? Push::NOW : Push::BATCHED);
}

void PlayerProfile::SaveDailyRewardData(bool saveImmediately) {
    SaveRecord(DAILY_REWARD_SAVE_TAG, saveImmediately ? Push::NOW : Push::BATCHED);
}

void PlayerProfile::SaveRateAppData(bool saveImmediately) {
    SaveRecord(RATE_APP_SAVE_TAG, saveImmediately ? Push::NOW : Push::BATCHED);
}

void PlayerProfile::SavePlayerDailyTasksStateData(Callback<> callback,
                                                  ErrorCallback errorCallback) {
    SaveRecord(PLAYER_DAILY_TASKS_STATE_SAVE_TAG, callback ? Push::NOW : Push::BATCHED, callback,
               errorCallback);
}

void PlayerProfile::SavePromotionHistoryData(Callback<> callback, ErrorCallback errorCallback) {
    SaveRecord(PROMOTION_HISTORY_STATE_SAVE_TAG, callback ? Push::NOW : Push::BATCHED, callback,
               errorCallback);
}

// --- The two records that this folder holds itself

PLAYER_RECORD(PlayerStateData, PlayerProfile::PLAYER_STATE_SAVE_TAG);
PLAYER_RECORD(MultiplayerStateData, PlayerProfile::MULTIPLAYER_STATE_SAVE_TAG);

PlayerStateData& PlayerProfile::PlayerStateData() {
    return static_cast<Player::PlayerStateData&>(*Record(PLAYER_STATE_SAVE_TAG));
}

MultiplayerStateData& PlayerProfile::MultiplayerStateData() {
    return static_cast<Kwy::MultiplayerStateData&>(*Record(MULTIPLAYER_STATE_SAVE_TAG));
}

// --- Their places in a start

DYNAMIC_DATA(PLAYER_STATE) {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.LoadRecord(PlayerProfile::PLAYER_STATE_SAVE_TAG);
    profile.SetProperty("Device", ANDROID);
    profile.SetProperty("DeviceQ", Controller::Instance().QualityHD() ? "HD" : "SD");
    if (const FacebookManager* network = FacebookManager::InstanceOrNone())
        profile.SetFacebookId(network->GetUserId()); // none when he is not logged in there
}

#define LOAD_RECORD_AT(PLACE, TAG)                                                                 \
    DYNAMIC_DATA(PLACE) {                                                                          \
        PlayerProfile::Instance().LoadRecord(PlayerProfile::TAG);                                  \
    }
LOAD_RECORD_AT(MULTIPLAYER_STATE, MULTIPLAYER_STATE_SAVE_TAG)
LOAD_RECORD_AT(TUTORIAL_STATE, TUTORIAL_STATE_SAVE_TAG)
LOAD_RECORD_AT(DAILY_TASKS, PLAYER_DAILY_TASKS_STATE_SAVE_TAG)
LOAD_RECORD_AT(RATE_APP, RATE_APP_SAVE_TAG)
LOAD_RECORD_AT(DAILY_REWARD, DAILY_REWARD_SAVE_TAG)
LOAD_RECORD_AT(PLAYER_BEHAVIOUR, PLAYER_BEHAVIOUR_SAVE_TAG)
LOAD_RECORD_AT(PROMOTION_HISTORY, PROMOTION_HISTORY_STATE_SAVE_TAG)
LOAD_RECORD_AT(PURCHASE_HISTORY, PURCHASE_HISTORY_STATE_SAVE_TAG)
LOAD_RECORD_AT(PRE_PURCHASE_HISTORY, PRE_PURCHASE_HISTORY_STATE_SAVE_TAG)

// Jerseys that cost nothing belong to everybody.
DYNAMIC_DATA(FREE_JERSEYS) {
    PlayerProfile& profile = PlayerProfile::Instance();
    std::vector<int> bought = profile.GetBoughtJerseysIds();
    const std::size_t before = bought.size();
    for (const JerseyPtr& jersey : GameDataManager::Instance().JerseysStaticDataList)
        if (jersey->Cost < 1 && !Contains(bought, jersey->JerseyDataId))
            bought.push_back(jersey->JerseyDataId);
    if (bought.size() > before)
        profile.SetBoughtJerseysIds(bought, false);
}

DYNAMIC_DATA(SAVES) {
    PlayerProfile::Instance().SaveAfterLoad();
}

} // namespace Kwy::Player

namespace Kwy {

Player::PlayerStateData& GameDataManager::PlayerStateData() {
    return PlayerProfile::Instance().PlayerStateData();
}

MultiplayerStateData& GameDataManager::MultiplayerStateData() {
    return PlayerProfile::Instance().MultiplayerStateData();
}

} // namespace Kwy

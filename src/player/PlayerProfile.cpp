#include "player/PlayerProfile.h"

#include "backend/model/Errors.h"
#include "base/Clock.h"
#include "base/Find.h"
#include "base/PerRun.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "engine/Taps.h"
#include "online/Neighbours.h"
#include "online/OrbituneManager.h"
#include "online/PlayerSide.h"
#include "player/OtherPhones.h"
#include "player/PlayerInventory.h"
#include "player/PlayerIsThere.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace Kwy::Player {

using Larkvane::Orbitune::EntityTooBigException;
using Larkvane::Orbitune::PlatformException;

namespace {

constexpr float SECONDS_BETWEEN_BATCHES = 10;
constexpr double LONG_PAUSE_SECONDS = 60;
constexpr double CHANGE_OF_PHONES_SECONDS = 10;
constexpr double HAND_OFF_SECONDS = 2;
constexpr double LONG_SILENCE_SECONDS = 600; // more than a race
constexpr int AMOUNT_OF_SESSIONS_PLAYTIME_IS_COUNTED = 20;
constexpr std::size_t STEPS = 10;
// A request takes a little more; longer ones are refused before they leave.
constexpr std::size_t LONGEST_REQUEST = 20000;
constexpr const char* TEAM_NAME = Globals::TEAM_NAME_PROFILE_PROPERTY_NAME;
constexpr const char* NAME_CHANGE_USED = "NameChangeUsed";

const PerRun<DateTime> lastInTouch; // when this phone last knew what the backend holds
const PerRun<bool> beginsAnew;      // until the backend's profile has been read
const PerRun<DateTime> lastInHand;  // when the player last touched this phone

// True if the backend will never accept this push, however often it is sent. If it did not answer,
// is busy, has ended the session or has lost a promised answer (404), the same push may succeed
// later.
bool IsRefusal(const ErrorPtr& error) {
    const auto* answer = dynamic_cast<const PlatformException*>(error.get());
    return answer &&
           (answer->StatusCode == 400 || answer->StatusCode == 405 || answer->StatusCode == 409);
}

// Called when another phone has written newer records, which this one must not overwrite. The game
// restarts with the records of the backend, and open orders of this phone are paid on top of them.
// A race is finished first, and a start that has yet to read the records is not disturbed.
ErrorPtr BeginAnew() {
    const bool isUnderWay = std::exchange(*beginsAnew, true);
    if (App::Current().ActiveScene() != Globals::START_SCENE_NAME)
        OrbituneManager::Instance().OnSessionExpiredException();
    else if (!isUnderWay)
        App::Current().LoadScene(Globals::START_SCENE_NAME);
    return std::make_shared<Error>("another phone has played on");
}

// The player may have put this phone aside for some seconds and won something on another one. Only
// a touch shows which phone he uses: if phones checked by themselves, two of them would restart
// each other for ever.
bool IsAside() {
    return IsLongAgo(*lastInHand, CHANGE_OF_PHONES_SECONDS);
}
bool IsTakenAgain() {
    const bool wasAside = IsAside();
    *lastInHand = DeviceClock::UtcNow();
    return wasAside && IsBackendShared();
}

void AddOnce(std::vector<std::string>& names, std::string name) {
    if (!Contains(names, name))
        names.push_back(std::move(name));
}

} // namespace

Wait PlayerIsThere() {
    return Until([] { return GameDataManager::Instance().isDynamicDataLoaded && !*beginsAnew; });
}

// --- Loading

void PlayerProfile::LoadPlayerProfile(Callback<> onSuccess, ErrorCallback onFail) {
    unconfirmed.LoadBegins();
    OrbituneManager::Instance().GetProfile(
        Bind([this, onSuccess, onFail](std::shared_ptr<Profile> profile) {
            if (!profile) {
                unconfirmed.LoadEnds();
                onFail(std::make_shared<NoProfileError>("This player has to many profiles!"));
                return;
            }
            ProfileReceived(std::move(profile));
            unconfirmed.LoadEnds();
            onSuccess();
            lastPlayerSteps.clear();
            for (std::string& step : Split(GetPropertyAsString("LAST_STEPS").value_or(""), ';'))
                if (!step.empty())
                    lastPlayerSteps.push_back(std::move(step));
            SetStepDone("GameLaunch");
            if (UniqueTeamName().empty())
                SetTeamName(GetDefaultTeamName());
        }),
        Bind([this, onFail](ErrorPtr error) {
            unconfirmed.LoadEnds();
            Log::Error("[PlayerProfile] OnGetProfileFail. ex:" + (error ? error->Message() : ""));
            onFail(error);
        }));
}

Task PlayerProfile::ReadAnew(std::vector<std::string> beginnings) {
    Answer<> taken;
    const Callback<> done = taken;
    const ErrorCallback failed = taken;
    unconfirmed.LoadBegins();
    OrbituneManager::Instance().GetProfile(
        Bind([this, beginnings, done, failed](std::shared_ptr<Profile> found) {
            bool isOvertaken = false;
            if (found && found->Properties && found->Id == playerProfile->Id) {
                for (const auto& [name, value] : found->Properties->Pairs())
                    for (const std::string& beginning : beginnings)
                        if (!name.starts_with(beginning))
                            continue;
                        else if (records.contains(name))
                            isOvertaken |= unconfirmed.HasOthers(*found->Properties, {name});
                        else if (unconfirmed.TakeOver(name, value))
                            playerProfile->Properties->Set(name, value);
            }
            unconfirmed.LoadEnds();
            isInDoubt |= isOvertaken;
            if (isOvertaken)
                failed(BeginAnew());
            else
                done();
        }),
        Bind([this, failed](ErrorPtr error) {
            unconfirmed.LoadEnds();
            failed(error);
        }));
    co_await taken;
}

// The same profile may come again after the session has ended: what had not arrived is then still
// sent. But nothing of another player may stay.
void PlayerProfile::ProfileReceived(std::shared_ptr<Profile> profile) {
    if (playerProfile && playerProfile->Id != profile->Id) {
        records.clear();
        savesAfterLoad.clear();
        PlayerInventory::Instance().Forget();
        playerProfileUpdateNeeded = *beginsAnew = false;
    }
    // Changes of the last seconds are saved into the old profile. Old records must not get into the
    // new one, as another phone may have played on.
    for (const auto& [tag, record] : records)
        if (record->ShouldBeSaved)
            SaveRecord(tag, Push::NONE);
    GameDataManager::Instance().isDynamicDataLoaded = false;
    playerProfile = std::move(profile);
    if (!playerProfile->Properties || !playerProfile->Properties->IsObject())
        playerProfile->Properties = Value::Object();
    pending.clear();
    isInDoubt = false;
    *HAS_PLAYED_ELSEWHERE |= std::exchange(*beginsAnew, false);
    *lastInTouch = DeviceClock::UtcNow();
    for (auto& [name, value] :
         unconfirmed.Load(playerProfile->Id.value_or(""), *playerProfile->Properties)) {
        playerProfile->Properties->Set(name, std::move(value));
        pending.push_back(name);
        playerProfileUpdateNeeded = true;
    }
    autosave.Stop();
    Start(autosave, SaveMarkedRecords());
    SetPlayerFlag();
}

void PlayerProfile::SetPlayerFlag() {
    bool isActive = false;
    if (GetFirstLoginTime().empty()) {
        SetProperty(Globals::PROFILE_CREATED_ON_APP_VERSION_PROPERT_NAME, Globals::GAME_VERSION);
        SetFirstLoginTime(std::to_string(ServerTime::Now().ticks));
    } else {
        const DateTime first{GetProperty("FirstLoginTime").LongOr(0)};
        isActive = ServerTime::Now() - first > TimeSpan::FromHours(24);
    }
    Phone::Current().analytics->SetDimension(isActive ? "ACTIVE_PLAYER" : "INACTIVE_PLAYER");
}

const Profile* PlayerProfile::GetProfile() const {
    if (!playerProfile)
        Log::Error("[PlayerProfile] GetProfile(). Profile not loaded, returning null");
    return playerProfile.get();
}

// --- Properties

const Value& PlayerProfile::GetProperty(std::string_view name) const {
    static const Value none;
    return playerProfile ? (*playerProfile->Properties)[name] : none;
}

// If the player's data was only loaded in part, its records must not replace his good ones.
bool PlayerProfile::MaySave() const {
    return playerProfile && !GameDataManager::Instance().IsPlayerBroken();
}

void PlayerProfile::SetProperty(std::string_view name, Value value) {
    if (!MaySave())
        return;
    const std::string key(name);
    playerProfile->Properties->Set(key, value);
    AddOnce(pending, key);
    unconfirmed.Changed(key, value);
}

// --- Pushes
//
// Normally changes are sent at the end of the frame or with the next batch. `isInDoubt` says that
// another phone may have played on: after a push that failed, a minute in the background, ten
// minutes without a push, while a race rides itself, or when the player touches the phone again
// after a while. Then the phone reads the profile before it sends anything, and when touched it
// does so at once. If no other phone has written, it goes on as before; without an answer it stays
// in doubt. If another phone has written, this one sends nothing more, and the game restarts as
// soon as the player touches it (`beginsAnew`). The start reads the profile, and changes that had
// not arrived go on top of it.

void PlayerProfile::UpdateProfile(Push push, Callback<> callback, ErrorCallback errorCallback) {
    if (push == Push::NONE)
        return;
    if (!MaySave()) {
        errorCallback(std::make_shared<Error>("The player's profile is not loaded"));
        return;
    }
    if (push == Push::BATCHED) {
        playerProfileUpdateNeeded = true;
        return;
    }
    playerProfileUpdateNeeded = false;
    if (!pending.empty() || UniqueTeamName().empty()) {
        listeners.push_back({callback, errorCallback});
        SendAtEndOfFrame();
    } else if (!onTheWay.empty()) {
        onTheWay.back()->listeners.push_back({callback, errorCallback});
    } else {
        profileUpdateTimer = SECONDS_BETWEEN_BATCHES;
        callback();
    }
}

void PlayerProfile::OnUpdate() {
    if (IsPhoneTouched() && IsTakenAgain())
        LookSoon();
    if (records.contains(PLAYER_STATE_SAVE_TAG) && PlayerStateData().LevelsToClaim() > 0 &&
        LevelUpCallback && !(LevelUpCallback == toldOfLevels) && !ModalManager::WasAnyShown())
        ShowLevelUp(PlayerStateData().Level(), {});
    unconfirmed.IsDiskFull();
    if (!playerProfileUpdateNeeded || profileUpdateTimer <= 0)
        return;
    profileUpdateTimer -= RealFrameSeconds();
    // The player's changes are sent soon after he has put this phone aside: later they could
    // overwrite what he does on another one. If that may have happened already, the phone reads the
    // profile first.
    const bool hasLeft = IsBackendShared() && !isInDoubt &&
                         IsLongAgo(*lastInHand, HAND_OFF_SECONDS) &&
                         IsLongAgo(*lastInTouch, HAND_OFF_SECONDS);
    if (hasLeft || profileUpdateTimer <= 0)
        UpdateProfile(Push::NOW);
}

// All pushes of a frame are sent together. If they fit into one request, the backend never holds
// half of its changes.
void PlayerProfile::SendAtEndOfFrame() {
    if (!std::exchange(isSending, true))
        Start(SendPending());
}

bool PlayerProfile::IsAnyOnTheWay(const std::vector<std::string>& names) const {
    return std::ranges::any_of(onTheWay, [&names](const BatchPtr& batch) {
        return std::find_first_of(names.begin(), names.end(), batch->names.begin(),
                                  batch->names.end()) != names.end();
    });
}

// A request may be repeated for more than a minute, and could then overwrite a newer value of the
// same property. So no second request with that property leaves before the first has ended. The
// phone's age makes older values of all properties void, so with it only one request may be under
// way.
bool PlayerProfile::MustWait() {
    return unconfirmed.IsDiskFull() ? !onTheWay.empty() : IsAnyOnTheWay(pending);
}

Task PlayerProfile::SendPending() {
    co_await EndOfFrame();
    ErrorPtr failure = co_await WaitForTurn();
    isSending = false;
    if (failure) {
        EndPush(std::exchange(listeners, {}), failure);
        co_return;
    }
    if (pending.empty() && listeners.empty())
        co_return; // this push was only a look for other phones
    const BatchPtr batch = TakePending();
    failure = co_await Send(batch);
    std::erase(onTheWay, batch);
    if (failure) {
        Log::Error("[PlayerProfile] OnUpdateProfileFail. ex:" + failure->Message());
        isInDoubt = true;
    } else {
        profileUpdateTimer = SECONDS_BETWEEN_BATCHES;
        *lastInTouch = DeviceClock::UtcNow();
    }
    EndPush(batch->listeners, failure);
}

TaskOf<ErrorPtr> PlayerProfile::WaitForTurn() {
    // Another phone may have been used while this one was idle, also during a race that went on
    // without the player.
    const bool ridesAlone = RaceIsRunning() && IsBackendShared() && IsAside();
    if (ridesAlone || IsLongAgo(*lastInTouch, LONG_SILENCE_SECONDS))
        isInDoubt = true;
    ErrorPtr failure;
    do {
        while (MustWait()) {
            co_await Until([this] { return !MustWait(); });
            co_await EndOfFrame();
        }
        if (isInDoubt)
            failure = co_await LookForOthers();
    } while (!failure && MustWait()); // more may have been set meanwhile
    co_return failure;
}

PlayerProfile::BatchPtr PlayerProfile::TakePending() {
    SetPlayTime();
    if (unconfirmed.IsDiskFull()) {
        std::erase(pending, unconfirmed.AgeName()); // sent last, once all others have arrived
        SetProperty(unconfirmed.AgeName(), unconfirmed.NextAge());
    }
    const auto batch = std::make_shared<Batch>();
    batch->names = std::exchange(pending, {});
    batch->listeners = std::exchange(listeners, {});
    onTheWay.push_back(batch);
    return batch;
}

// A failed push is repeated by itself: others may wait for it, such as a clan that was asked for a
// part.
void PlayerProfile::EndPush(const std::vector<Listener>& waiting, const ErrorPtr& failure) {
    if (failure) {
        playerProfileUpdateNeeded = true;
        if (profileUpdateTimer <= 0)
            profileUpdateTimer = SECONDS_BETWEEN_BATCHES;
    }
    for (const Listener& listener : waiting)
        if (failure)
            listener.errorCallback(failure);
        else
            listener.callback();
}

void PlayerProfile::OnPause(bool paused) {
    if (paused)
        pausedAt = DeviceClock::UtcNow();
    else if (IsTakenAgain())
        LookSoon();
    else if (IsLongAgo(pausedAt, LONG_PAUSE_SECONDS))
        isInDoubt = true;
}

// Looks for changes of other phones before the player does much here that would be lost.
void PlayerProfile::LookSoon() {
    isInDoubt = true;
    if (MaySave() && GameDataManager::Instance().isDynamicDataLoaded)
        SendAtEndOfFrame();
}

TaskOf<ErrorPtr> PlayerProfile::LookForOthers() {
    const std::string profileId = playerProfile->Id.value_or("");
    Answer<std::shared_ptr<Profile>> read;
    unconfirmed.LoadBegins();
    OrbituneManager::Instance().GetProfile(read, read);
    bool isOvertaken = false;
    ErrorPtr failure;
    try {
        const std::shared_ptr<Profile> found = co_await read;
        if (playerProfile->Id == profileId && found && found->Properties) {
            // The records count too: they are saved later, without another look.
            std::vector<std::string> names = pending;
            for (const auto& [tag, record] : records)
                names.push_back(tag);
            isInDoubt = isOvertaken = unconfirmed.HasOthers(*found->Properties, names);
        }
    } catch (const FailedAnswer& failed) {
        failure = failed.error ? failed.error : std::make_shared<Error>("no reason given");
    }
    unconfirmed.LoadEnds();
    if (!isOvertaken)
        co_return failure;
    // He may play on the other phone right now. If this one restarted by itself, it would write
    // what it has read a moment ago over his next victory. So it waits until he touches this phone.
    co_await Until([this] { return !isInDoubt || !IsBackendShared() || !IsAside(); });
    if (isInDoubt) // otherwise the profile has been read again meanwhile
        failure = BeginAnew();
    co_return failure;
}

// In as many requests as it takes, in the order in which the properties were set. Only the owed
// rewards go first: if the game dies between two requests, the backend must not know that the
// player has claimed something without knowing what.
TaskOf<ErrorPtr> PlayerProfile::Send(BatchPtr batch) {
    const std::string profileId = playerProfile->Id.value_or("");
    std::stable_partition(batch->names.begin(), batch->names.end(),
                          [](const std::string& name) { return name == PLAYER_STATE_SAVE_TAG; });
    std::vector<std::vector<std::string>> requests(1);
    std::size_t length = 0;
    for (const std::string& name : batch->names) {
        const std::size_t more = name.size() + WriteJson(GetProperty(name)).size() + 4;
        if (length + more > LONGEST_REQUEST && !requests.back().empty()) {
            requests.emplace_back();
            length = 0;
        }
        requests.back().push_back(name);
        length += more;
    }
    ErrorPtr failure;
    for (const std::vector<std::string>& names : requests) {
        if (!failure)
            failure = co_await SendTogether(names);
        if (playerProfile->Id != profileId)
            break; // another player has logged in; the rest stays on the phone
        if (failure)
            for (const std::string& name : names)
                AddOnce(pending, name);
    }
    co_return failure;
}

TaskOf<ErrorPtr> PlayerProfile::SendTogether(std::vector<std::string> names) {
    const std::string profileId = playerProfile->Id.value_or("");
    auto update = std::make_shared<Profile>();
    update->Id = playerProfile->Id;
    if (UniqueTeamName().empty() || Contains(names, TEAM_NAME))
        update->Name = playerProfile->Name;
    update->Properties = Value::Object();
    for (const std::string& name : names) {
        const Value& value = GetProperty(name);
        update->Properties->Set(name, value);
        unconfirmed.Sent(name, value);
    }
    ErrorPtr error;
    try {
        Answer<> answer;
        OrbituneManager::Instance().UpdateProfile(update, answer, answer);
        co_await answer;
    } catch (const FailedAnswer& failed) {
        error = failed.error ? failed.error : std::make_shared<Error>("no reason given");
    }
    if (playerProfile->Id != profileId)
        co_return nullptr;
    ErrorPtr failure;
    if (!error) {
        for (const std::string& name : names) {
            const Value& sent = (*update->Properties)[name];
            unconfirmed.Confirmed(name, sent);
            // The profile was read again before this value arrived, and the value has overwritten
            // what was read.
            if (GetProperty(name) != sent && !Contains(pending, name)) {
                pending.push_back(name);
                playerProfileUpdateNeeded = true;
            }
        }
    } else if (IsA<EntityTooBigException>(error) && names.size() == 1) {
        Log::Error("PlayerProfile::SendTogether - " + names.front() +
                   " is too long for the backend and stays on this phone");
    } else if (!IsRefusal(error) && !IsA<EntityTooBigException>(error)) {
        failure = error;
    } else if (names.size() > 1) {
        // One bad property must not keep the others from being saved.
        for (const std::string& name : names)
            if (!failure)
                failure = co_await SendTogether({name});
            else
                AddOnce(pending, name);
    } else if (!names.empty()) {
        TakeBack(names.front());
    }
    co_return failure;
}

void PlayerProfile::TakeBack(const std::string& name) {
    if (Contains(pending, name))
        return; // set again meanwhile
    Log::Warning("PlayerProfile::TakeBack - the backend refuses the new value of " + name);
    const Value before = unconfirmed.BackendValue(name);
    playerProfile->Properties->Set(name, before);
    unconfirmed.Changed(name, before);
    if (name != TEAM_NAME)
        return;
    playerProfile->Name = before.TextOr("");
    SetProperty(NAME_CHANGE_USED, 0); // he may choose another one
    UpdateProfile(Push::BATCHED);
}

// The time of the last run must be read before this run overwrites it.
void PlayerProfile::SetPlayTime() {
    if (countPreviousSessionPlayTime &&
        PlayerStateData().SessionNumber < AMOUNT_OF_SESSIONS_PLAYTIME_IS_COUNTED)
        SetProperty("LastPlayTime", int(GameDataManager::Instance().GetGameLaunchTime()));
}

int PlayerProfile::GetPreviousSessionPlayTime(bool reset) {
    countPreviousSessionPlayTime |= reset;
    return GetPropertyAsInt("LastPlayTime");
}

// The popup gets all rewards that wait. It closes with its scene; if it was not claimed, it opens
// again in the next one.
bool PlayerProfile::ShowLevelUp(int level, Callback<> done) {
    if (!LevelUpCallback)
        return false;
    toldOfLevels = LevelUpCallback;
    const auto rewards = PlayerStateData().GetLevelRewardsToClaim();
    LevelUpCallback(level, rewards.items, done, rewards.stamina);
    return true;
}

// --- Team names

std::string PlayerProfile::UniqueTeamName() const {
    return GetPropertyAsString(TEAM_NAME).value_or("");
}

std::string PlayerProfile::GetDefaultTeamName() const {
    const std::string id = playerProfile ? playerProfile->Id.value_or("") : "";
    return UpperCase(LocalizationManager::Instance().GetLocalizedString("ID_NAME_PREFIX") +
                     (id.size() > 8 ? id.substr(8) : ""));
}

void PlayerProfile::SetTeamName(const std::string& name, Callback<void(bool)> callback,
                                ErrorCallback errorCallback) {
    if (!MaySave())
        return;
    SetProperty(TEAM_NAME, name);
    playerProfile->Name = name;
    // If another team has taken the name in the same second, the old name is back by now.
    UpdateProfile(Bind([this, name, callback] { callback(UniqueTeamName() == name); }),
                  errorCallback);
}

void PlayerProfile::SetUniqueTeamName(bool withUniqueCheck, std::string name,
                                      Callback<void(bool)> callback, ErrorCallback errorCallback) {
    const Callback<> set = Bind([=, this] {
        if (!UniqueTeamName().empty() && name != UniqueTeamName())
            SetNameChanged();
        SetTeamName(name, callback, errorCallback);
    });
    if (!withUniqueCheck)
        set();
    else if (name.empty() || name == UniqueTeamName())
        callback(!name.empty());
    else
        OrbituneManager::Instance().IsProfileTeamNameUnique(name,
                                                            Bind([set, callback](bool isUnique) {
                                                                if (isUnique)
                                                                    set();
                                                                else
                                                                    callback(false);
                                                            }),
                                                            {});
}

void PlayerProfile::SetNameChanged() {
    SetProperty(NAME_CHANGE_USED, 1);
    UpdateProfile();
}

bool PlayerProfile::WasNameChanged() const {
    return GetPropertyAsInt(NAME_CHANGE_USED) > 0;
}

// --- Steps

void PlayerProfile::SetStepDone(std::string_view stepName, bool update) {
    if (!MaySave())
        return;
    const TimeSpan since = ServerTime::Now() - GetLastStepTime();
    SetProperty("LAST_STEP_TIME", DateText(ServerTime::Now()));
    lastPlayerSteps.push_back(fmt::format("{}({:02}:{:02})", stepName,
                                          std::int64_t(since.TotalHours()), since.Minutes()));
    if (lastPlayerSteps.size() > STEPS)
        lastPlayerSteps.pop_front();
    SetProperty("LAST_STEPS", fmt::format("{}", fmt::join(lastPlayerSteps, ";")));
    if (update)
        UpdateProfile();
}

DateTime PlayerProfile::GetLastStepTime() const {
    return TryParseDate(GetPropertyAsString("LAST_STEP_TIME").value_or(""))
        .value_or(ServerTime::Now());
}

// --- First days

std::string PlayerProfile::GetFirstLoginTime() const {
    return GetPropertyAsString("FirstLoginTime").value_or("");
}

void PlayerProfile::SetFirstLoginTime(const std::string& ticks) {
    SetProperty("FirstLoginTime", ticks);
    UpdateProfile();
}

std::string PlayerProfile::GetGameVersionOnWhichProfileWasCreated() const {
    return GetPropertyAsString(Globals::PROFILE_CREATED_ON_APP_VERSION_PROPERT_NAME).value_or("");
}

std::optional<DateTime> PlayerProfile::CreationDate() const {
    return playerProfile ? playerProfile->Created : std::nullopt;
}

int PlayerProfile::GetNumberOfDaysFromProfileCreation() const {
    const auto created = CreationDate();
    const DateTime now = ServerTime::IsUpdated() ? ServerTime::UtcNow() : DeviceClock::UtcNow();
    return created ? (now - *created).Days() : 0;
}

} // namespace Kwy::Player

// What the requests ask about the player.
namespace Kwy::PlayerSide {

std::string ProfileId() {
    const PlayerProfile* profile = PlayerProfile::InstanceOrNone();
    return profile && profile->IsLoaded() ? profile->GetProfile()->Id.value_or("") : "";
}

// Each failed request calls this, and failed pushes too, so it must not push.
void SetStepDone(const std::string& stepName) {
    if (PlayerProfile* profile = PlayerProfile::InstanceOrNone())
        profile->SetStepDone(stepName, false);
}

std::optional<int> Level() {
    PlayerProfile* profile = PlayerProfile::InstanceOrNone();
    return profile && profile->IsLoaded() ? std::optional(profile->PlayerStateData().Level())
                                          : std::nullopt;
}

std::string GetRelationId(const std::string& relationTypeName) {
    return PlayerProfile::Instance().GetRelationId(relationTypeName).value_or("");
}

void SetRelationId(const std::string& relationTypeName, const std::string& relationId,
                   Callback<> onSuccess, ErrorCallback onFail) {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetRelationId(relationTypeName, relationId);
    profile.UpdateProfile(onSuccess, onFail);
}

} // namespace Kwy::PlayerSide

void Kwy::Neighbours::ReloadProfile(Callback<> onSuccess, ErrorCallback onFail) {
    PlayerProfile::Instance().LoadPlayerProfile(onSuccess, onFail);
}

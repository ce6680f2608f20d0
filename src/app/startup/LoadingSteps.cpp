#include "app/startup/LoadingSteps.h"

#include "data/GameDataManager.h"
#include "data/ItemDatabase.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "online/AccountFlowManager.h"
#include "online/OrbituneManager.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Answer.h"
#include "runtime/Globals.h"
#include "shop/purchases/IAPManager.h"
#include "team/ActionsLevelingManager.h"
#include "team/TrainingManager.h"

#include <fmt/format.h>

namespace Kwy::Loaders::Behaviours {

REGISTER_COMPONENT(FilesLoading);
REGISTER_COMPONENT(AccountLoading);
REGISTER_COMPONENT(ItemDatabaseLoading);
REGISTER_COMPONENT(AdditionalStaticDataFromBundlesLoading);
REGISTER_COMPONENT(StaticDataLoading);
REGISTER_COMPONENT(PlayerLoading);
REGISTER_COMPONENT(CareerLoading);
REGISTER_COMPONENT(ChallengesLoading);

using Account::AccountFlowManager, Account::DeviceLogin, Account::LoginMethodType;

// --- Files

void FilesLoading::Wire(Wiring& w) {
    LoadingBehaviour::Wire(w);
    WIRE_OPTIONAL(groupDownloader);
}

Task FilesLoading::LoadingProcess(Success onSuccess, Failure onFail) {
    PreProcess(onSuccess, onFail);
    if (!groupDownloader) {
        OnProcessFailed(std::make_shared<Error>("groupDownloader is not assigned!"));
        co_return;
    }
    Answer<> loaded;
    groupDownloader->StartDownloaders(loaded,
                                      Bind([this](ErrorPtr error) { OnProcessFailed(error); }));
    co_await loaded;
    PostProcess();
}

void FilesLoading::Retry() {
    groupDownloader->StopDownloaders();
    groupDownloader->StartDownloaders();
}

// --- The account

Task AccountLoading::LoadingProcess(Success onSuccess, Failure onFail) {
    PreProcess(onSuccess, onFail);
    Answer<> loggedIn;
    const Callback<> done = loggedIn;
    AccountFlowManager::Instance().TryToLogin(
        Bind([this, done] { OnLoginSuccess(done); }),
        Bind([this, done](ErrorPtr error) { OnLoginFail(error, done); }));
    co_await loggedIn;
    PostProcess();
}

void AccountLoading::OnLoginSuccess(Callback<> loggedIn) {
    Preferences& preferences = *Phone::Current().preferences;
    preferences.SetNumber(Globals::NEW_SERVER_ACCOUNT_CREATED_FLAG, 1);
    preferences.Save();
    OrbituneManager::Instance().GetGameMaintenanceInfo({}, true);
    loggedIn();
}

// Without an error the login is tried again. An error comes only after enough attempts.
void AccountLoading::OnLoginFail(ErrorPtr error, Callback<> loggedIn) {
    if (DeviceLogin::Instance().IsLoggedIn() && !(error && error->Inner()))
        loggedIn();
    else if (error)
        OnProcessFailed(error);
    else
        AccountFlowManager::Instance().TryToLogin(
            Bind([this, loggedIn] { OnLoginSuccess(loggedIn); }),
            Bind([this](ErrorPtr again) { OnProcessFailed(again); }));
}

// --- The catalogue

Task ItemDatabaseLoading::LoadingProcess(Success onSuccess, Failure onFail) {
    PreProcess(onSuccess, onFail);
    if (DeviceLogin::Instance().IsLoggedIn()) {
        Answer<> loaded;
        ItemDatabase::Instance().LoadItemDatabase(
            loaded, Bind([this](ErrorPtr error) { OnProcessFailed(error); }));
        co_await loaded;
        IAPManager::Instance().InitializePurchasing();
    }
    PostProcess();
}

// --- The tables

Task AdditionalStaticDataFromBundlesLoading::LoadingProcess(Success, Failure) {
    isReady = true;
    co_await NextFrame();
}

// A table that cannot be read ends the task here, and the loader begins again.
Task StaticDataLoading::LoadingProcess(Success, Failure) {
    GameDataManager::Instance().Load();
    co_await NextFrame();
    isReady = true;
}

// --- The player

Task PlayerLoading::LoadingProcess(Success onSuccess, Failure onFail) {
    PreProcess(onSuccess, onFail);
    if (!DeviceLogin::Instance().IsLoggedIn()) {
        PostProcess();
        co_return;
    }
    // Without the tables, empty records would be created for the player and saved.
    GameDataManager& data = GameDataManager::Instance();
    if (!data.isStaticDataLoaded && data.StaticDataLoadedCorrectly) {
        OnProcessFailed(std::make_shared<Error>("the tables have not been loaded"));
        co_return;
    }
    co_await Until([&] { return data.isStaticDataLoaded; });
    Answer<> loaded;
    LoadProfile(loaded);
    co_await loaded;
    data.LoadDynamicData();
    const PlayerInventory& inventory = PlayerInventory::Instance();
    Log::Info(fmt::format("PlayerLoading - {}, level {}, {} coins, {} cash",
                          PlayerProfile::Instance().UniqueTeamName(), PlayerState().Level(),
                          inventory.SoftCurrencyAmount(), inventory.HardCurrencyAmount()));
    Answer<> trained;
    TrainingManager::Instance().Initialize(
        Bind([this, done = Callback<>(trained)](bool isSuccessful) {
            if (isSuccessful)
                done();
            else
                OnProcessFailed(std::make_shared<Error>("the trainings have not been loaded"));
        }));
    ActionsLevelingManager::Instance().Init();
    co_await trained;
    PostProcess();
}

void PlayerLoading::LoadProfile(Callback<> loaded) {
    PlayerProfile::Instance().LoadPlayerProfile(
        Bind([this, loaded] { OnPlayerProfileLoaded(loaded); }),
        Bind([this, loaded](ErrorPtr error) { OnPlayerProfileFail(error, loaded); }));
}

// The first login may have ended after it had created an account and before it had created a
// player. So the player is created now.
void PlayerLoading::OnPlayerProfileFail(ErrorPtr error, Callback<> loaded) {
    if (IsA<Player::NoProfileError>(error))
        Account::AccountManager::Instance().CreatePlayerProfile(
            Bind([this, loaded] { LoadProfile(loaded); }),
            Bind([this](ErrorPtr failure) { OnProcessFailed(failure); }));
    else
        OnProcessFailed(error);
}

void PlayerLoading::OnPlayerProfileLoaded(Callback<> loaded) {
    PlayerInventory& inventory = PlayerInventory::Instance();
    inventory.Reset();
    inventory.LoadPlayerInventory(loaded, Bind([this](ErrorPtr error) { OnProcessFailed(error); }));
}

} // namespace Kwy::Loaders::Behaviours

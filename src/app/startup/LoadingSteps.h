#pragma once

#include "app/startup/LoadingBehaviour.h"
#include "online/OrbituneFileDownloader.h"

// The steps of a start. Each waits for its part of the game, and then reports that it is ready.
namespace Kwy::Loaders::Behaviours {

// Downloads new files.
class FilesLoading : public LoadingBehaviour {
public:
    void Retry(); // tries all files again, once there is a connection or room on the phone
    Ref<OrbituneFileGroupDownloader> groupDownloader;

protected:
    void Wire(Wiring& w) override;
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
};

// Logs the player in.
class AccountLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;

private:
    void OnLoginSuccess(Callback<> loggedIn);
    void OnLoginFail(ErrorPtr error, Callback<> loggedIn);
};

// Loads the catalogue of all items that a player can own or buy.
class ItemDatabaseLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
};

// For tables in downloadable bundles, of which there are none yet.
class AdditionalStaticDataFromBundlesLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
};

// Loads the tables.
class StaticDataLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
};

// Loads the player's data.
class PlayerLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;

private:
    void LoadProfile(Callback<> loaded); // with the inventory
    void OnPlayerProfileLoaded(Callback<> loaded);
    void OnPlayerProfileFail(ErrorPtr error, Callback<> loaded);
};

class CareerLoading : public LoadingBehaviour {};
class ChallengesLoading : public LoadingBehaviour {};

} // namespace Kwy::Loaders::Behaviours

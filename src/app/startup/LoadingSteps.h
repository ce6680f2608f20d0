#pragma once

#include "app/startup/LoadingBehaviour.h"
#include "integration/OrbituneFileDownloader.h"

// What a start does, step by step. Each waits for its part of the game and then says that it is
// ready.
namespace Kwy::Loaders::Behaviours {

// Brings the files that are new.
class FilesLoading : public LoadingBehaviour {
public:
    void Retry(); // all of them, once the connection is back or there is room
    Ref<OrbituneFileGroupDownloader> groupDownloader;

protected:
    void Wire(Wiring& w) override;
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
    void PreProcess(Success onSuccess, Failure onFail) override;

private:
    bool isLoaded = false;
};

// Logs the player in.
class AccountLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
    void PreProcess(Success onSuccess, Failure onFail) override;

private:
    void OnLoginSuccess();
    void OnLoginFail(ErrorPtr error);
    bool isLoaded = false;
};

// Reads what there is to own, and to buy.
class ItemDatabaseLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
    void PreProcess(Success onSuccess, Failure onFail) override;

private:
    bool areItemsLoaded = false;
};

// A place for tables that come in bundles; there are none yet.
class AdditionalStaticDataFromBundlesLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
};

// Reads the tables.
class StaticDataLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
};

// Brings all that the player has.
class PlayerLoading : public LoadingBehaviour {
protected:
    Task LoadingProcess(Success onSuccess, Failure onFail) override;
    void PreProcess(Success onSuccess, Failure onFail) override;

private:
    void LoadProfile();
    void OnPlayerProfileLoaded();
    void OnPlayerProfileFail(ErrorPtr error);
    bool isInventoryLoaded = false, isTrainingLoaded = false;
};

class CareerLoading : public LoadingBehaviour {};
class ChallengesLoading : public LoadingBehaviour {};

} // namespace Kwy::Loaders::Behaviours

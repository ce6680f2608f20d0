#pragma once

#include "base/Dates.h"
#include "base/Errors.h"
#include "engine/Names.h"
#include "runtime/Singleton.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Larkvane::Resources {
class ResourcesInitializer;
}

namespace Larkvane::Orbitune::Entities {
class Price;
struct IAPPackage;
struct IAPTransaction;
struct Item;
struct ItemUpgrade;
struct ItemUpgradeTransaction;
struct League;
struct LeagueLeaderboard;
struct Profile;
struct Relation;
struct Score;
struct Setting;
} // namespace Larkvane::Orbitune::Entities

namespace Kwy {

class AbstractModalController;
class IOrbituneDownloader;
class BikeData;
class CyclistData;
struct CyclistStatisticData;
struct HeadToHeadRivalData;
struct StoreProduct;

namespace Entities = Larkvane::Orbitune::Entities;

// The game's main way to its backend: features ask here and hear of the outcome by a callback. Most
// failures pass HandleErrors, which tells scene, log and player's record, before the feature hears
// of them. Methods that only call another class are defined in that class's source.
class OrbituneManager : public Singleton<OrbituneManager> {
public:
    template <typename T>
    using Success = Callback<void(T)>;

    static constexpr const char* TRAINING_SETTINGS_NAME = "SpeedupFactors";
    static constexpr const char* ADS_PLAYER_TYPES_SETTINGS_NAME = "Ads_Config";
    static constexpr const char* PACKS_SETTINGS_NAME = "Packs_SOFT_C_Multiplier";
    static constexpr const char* TUTORIAL_REWARDS_SETTINGS_NAME = "ingame_part";
    static constexpr const char* CLUB_SETTINGS_NAME = "CLUB_SETTING";
    static constexpr const char* ADDITIONAL_LOGIN_SETTINGS_NAME = "ADDI_LOG_SETTING";
    static constexpr const char* GAME_MAINTENANCE_SETTINGS_NAME = "GAME_MAINTENANCE_INFO";

    // The catalogue of the start-up pack; none before its reading begins. What it holds is answered
    // inside the call, without a request.
    inline static const PerRun<std::shared_ptr<Larkvane::Resources::ResourcesInitializer>>
        ResourcesInitializer;
    inline static const PerRun<bool> ADDITIONAL_LOGIN_ENABLED{false};

    // What the current scene does about the backend's news. A scene sets its own when it begins.
    Callback<> OnSessionExpiredException;
    Callback<> OnInternetConnectionLost;
    Callback<> OnInternetConnectionRestored;
    Callback<void(std::optional<std::string>)> OnServerErrorException;
    Callback<> OnServerBusyErrorException;
    Callback<void(std::uint64_t, std::uint64_t)> OnNoFreeSpaceOnDevice; // bytes needed, bytes left
    Callback<void(Ref<IOrbituneDownloader>)> OnDownloadStarted;

    // Takes a failure of the backend; `errorCallback` runs last.
    void HandleErrors(const ErrorPtr& exception, const ErrorCallback& errorCallback);
    void SetNoInternetDetected(bool isInternetUnvailable);

    // The player's profile and other teams' names. No profile: the account has none yet.
    void GetProfile(Success<std::shared_ptr<Entities::Profile>> onSuccess, ErrorCallback onFail);
    void CreateProfileFromTemplate(Success<std::shared_ptr<Entities::Profile>> onSuccess,
                                   ErrorCallback onFail);
    void IsProfileTeamNameUnique(std::string teamName, Success<bool> onSuccess,
                                 ErrorCallback onFail);
    void UpdateProfile(std::shared_ptr<Entities::Profile> profile, Callback<> onSuccess,
                       ErrorCallback onFail);

    // Trainings are upgrades of catalogue items.
    void LoadTrainingStaticData(std::string itemNamePrefix,
                                Success<std::vector<Entities::Item>> onSuccess,
                                ErrorCallback onFail);
    void StartTraining(const Entities::Item& targetItem, int cyclistId, // 0: for the camp
                       Success<Entities::ItemUpgrade> onSuccess, ErrorCallback onFail);
    void FinishTraining(const Entities::ItemUpgrade& upgradedItem,
                        Success<Entities::ItemUpgradeTransaction> onSuccess, ErrorCallback onFail);
    void GetRunningTrainings(Success<std::vector<Entities::ItemUpgrade>> onSuccess,
                             ErrorCallback onFail);
    void SpeedUpTraining(const Entities::ItemUpgrade& upgradedItem,
                         const Entities::Price& speedupFee,
                         Success<Entities::ItemUpgradeTransaction> onSuccess, ErrorCallback onFail);

    // Settings whose label contains a name.
    void GetSettingsByName(std::string settingsName,
                           Success<std::vector<Entities::Setting>> onSuccess, ErrorCallback onFail);
    void GetTrainingSettings(Success<std::vector<Entities::Setting>> onSuccess,
                             ErrorCallback onFail);
    void GetAdsPlayerTypesSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                   ErrorCallback onFail);
    void GetTutorialRewardsSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                    ErrorCallback onFail);
    void GetClubSettings(Success<std::vector<Entities::Setting>> onSuccess, ErrorCallback onFail);
    void GetAdditionalLoginSettings(Success<std::vector<Entities::Setting>> onSuccess,
                                    ErrorCallback onFail);

    // The player's one element of a relation type, made at its first use. With
    // `onlyReadDontCreateRelation` there may be none.
    void GetSingleElementRelation(std::string relationTypeName,
                                  Success<std::shared_ptr<Entities::Relation>> onSuccess,
                                  ErrorCallback onFail, bool onlyReadDontCreateRelation = false);

    // Purchases for money. The flag says that the transaction still has to be invalidated.
    void StartIAPTransaction(const Entities::IAPPackage& package,
                             Success<Entities::IAPTransaction> onSuccess,
                             Callback<void(ErrorPtr, bool)> onFail);
    void IAPBuy(const std::string& transactionId, const StoreProduct& product,
                const std::string& price, Success<Entities::IAPTransaction> onSuccess,
                Callback<void(ErrorPtr, bool)> onFail); // once the store has charged
    void InvalidateIAPTransaction(std::string transactionID, Callback<> callback);
    void GetIAPPackages(Success<std::vector<Entities::IAPPackage>> onSuccess, ErrorCallback onFail);

    // The popup that covers the screen while the player waits for an answer.
    Ref<AbstractModalController> WaitingModal();
    void ShowWaitingPopup(bool show);
    bool IsShowingWaitingPopup();

    // Maintenance of the backend itself, and of the game, planned or running.
    // GetGameMaintenanceInfo tells whether there is one, whether this version is too old, and
    // whether one has ended since the last look, so that the game should load again.
    Task GetOrbituneMaintenanceInfo(Callback<void(bool)> callback);
    bool IsOrbituneInMaintenanceState();
    void GetGameMaintenanceInfo(Callback<void(bool, bool, bool)> callback, bool rightAfterLaunch);
    DateTime GameMaintenanceStartDate = DateTime::From({2000, 1, 1});
    DateTime GameMaintenanceEndDate = DateTime::From({2000, 1, 1});

    // "LB_DAILY_CHALLENGE_2020-3-5_to_2020-3-6"
    static std::string GetLeaderBoardNameFromDates(DateTime startTime, DateTime endTime,
                                                   const std::string& baseName);

    // Leagues
    void SetupLeagues();
    void CheckLeagueSeasonEnd();
    TimeSpan GetLeagueSeasonEndTime();
    std::shared_ptr<Entities::League> GetPlayerLeague();
    bool AllLeaguesDataInitialized();
    int GetPlayerLeagueRank();
    std::shared_ptr<Entities::LeagueLeaderboard> GetMainLeagueLeaderboard();
    std::vector<Entities::Score> GetPlayerLeagueGroupScores();
    std::vector<Entities::Score> GetBestLeaguePlayersScores();
    void SubmitLeagueScore(int score, Success<std::shared_ptr<Entities::Score>> callback,
                           bool save);

    // Duels
    using RivalPtr = std::shared_ptr<HeadToHeadRivalData>;
    void SetupHeadToHead();
    bool AllHeadToHeadDataInitialized();
    void SelectNewRival(Success<RivalPtr> callback, std::string playerLeagueInternalName,
                        bool shouldSelectFakePlayerAndMoreSideOpponents,
                        bool shouldSelectShortStage);
    void SetCurrentHeadToHeadRival(RivalPtr rival);
    RivalPtr GetCurrentHeadToHeadRival();
    std::vector<RivalPtr> GetCurrentRivalsData();
    int GetHeadToHeadMatchesAwaiting();
    void PlayRivalStarted(RivalPtr rival);
    void PlayRivalFinished(RivalPtr rival, bool playerWon);
    bool ShouldBlockNewHeadToHeadRivals();
    void SetupHeadToHeadResultPopupIfNeeded();
    void UpdateHeadToHead();
    void HeadToHeadSimulateRivalPlaying(RivalPtr rival);

    // The riders' lifetime statistics
    void LoadCyclistStatisticsData();
    std::shared_ptr<CyclistStatisticData> GetCyclistStatisticsData(int cyclistId);
    void UpdateCyclistStatisticsData(std::shared_ptr<CyclistStatisticData> data, bool save);
    void SendToServerDataAboutCyclistsStatistics(
        const std::vector<std::shared_ptr<CyclistData>>& cyclists);
    void ClearCyclistStatistics(int cyclistId);

    // Riders and bikes come and go
    void GiveCyclist(int cyclistId, int trainingLevel, int bikeLevel, Callback<> callback,
                     ErrorCallback errorCallback);
    void SellCyclist(int cyclistId, Callback<> callback, ErrorCallback errorCallback,
                     bool giveRewards);
    std::uint32_t GetSellingCyclistReward(int cyclistId);
    void SellBike(std::shared_ptr<BikeData> bikeData, Callback<> callback,
                  ErrorCallback errorCallback, bool giveRewards);
    std::uint32_t GetSellingBikeReward(std::shared_ptr<BikeData> bikeData);

private:
    // A callback for a request's task that hands its error to HandleErrors first.
    ErrorCallback Handled(ErrorCallback onFail);
    void Announce(const ErrorPtr& exception);
    void LoseConnection();
    void CheckMaintenanceAtTimes();
    struct GameMaintenance {
        bool isOngoing = false, needsUpdate = false, needsReload = false;
    };
    Task AskForGameMaintenance(Callback<void(bool, bool, bool)> callback, bool rightAfterLaunch);
    GameMaintenance ReadGameMaintenance(const Value& content, bool rightAfterLaunch);
    Task AskForPackages(Success<std::vector<Entities::IAPPackage>> onSuccess, ErrorCallback onFail);

    Ref<AbstractModalController> waitingModal;
    bool noInternetConnection = false;
    int errorCount = 0; // 0 to 5
};

} // namespace Kwy

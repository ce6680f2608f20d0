#pragma once

#include "base/Errors.h"
#include "base/PerRun.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Larkvane::Orbitune {
class HttpRequestHandlerCopyFactory;
class IHttpRequestHandlerFactory;
class ILocalFileStore;
class IMultiChannelLogger;
class IQueryStringFactory;
class ITextProtocolSerializer;
class PlatformExceptionFactory;
class RequestLogger;
template <typename T>
class IResourceRequestFactory;
class IExternalDownloadRequestFactory;
namespace Entities {
struct Achievement;
struct AchievementRewardTransaction;
struct BuyTransaction;
struct CreditTransaction;
struct Currency;
struct CustomResource;
struct FileHandler;
struct GachaConfig;
struct GachaRewardTransaction;
struct GenericTransaction;
struct IAPPackage;
struct IAPTransaction;
struct Item;
struct ItemPackage;
struct ItemUpgradeTransaction;
struct JSONSchema;
struct LeaguesConfiguration;
struct PartyConfiguration;
struct PeriodicRewardConfiguration;
struct PeriodicRewardTransaction;
struct PromotionPackage;
struct RefillAndProducersStatusTransaction;
struct SellTransaction;
struct Setting;
struct SlotsConfiguration;
struct TournamentsConfiguration;
} // namespace Entities
} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Services {

class IAccountRequestFactory;
class IAchievementRequestFactory;
class IAsyncPollRequestFactory;
class IClanInvitationRequestFactory;
class IClanLeaderboardRequestFactory;
class IClanRequestFactory;
class IDelayFactory;
class IExchangeRequestFactory;
class IFriendListRequestFactory;
class IGachaRequestFactory;
class IIAPRequestFactory;
class IInventoryRequestFactory;
class IItemUpgradeRequestFactory;
class ILeaderboardRequestFactory;
class ILeaguesRequestFactory;
class IMaintenanceInfoProvider;
class IMessageRequestFactory;
class IOAuthRequestFactory;
class IPartyRequestFactory;
class IPeriodicRewardRequestFactory;
class IProfileRequestFactory;
class IRelationRequestFactory;
class IScheduledLeaderboardRequestFactory;
class IScoreRequestFactory;
class ISessionProvider;
class ISessionRequestFactory;
class ISlotsRequestFactory;
class ITournamentsRequestFactory;
class IUtilsRequestFactory;
template <typename T>
class ITransactionRequestFactory;

// A value of the registry: `Registry::ApplicationId()`, `Registry::ApplicationId.Set(key)`.
template <typename T>
class Setting {
public:
    const T& operator()() const { return *value; }
    void Set(T to) const { *value = std::move(to); }

private:
    ::Kwy::PerRun<T> value;
};

// A service of the registry. Reading one before the client is configured is a mistake of ours.
template <typename T>
class Slot {
public:
    T& operator()() const {
        ASSERT(*service, "the backend client is used before it is configured");
        return **service;
    }
    const std::shared_ptr<T>& Shared() const { return *service; }
    void Set(std::shared_ptr<T> to) const { *service = std::move(to); }

private:
    ::Kwy::PerRun<std::shared_ptr<T>> service;
};

template <typename T>
using ResourceSlot = Slot<IResourceRequestFactory<T>>;
template <typename T>
using TransactionSlot = Slot<ITransactionRequestFactory<T>>;

// The one place where the backend client finds its settings and services, and the game finds the
// factories of its requests. Each run of the game has its own.
class Registry {
public:
    // Set the settings first. The server identifier only names the maintenance file. Configuring
    // anew replaces everything, the session included.
    static void Configure(const std::string& serverIdentifier,
                          const std::string& fileCacheDirectory,
                          std::shared_ptr<ISessionProvider> sessionProvider = nullptr,
                          bool writeCommunicationToFile = false);
    static bool IsConfigured() { return SessionProvider.Shared() != nullptr; }

    // Settings. The handler factories, the serializer and the log are copied when configuring; the
    // others are read at each use.
    inline static const Setting<std::string> PlatformURL, ApplicationId, MaintenanceInfoLocation;
    inline static const Setting<float> MinTimeSecondsBetweenAsyncPools,
        MaxTimeSecondsBetweenAsyncPools, MinTimeSecondsBetweenRetries, MaxTimeSecondsBetweenRetries;
    inline static const Setting<std::uint32_t> MaxAsyncPoolRequests;
    inline static const Slot<IHttpRequestHandlerFactory> OrbituneRequestHandlerFactory,
        ExternalRequestHandlerFactory;
    inline static const Slot<ITextProtocolSerializer> ProtocolSerializer;
    inline static const Slot<IMultiChannelLogger> Log;

    // Services
    inline static const Setting<std::string> VersionAPI;
    inline static const Slot<RequestLogger> RequestLog;
    inline static const Slot<Orbitune::PlatformExceptionFactory> PlatformExceptionFactory;
    inline static const Slot<IDelayFactory> DelayFactory;
    inline static const Slot<IQueryStringFactory> QueryStringFactory;
    inline static const Slot<HttpRequestHandlerCopyFactory> RequestHandlerCopyFactory;
    inline static const Slot<IExternalDownloadRequestFactory> ExternalDownloadRequestFactory;
    inline static const Slot<ISessionProvider> SessionProvider;
    inline static const Slot<IMaintenanceInfoProvider> ServerMaintenance;
    inline static const Slot<ILocalFileStore> FileStore;

    // Requests
    inline static const Slot<IAccountRequestFactory> AccountRequestFactory;
    inline static const Slot<IAchievementRequestFactory> AchievementRequestFactory;
    inline static const Slot<IAsyncPollRequestFactory> AsyncPollRequestFactory;
    inline static const Slot<IExchangeRequestFactory> ExchangeRequestFactory;
    inline static const Slot<IClanRequestFactory> ClanRequestFactory;
    inline static const Slot<IClanInvitationRequestFactory> ClanInvitationRequestFactory;
    inline static const Slot<IClanLeaderboardRequestFactory> ClanLeaderboardRequestFactory;
    inline static const Slot<IGachaRequestFactory> GachaRequestFactory;
    inline static const Slot<IIAPRequestFactory> IAPAppleRequestFactory, IAPGoogleRequestFactory,
        IAPAmazonRequestFactory;
    inline static const Slot<ILeaderboardRequestFactory> LeaderboardRequestFactory;
    inline static const Slot<IScheduledLeaderboardRequestFactory>
        ScheduledLeaderboardRequestFactory;
    inline static const Slot<ILeaguesRequestFactory> LeaguesRequestFactory;
    inline static const Slot<IMessageRequestFactory> MessageRequestFactory;
    inline static const Slot<IProfileRequestFactory> ProfileRequestFactory;
    inline static const Slot<ISessionRequestFactory> SessionRequestFactory;
    inline static const Slot<IScoreRequestFactory> ScoreRequestFactory;
    inline static const Slot<IUtilsRequestFactory> UtilsRequestFactory;
    inline static const Slot<IOAuthRequestFactory> OAuthRequestFactory;
    inline static const Slot<IInventoryRequestFactory> InventoryRequestFactory;
    inline static const Slot<IItemUpgradeRequestFactory> ItemUpgradeRequestFactory;
    inline static const Slot<IRelationRequestFactory> RelationRequestFactory;
    inline static const Slot<IFriendListRequestFactory> FriendListRequestFactory;
    inline static const Slot<IPeriodicRewardRequestFactory> PeriodicRewardRequestFactory;
    inline static const Slot<ITournamentsRequestFactory> TournamentsRequestFactory;
    inline static const Slot<IPartyRequestFactory> PartyRequestFactory;
    inline static const Slot<ISlotsRequestFactory> SlotsRequestFactory;

    // Lists of transactions
    inline static const TransactionSlot<Entities::IAPTransaction> IAPPurchaseHistoryRequestFactory;
    inline static const TransactionSlot<Entities::BuyTransaction> PurchaseHistoryRequestFactory;
    inline static const TransactionSlot<Entities::SellTransaction> SellHistoryRequestFactory;
    inline static const TransactionSlot<Entities::AchievementRewardTransaction>
        AchievementRewardsHistoryRequestFactory;
    inline static const TransactionSlot<Entities::CreditTransaction> CreditHistoryRequestFactory;
    inline static const TransactionSlot<Entities::PeriodicRewardTransaction>
        DailyRewardHistoryRequestFactory, HourlyRewardHistoryRequestFactory;
    inline static const TransactionSlot<Entities::GachaRewardTransaction>
        GachaHistoryRequestFactory;
    inline static const TransactionSlot<Entities::ItemUpgradeTransaction>
        ItemUpgradeHistoryRequestFactory;
    inline static const TransactionSlot<Entities::RefillAndProducersStatusTransaction>
        RefillAndProducerStatusRequestFactory;
    inline static const TransactionSlot<Entities::GenericTransaction>
        GenericTransactionRequestFactory;

    // Resources
    inline static const ResourceSlot<Entities::Achievement> AchievementResourceRequestFactory;
    inline static const ResourceSlot<Entities::Currency> CurrencyResourceRequestFactory;
    inline static const ResourceSlot<Entities::CustomResource> CustomResourceRequestFactory;
    inline static const ResourceSlot<Entities::FileHandler> FileResourceRequestFactory;
    inline static const ResourceSlot<Entities::GachaConfig> GachaConfigResourceRequestFactory;
    inline static const ResourceSlot<Entities::IAPPackage> IAPPackageResourceRequestFactory;
    inline static const ResourceSlot<Entities::Item> ItemResourceRequestFactory;
    inline static const ResourceSlot<Entities::ItemPackage> ItemPackageResourceRequestFactory;
    inline static const ResourceSlot<Entities::JSONSchema> JsonSchemaResourceRequestFactory;
    inline static const ResourceSlot<Entities::LeaguesConfiguration>
        LeaguesConfigurationResourceRequestFactory;
    inline static const ResourceSlot<Entities::PeriodicRewardConfiguration>
        PeriodicRewardConfigurationResourceRequestFactory;
    inline static const ResourceSlot<Entities::PromotionPackage>
        PromotionPackageResourceRequestFactory;
    inline static const ResourceSlot<Entities::Setting> SettingResourceRequestFactory;
    inline static const ResourceSlot<Entities::TournamentsConfiguration>
        TournamentsConfigurationResourceRequestFactory;
    inline static const ResourceSlot<Entities::PartyConfiguration>
        PartyConfigurationResourceRequestFactory;
    inline static const ResourceSlot<Entities::SlotsConfiguration>
        SlotsConfigurationResourceRequestFactory;

private:
    static void CreateServiceRequestFactories();
};

} // namespace Larkvane::Orbitune::Services

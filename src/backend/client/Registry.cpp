#include "backend/client/Registry.h"

#include "backend/client/AccountRequests.h"
#include "backend/client/CommunityRequests.h"
#include "backend/client/Criteria.h"
#include "backend/client/Delay.h"
#include "backend/client/EconomyRequests.h"
#include "backend/client/ErrorFactories.h"
#include "backend/client/FileStore.h"
#include "backend/client/HttpRequestHandlers.h"
#include "backend/client/Logging.h"
#include "backend/client/Maintenance.h"
#include "backend/client/Protocol.h"
#include "backend/client/RequestKinds.h"
#include "backend/client/ResourceRequests.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Achievements.h"
#include "backend/model/ClanInvitation.h"
#include "backend/model/Gacha.h"
#include "backend/model/Parties.h"
#include "backend/model/PeriodicRewards.h"
#include "backend/model/SlotMachine.h"
#include "backend/model/Tournaments.h"

namespace Larkvane::Orbitune::Services {

void Registry::Configure(const std::string& serverIdentifier, const std::string& fileCacheDirectory,
                         std::shared_ptr<ISessionProvider> sessionProvider,
                         bool writeCommunicationToFile) {
    VersionAPI.Set("3.3.5");
    RequestLog.Set(std::make_shared<RequestLogger>(Log.Shared(), writeCommunicationToFile));
    PlatformExceptionFactory.Set(
        std::make_shared<Orbitune::PlatformExceptionFactory>(ProtocolSerializer.Shared()));
    DelayFactory.Set(std::make_shared<Services::DelayFactory>());
    QueryStringFactory.Set(std::make_shared<Services::QueryStringFactory>());
    RequestHandlerCopyFactory.Set(
        std::make_shared<HttpRequestHandlerCopyFactory>(OrbituneRequestHandlerFactory.Shared()));
    CreateServiceRequestFactories();
    SessionProvider.Set(sessionProvider ? std::move(sessionProvider)
                                        : std::make_shared<Services::SessionProvider>(
                                              SessionRequestFactory.Shared()));
    ServerMaintenance.Set(std::make_shared<S3MaintenanceInfoProvider>(
        serverIdentifier, ExternalDownloadRequestFactory.Shared(), ProtocolSerializer.Shared()));
    FileStore.Set(std::make_shared<LocalFileStore>(fileCacheDirectory,
                                                   std::make_shared<LocalKeyValueStore>()));
}

namespace {

// Features that the backend has and the game does not use. Their factories hold the readers of what
// they would answer.
template <typename TInterface, typename... TFactories>
class ReadersOnly : public TInterface {
    std::tuple<TFactories...> factories;
};

class FriendListRequestFactory : public IFriendListRequestFactory {
public:
    explicit FriendListRequestFactory(std::shared_ptr<IRelationRequestFactory> relations)
        : relationRequestFactory(std::move(relations)) {}

private:
    std::shared_ptr<IRelationRequestFactory> relationRequestFactory;
};

} // namespace

void Registry::CreateServiceRequestFactories() {
    using namespace EntityFactories;
    AsyncPollRequestFactory.Set(std::make_shared<Services::AsyncPollRequestFactory>());
    AccountRequests::Create();
    CommunityRequests::Create();
    EconomyRequests::Create();
    ResourceRequests::Create();

    AchievementRequestFactory.Set(
        std::make_shared<ReadersOnly<IAchievementRequestFactory, AchievementProgressFactory,
                                     ClaimedAchievementRewardsTransactionFactory>>());
    ClanInvitationRequestFactory.Set(
        std::make_shared<ReadersOnly<IClanInvitationRequestFactory, ClanInvitationFactory>>());
    GachaRequestFactory.Set(
        std::make_shared<ReadersOnly<IGachaRequestFactory, GachaRewardTransactionFactory>>());
    FriendListRequestFactory.Set(
        std::make_shared<Services::FriendListRequestFactory>(RelationRequestFactory.Shared()));
    PeriodicRewardRequestFactory.Set(
        std::make_shared<
            ReadersOnly<IPeriodicRewardRequestFactory, PeriodicRewardTransactionFactory,
                        PeriodicRewardStatusTransactionFactory>>());
    TournamentsRequestFactory.Set(
        std::make_shared<ReadersOnly<ITournamentsRequestFactory, ScoreFactory,
                                     TournamentInfoFactory, TournamentLeaderboardFactory>>());
    PartyRequestFactory.Set(
        std::make_shared<ReadersOnly<IPartyRequestFactory, PartyFactory, PartyMemberFactory>>());
    SlotsRequestFactory.Set(
        std::make_shared<ReadersOnly<ISlotsRequestFactory, SpinResultEntityFactory>>());
}

} // namespace Larkvane::Orbitune::Services

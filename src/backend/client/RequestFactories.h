#pragma once

#include "backend/client/IRequest.h"
#include "backend/model/EnumValue.h"
#include "base/Dates.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Larkvane::Orbitune {
class Criteria;
class EmailPasswordLoginData;
class LoginData;
class MobileOAuthLoginData;
class OAuthProvider;
struct Session;
namespace Entities {
class Price;
class RelationField;
struct Account;
struct AccountOAuth;
struct BuyTransaction;
struct Clan;
struct ClanLeaderboardsConfiguration;
struct ClanMember;
struct ClanScore;
struct IAPTransaction;
struct Inventory;
struct ItemUpgrade;
struct ItemUpgradeTransaction;
struct Leaderboard;
struct LeagueLeaderboard;
struct LeaguesConfiguration;
struct Message;
struct PlayerLeagueInfo;
struct Profile;
struct Relation;
struct ScheduledLeaderboard;
struct Score;
struct ServerVersion;
} // namespace Entities
} // namespace Larkvane::Orbitune

// Every operation of the backend, as a request that is ready to be sent. Arguments are checked
// here: what makes no sense throws at once and nothing is sent.
namespace Larkvane::Orbitune {

template <typename T>
class IResourceRequestFactory {
public:
    virtual ~IResourceRequestFactory() = default;
    virtual RequestPtr<T>
    PrepareGetResourceByLabelRequest(const std::string& label,
                                     std::optional<std::uint32_t> version = {}) = 0;
    // Adds the type to the caller's criteria.
    virtual RequestPtr<std::vector<T>>
    PrepareGetResourcesRequest(const std::shared_ptr<Criteria>& criteria) = 0;
};

// Files at any address. No session, no retry.
class IExternalDownloadRequestFactory {
public:
    virtual ~IExternalDownloadRequestFactory() = default;
    virtual RequestPtr<std::string> PrepareDownloadBinaryRequest(const std::string& url) = 0;
    virtual RequestPtr<std::string> PrepareDownloadTextRequest(const std::string& url) = 0;
};

} // namespace Larkvane::Orbitune

namespace Larkvane::Orbitune::Services {

class BuyOrder;
class UpgradeOrder;
struct ClanCreation;
struct MessageCreation;
struct ModificationOrder;
struct RelationCreation;
struct RelationUpdate;
struct ScoreFilteringParameters;

using Edit = RequestPtr<bool>; // true once it has taken effect
using Texts = std::vector<std::string>;
using CriteriaPtr = std::shared_ptr<Criteria>;

class IAccountRequestFactory {
public:
    virtual ~IAccountRequestFactory() = default;
    virtual RequestPtr<Entities::Account> PrepareCreateRandomAccountRequest() = 0;
    virtual Edit PrepareUpdateAccountRequest(const std::string& id,
                                             const Entities::Account& account) = 0;
};

class IClanRequestFactory {
public:
    virtual ~IClanRequestFactory() = default;
    virtual RequestPtr<Entities::Clan> PrepareCreateClanRequest(const ClanCreation& clan) = 0;
    virtual RequestPtr<std::vector<Entities::Clan>>
    PrepareGetProfileClansRequest(const std::string& profileId) = 0;
    virtual RequestPtr<std::vector<Entities::Clan>>
    PrepareGetClansRequest(const CriteriaPtr& criteria) = 0;
    virtual RequestPtr<std::vector<Entities::ClanMember>>
    PrepareGetClanMembersRequest(const std::string& clanId) = 0;
    virtual Edit PrepareLeaveClanRequest(const std::string& clanId,
                                         const std::string& profileId) = 0;
    virtual Edit PrepareRemoveClanMemberRequest(const std::string& clanId,
                                                const std::string& profileId) = 0;
    virtual Edit PrepareJoinClanRequest(const std::string& clanId,
                                        const std::string& profileId) = 0;
    virtual Edit PrepareChangeOwnerRequest(const std::string& clanId,
                                           const std::string& currentOwnerId,
                                           const std::string& newOwnerId) = 0;
};

class IClanLeaderboardRequestFactory {
public:
    virtual ~IClanLeaderboardRequestFactory() = default;
    virtual RequestPtr<Entities::ClanLeaderboardsConfiguration>
    PrepareGetClanLeaderboardsConfigurationRequest() = 0;
    virtual RequestPtr<std::vector<Entities::ClanScore>>
    PrepareGetClanScoresRequest(std::uint32_t limit, std::uint32_t offset,
                                const std::optional<Texts>& withClanData) = 0;
};

class IExchangeRequestFactory {
public:
    virtual ~IExchangeRequestFactory() = default;
    virtual RequestPtr<Entities::BuyTransaction>
    PrepareBuyRequest(const BuyOrder& order, const std::string& idempotencyId) = 0;
};

// One for each platform's store.
class IIAPRequestFactory {
public:
    virtual ~IIAPRequestFactory() = default;
    virtual RequestPtr<Entities::IAPTransaction>
    PrepareStartRequest(const std::string& profileId, const std::string& packageId) = 0;
    // Tells the backend how it ended. "to_invalidate" in the last three closes it without goods.
    virtual RequestPtr<Entities::IAPTransaction>
    PreparePurchaseRequest(const std::string& transactionId, const std::string& productId,
                           const std::string& receipt, const std::string& price) = 0;
};

class IInventoryRequestFactory {
public:
    virtual ~IInventoryRequestFactory() = default;
    virtual RequestPtr<Entities::Inventory>
    PrepareGetInventoryRequest(const std::string& profileId) = 0;
    virtual Edit PrepareClaimRewardRequest(const std::string& rewardId,
                                           const std::string& profileId) = 0;
    virtual RequestPtr<Entities::Inventory>
    PrepareRefreshInventoryRequest(const std::string& profileId, const Texts& itemLabels) = 0;
    virtual RequestPtr<Entities::Inventory>
    PrepareModifyInventoryRequest(const ModificationOrder& order) = 0;
};

class IItemUpgradeRequestFactory {
public:
    virtual ~IItemUpgradeRequestFactory() = default;
    virtual RequestPtr<Entities::ItemUpgrade>
    PrepareStartUpgradeRequest(const UpgradeOrder& order, const std::string& idempotencyId) = 0;
    virtual RequestPtr<Entities::ItemUpgradeTransaction>
    PrepareFinishUpgradeRequest(const std::string& upgradeId) = 0;
    virtual RequestPtr<Entities::ItemUpgradeTransaction>
    PrepareSpeedupUpgradeRequest(const std::string& upgradeId,
                                 const Entities::Price& maximumSpeedupPrice) = 0;
    virtual RequestPtr<std::vector<Entities::ItemUpgrade>>
    PrepareGetOngoingItemUpgradesRequest(const CriteriaPtr& criteria) = 0;
};

class ILeaderboardRequestFactory {
public:
    virtual ~ILeaderboardRequestFactory() = default;
    virtual RequestPtr<Entities::Leaderboard>
    PrepareGetLeaderboardByNameRequest(const std::string& name) = 0;
};

class IScheduledLeaderboardRequestFactory {
public:
    virtual ~IScheduledLeaderboardRequestFactory() = default;
    virtual RequestPtr<Entities::ScheduledLeaderboard>
    PrepareGetLeaderboardByNameRequest(const std::string& name) = 0;
};

class ILeaguesRequestFactory {
public:
    virtual ~ILeaguesRequestFactory() = default;
    virtual RequestPtr<Entities::LeagueLeaderboard> PrepareGetLeagueLeaderboardRequest() = 0;
    virtual RequestPtr<Entities::LeaguesConfiguration>
    PrepareGetLeaguesConfigurationRequest(std::optional<std::uint32_t> version = {}) = 0;
    virtual RequestPtr<Entities::PlayerLeagueInfo>
    PrepareGetCurrentLeagueRequest(const std::string& profileId) = 0;
    virtual RequestPtr<Entities::Score>
    PrepareSubmitScoreChangeRequest(const std::string& profileId, std::int32_t score) = 0;
    virtual RequestPtr<std::vector<Entities::Score>>
    PrepareGetScoresRequest(const std::string& profileId,
                            const std::optional<Texts>& withProfileData = {}) = 0;
};

class IMessageRequestFactory {
public:
    virtual ~IMessageRequestFactory() = default;
    virtual RequestPtr<std::vector<Entities::Message>>
    PrepareGetIncomingMessagesRequest(const CriteriaPtr& criteria) = 0;
    virtual RequestPtr<Entities::Message>
    PrepareSendMessageRequest(const MessageCreation& message) = 0;
    virtual Edit PrepareDeleteMessageRequest(const std::string& messageId) = 0;
};

class IOAuthRequestFactory {
public:
    virtual ~IOAuthRequestFactory() = default;
    virtual Edit PrepareDisableAuthenticationRequest(const OAuthProvider* provider) = 0;
    virtual RequestPtr<std::vector<Entities::AccountOAuth>>
    PrepareGetAuthenticationsRequest(const CriteriaPtr& criteria) = 0;
    virtual RequestPtr<Entities::AccountOAuth>
    PrepareEnableMobileAuthenticationRequest(const std::shared_ptr<LoginData>& loginData) = 0;
};

class IProfileRequestFactory {
public:
    virtual ~IProfileRequestFactory() = default;
    virtual RequestPtr<Entities::Profile>
    PrepareCreateProfileRequest(const Entities::Profile& profile) = 0;
    virtual RequestPtr<Entities::Profile> PrepareGetProfileRequest(const std::string& id) = 0;
    virtual RequestPtr<std::vector<Entities::Profile>>
    PrepareGetProfilesRequest(const std::string& accountId) = 0;
    virtual RequestPtr<std::vector<Entities::Profile>>
    PrepareGetProfilesRequest(const CriteriaPtr& criteria) = 0;
    virtual Edit PrepareUpdateProfileRequest(const std::string& id,
                                             const Entities::Profile& profile,
                                             const Texts& propertiesToRemove = {}) = 0;
};

class IRelationRequestFactory {
public:
    virtual ~IRelationRequestFactory() = default;
    virtual RequestPtr<Entities::Relation>
    PrepareCreateRelationRequest(const RelationCreation& relation) = 0;
    virtual RequestPtr<std::vector<Entities::Relation>>
    PrepareGetRelationRequest(const std::string& relationId) = 0;
    virtual RequestPtr<std::vector<Entities::Relation>>
    PrepareGetRelationRequest(const std::string& relationId, const CriteriaPtr& criteria) = 0;
    virtual Edit PrepareDeleteRelationElementRequest(const std::string& relationId,
                                                     const std::string& elementId) = 0;
    virtual Edit PrepareUpdateRelationElementRequest(const std::string& relationId,
                                                     const std::string& elementId,
                                                     const RelationUpdate& relation,
                                                     const Texts& propertiesToRemove = {}) = 0;
    // The element by any field of it.
    virtual Edit PrepareDeleteRelationElementRequest(const std::string& relationId,
                                                     const Entities::RelationField& fieldName,
                                                     const std::string& fieldValue) = 0;
    virtual Edit PrepareUpdateRelationElementRequest(const std::string& relationId,
                                                     const Entities::RelationField& fieldName,
                                                     const std::string& fieldValue,
                                                     const RelationUpdate& relation,
                                                     const Texts& propertiesToRemove = {}) = 0;
};

class IScoreRequestFactory {
public:
    virtual ~IScoreRequestFactory() = default;
    virtual RequestPtr<Entities::Score> PrepareSubmitScoreRequest(const std::string& leaderboardId,
                                                                  const std::string& profileId,
                                                                  std::int32_t score) = 0;
    virtual RequestPtr<Entities::Score> PrepareGetScoreRequest(const std::string& leaderboardId,
                                                               const std::string& profileId) = 0;
    virtual RequestPtr<std::vector<Entities::Score>>
    PrepareGetScoresRequest(const ScoreFilteringParameters& parameters) = 0;
};

class ISessionRequestFactory {
public:
    virtual ~ISessionRequestFactory() = default;
    virtual RequestPtr<Session>
    PrepareCreateSessionRequest(const std::shared_ptr<LoginData>& loginData) = 0;
    virtual RequestPtr<Session> PrepareProbeSessionRequest(const std::string& id) = 0;
};

template <typename T>
class ITransactionRequestFactory {
public:
    virtual ~ITransactionRequestFactory() = default;
    // Adds profile and type to the caller's criteria.
    virtual RequestPtr<std::vector<T>>
    PrepareGetPlayersTransactionsRequest(const std::string& profileId,
                                         CriteriaPtr criteria = nullptr) = 0;
};

class IUtilsRequestFactory {
public:
    virtual ~IUtilsRequestFactory() = default;
    virtual RequestPtr<Entities::ServerVersion> PrepareGetVersionRequest() = 0;
    virtual RequestPtr<::Kwy::DateTime> PrepareGetServerTimeRequest() = 0;
};

class IAsyncPollRequestFactory {
public:
    virtual ~IAsyncPollRequestFactory() = default;
    virtual RequestPtr<std::string> PrepareLocationPollRequest(const std::string& location,
                                                               bool requireSession) = 0;
};

// These have no operations yet.
class IAchievementRequestFactory {
public:
    virtual ~IAchievementRequestFactory() = default;
};
class IClanInvitationRequestFactory {
public:
    virtual ~IClanInvitationRequestFactory() = default;
};
class IFriendListRequestFactory {
public:
    virtual ~IFriendListRequestFactory() = default;
};
class IGachaRequestFactory {
public:
    virtual ~IGachaRequestFactory() = default;
};
class IPartyRequestFactory {
public:
    virtual ~IPartyRequestFactory() = default;
};
class IPeriodicRewardRequestFactory {
public:
    virtual ~IPeriodicRewardRequestFactory() = default;
};
class ISlotsRequestFactory {
public:
    virtual ~ISlotsRequestFactory() = default;
};
class ITournamentsRequestFactory {
public:
    virtual ~ITournamentsRequestFactory() = default;
};

} // namespace Larkvane::Orbitune::Services

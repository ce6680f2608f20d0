#include "backend/client/CommunityRequests.h"

#include "backend/client/Criteria.h"
#include "backend/client/PlatformRequestFactory.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/model/Boards.h"
#include "backend/model/Clan.h"
#include "backend/model/Message.h"
#include "backend/model/Tournaments.h"

#include <algorithm>

namespace Larkvane::Orbitune::Services {

using namespace Entities;
using namespace EntityFactories;
using Arg::AssertParameterIsNotNull;
using Arg::AssertParameterIsNotNullOrEmpty;
using ::Kwy::ArgumentError;

namespace {

// Lists come in pages of this size unless the query says otherwise.
constexpr std::uint32_t USUAL_LIMIT = 100;

void SetPage(Criteria& criteria, std::optional<std::uint32_t> limit,
             std::optional<std::uint32_t> offset) {
    if (limit && *limit != USUAL_LIMIT)
        criteria.Limit = limit;
    if (offset && *offset != 0)
        criteria.Offset = offset;
}

class ClanRequestFactory : public IClanRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Clan> PrepareCreateClanRequest(const ClanCreation& clan) override {
        return PrepareCreateEntityRequest(UrlBuilder("/clans").BuildFullUrl(), clan.ToDictionary(),
                                          clanFactory);
    }
    RequestPtr<std::vector<Clan>>
    PrepareGetProfileClansRequest(const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("ProfileId", profileId);
        return PrepareGetMultipleEntitiesRequest(Clans({profileId}), clanFactory);
    }
    RequestPtr<std::vector<Clan>> PrepareGetClansRequest(const CriteriaPtr& criteria) override {
        AssertParameterIsNotNull("Criteria", criteria != nullptr);
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/clans")
                                                     .WithUrlParameters({Registry::ApplicationId()})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 clanFactory);
    }
    RequestPtr<std::vector<ClanMember>>
    PrepareGetClanMembersRequest(const std::string& clanId) override {
        AssertParameterIsNotNullOrEmpty("ClanId", clanId);
        return PrepareGetMultipleEntitiesRequest(Clans({clanId, "members"}), memberFactory);
    }
    Edit PrepareLeaveClanRequest(const std::string& clanId, const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("ProfileId", profileId);
        AssertParameterIsNotNullOrEmpty("ClanId", clanId);
        return PrepareDeleteEntityRequest(Clans({clanId, "members", profileId}));
    }
    Edit PrepareRemoveClanMemberRequest(const std::string& clanId,
                                        const std::string& profileId) override {
        return PrepareLeaveClanRequest(clanId, profileId);
    }
    Edit PrepareJoinClanRequest(const std::string& clanId, const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("clan id", clanId);
        AssertParameterIsNotNullOrEmpty("profile id", profileId);
        ClanMember member;
        member.ProfileId = profileId;
        return PrepareModificationRequest(HttpMethods::POST, Clans({clanId, "members"}),
                                          member.ToDictionary());
    }
    Edit PrepareChangeOwnerRequest(const std::string& clanId, const std::string& currentOwnerId,
                                   const std::string& newOwnerId) override {
        AssertParameterIsNotNullOrEmpty("clan id", clanId);
        AssertParameterIsNotNullOrEmpty("current owner id", currentOwnerId);
        AssertParameterIsNotNullOrEmpty("new owner id", newOwnerId);
        if (currentOwnerId == newOwnerId)
            throw ArgumentError("Current and new owner id must be different");
        return PrepareModificationRequest(
            HttpMethods::POST,
            UrlBuilder("/clans").WithUrlParameters({clanId, "change_owner"}).BuildFullUrl(),
            Value::Object({{"clan_id", clanId},
                           {"current_owner_id", currentOwnerId},
                           {"new_owner_id", newOwnerId}}));
    }

private:
    static std::string Clans(const Texts& segments) {
        return UrlBuilder("/clans")
            .WithUrlParameters({Registry::ApplicationId()})
            .WithUrlParameters(segments)
            .BuildFullUrl();
    }
    std::shared_ptr<ClanFactory> clanFactory = std::make_shared<ClanFactory>();
    std::shared_ptr<ClanMemberFactory> memberFactory = std::make_shared<ClanMemberFactory>();
};

class ClanLeaderboardRequestFactory : public IClanLeaderboardRequestFactory,
                                      PlatformRequestFactory {
public:
    RequestPtr<ClanLeaderboardsConfiguration>
    PrepareGetClanLeaderboardsConfigurationRequest() override {
        return std::make_shared<
            ExtractRequestDecorator<Entities::Setting, ClanLeaderboardsConfiguration>>(
            Registry::SettingResourceRequestFactory().PrepareGetResourceByLabelRequest(
                "CLAN_LEADERBOARDS_CONFIGURATION"),
            ClanLeaderboardsConfiguration::FromSetting);
    }
    RequestPtr<std::vector<ClanScore>>
    PrepareGetClanScoresRequest(std::uint32_t limit, std::uint32_t offset,
                                const std::optional<Texts>& withClanData) override {
        if (withClanData && withClanData->empty())
            throw ArgumentError("Fields list can't be empty!");
        Criteria criteria;
        SetPage(criteria, limit, offset);
        if (withClanData)
            criteria.Joins["clans"] = *withClanData;
        return PrepareGetMultipleEntitiesRequest(
            UrlBuilder("/clans")
                .WithUrlParameters({Registry::ApplicationId(), "cvc"})
                .WithQueryString(criteria)
                .BuildFullUrl(),
            scoreFactory);
    }

private:
    std::shared_ptr<ClanScoreFactory> scoreFactory = std::make_shared<ClanScoreFactory>();
};

// Boards are asked for by name, within one type or among all.
template <typename TFactory, typename TInterface>
class BaseLeaderboardRequestFactory : public TInterface, PlatformRequestFactory {
public:
    explicit BaseLeaderboardRequestFactory(const char* injectedTypeToCriteriaIfNotNull = nullptr)
        : type(injectedTypeToCriteriaIfNotNull) {}

    RequestPtr<EntityOf<TFactory>>
    PrepareGetLeaderboardByNameRequest(const std::string& name) override {
        AssertParameterIsNotNullOrEmpty("Name", name);
        Criteria criteria;
        criteria.SetFieldFilter(LeaderboardFields::Name, name);
        if (type)
            criteria.SetFieldFilter(LeaderboardFields::Type, type);
        return PrepareGetSingleEntityRequest(UrlBuilder("/leaderboards")
                                                 .WithUrlParameters({Registry::ApplicationId()})
                                                 .WithQueryString(criteria)
                                                 .BuildFullUrl(),
                                             leaderboardFactory);
    }

private:
    const char* type;
    std::shared_ptr<TFactory> leaderboardFactory = std::make_shared<TFactory>();
};

class LeaguesRequestFactory : public ILeaguesRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<LeagueLeaderboard> PrepareGetLeagueLeaderboardRequest() override {
        Criteria criteria;
        criteria.SetFieldFilter(LeaderboardFields::Type, LeagueLeaderboard::TypeIdentifier);
        return PrepareGetSingleEntityRequest(UrlBuilder("/leaderboards")
                                                 .WithUrlParameters({Registry::ApplicationId()})
                                                 .WithQueryString(criteria)
                                                 .BuildFullUrl(),
                                             leaderboardFactory);
    }
    RequestPtr<LeaguesConfiguration>
    PrepareGetLeaguesConfigurationRequest(std::optional<std::uint32_t> version) override {
        return Registry::LeaguesConfigurationResourceRequestFactory()
            .PrepareGetResourceByLabelRequest("LeaguesConfiguration", version);
    }
    RequestPtr<PlayerLeagueInfo>
    PrepareGetCurrentLeagueRequest(const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        return PrepareGetSingleEntityRequest(
            UrlBuilder("/leagues")
                .WithUrlParameters({Registry::ApplicationId(), profileId, "players_league"})
                .BuildFullUrl(),
            leagueFactory);
    }
    RequestPtr<Score> PrepareSubmitScoreChangeRequest(const std::string& profileId,
                                                      std::int32_t score) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        return PrepareCreateEntityRequest(
            UrlBuilder("/leagues").BuildFullUrl(),
            Value::Object({{"application_id", Registry::ApplicationId()},
                           {"profile_id", profileId},
                           {"value", score}}),
            scoreFactory);
    }
    RequestPtr<std::vector<Score>>
    PrepareGetScoresRequest(const std::string& profileId,
                            const std::optional<Texts>& withProfileData) override {
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        ScoreCriteria criteria;
        if (withProfileData)
            criteria.SetJoinWithProfileData(*withProfileData);
        return PrepareGetMultipleEntitiesRequest(
            UrlBuilder("/leagues")
                .WithUrlParameters({Registry::ApplicationId(), profileId})
                .WithQueryString(criteria)
                .BuildFullUrl(),
            scoreFactory);
    }

private:
    std::shared_ptr<ScoreFactory> scoreFactory = std::make_shared<ScoreFactory>();
    std::shared_ptr<PlayerLeagueInfoFactory> leagueFactory =
        std::make_shared<PlayerLeagueInfoFactory>();
    std::shared_ptr<LeagueLeaderboardFactory> leaderboardFactory =
        std::make_shared<LeagueLeaderboardFactory>();
};

class ScoreRequestFactory : public IScoreRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Score> PrepareSubmitScoreRequest(const std::string& leaderboardId,
                                                const std::string& profileId,
                                                std::int32_t score) override {
        AssertParameterIsNotNullOrEmpty("Leaderboard id", leaderboardId);
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        return PrepareCreateEntityRequest(
            UrlBuilder("/scores").BuildFullUrl(),
            Value::Object({{"application_id", Registry::ApplicationId()},
                           {"leaderboard_id", leaderboardId},
                           {"profile_id", profileId},
                           {"value", score}}),
            scoreFactory);
    }
    RequestPtr<Score> PrepareGetScoreRequest(const std::string& leaderboardId,
                                             const std::string& profileId) override {
        AssertParameterIsNotNullOrEmpty("Leaderboard id", leaderboardId);
        AssertParameterIsNotNullOrEmpty("Profile id", profileId);
        return PrepareGetSingleEntityRequest(
            UrlBuilder("/scores")
                .WithUrlParameters({Registry::ApplicationId(), leaderboardId, profileId})
                .BuildFullUrl(),
            scoreFactory);
    }
    RequestPtr<std::vector<Score>>
    PrepareGetScoresRequest(const ScoreFilteringParameters& parameters) override {
        AssertParameterIsNotNullOrEmpty("Leaderboard id", parameters.LeaderboardId);
        if (parameters.RelationId && parameters.ProfileIds)
            throw ArgumentError("RelationId and ProfileIds can not be used together.");
        return PrepareGetMultipleEntitiesRequest(
            UrlBuilder("/scores")
                .WithUrlParameters({Registry::ApplicationId(), *parameters.LeaderboardId})
                .WithQueryString(CriteriaOf(parameters))
                .BuildFullUrl(),
            scoreFactory);
    }

private:
    static ScoreCriteria CriteriaOf(const ScoreFilteringParameters& parameters) {
        ScoreCriteria criteria;
        SetPage(criteria, parameters.Limit, parameters.Offset);
        if (parameters.WithProfileData)
            criteria.SetJoinWithProfileData(*parameters.WithProfileData);
        if (parameters.RelationId)
            criteria.SetPropertyFilter("relation_id", *parameters.RelationId);
        QueryValue::List profiles;
        for (const std::string& id : parameters.ProfileIds.value_or(Texts()))
            if (!id.empty() && std::ranges::none_of(profiles, [&](const auto& one) {
                    return std::get<std::string>(one.held) == id;
                }))
                profiles.push_back(id);
        if (!profiles.empty())
            criteria.SetPropertyFilter("profile_id", std::move(profiles));
        return criteria;
    }
    std::shared_ptr<ScoreFactory> scoreFactory = std::make_shared<ScoreFactory>();
};

class MessageRequestFactory : public IMessageRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<std::vector<Message>>
    PrepareGetIncomingMessagesRequest(const CriteriaPtr& criteria) override {
        AssertParameterIsNotNull("Criteria", criteria != nullptr);
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/messages")
                                                     .WithUrlParameters({Registry::ApplicationId()})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 messageFactory);
    }
    RequestPtr<Message> PrepareSendMessageRequest(const MessageCreation& creation) override {
        AssertParameterIsNotNullOrEmpty("Sender id", creation.SenderProfileId);
        AssertParameterIsNotNullOrEmpty("Destination", creation.Destination);
        AssertParameterIsNotNullOrEmpty("Body", creation.Body);
        AssertParameterIsNotNull("DeliveryMode", creation.DeliveryMode != nullptr);
        Message message = creation.ToMessage();
        message.ApplicationId = Registry::ApplicationId();
        return PrepareCreateEntityRequest(UrlBuilder("/messages").BuildFullUrl(),
                                          message.ToDictionary(), messageFactory);
    }
    Edit PrepareDeleteMessageRequest(const std::string& messageId) override {
        AssertParameterIsNotNullOrEmpty("Message id", messageId);
        return PrepareDeleteEntityRequest(
            UrlBuilder("/messages").WithUrlParameters({messageId}).BuildFullUrl());
    }

private:
    std::shared_ptr<MessageFactory> messageFactory = std::make_shared<MessageFactory>();
    std::shared_ptr<TopicFactory> topicFactory = std::make_shared<TopicFactory>();
};

} // namespace

void CommunityRequests::Create() {
    Registry::ClanRequestFactory.Set(std::make_shared<ClanRequestFactory>());
    Registry::ClanLeaderboardRequestFactory.Set(std::make_shared<ClanLeaderboardRequestFactory>());
    Registry::LeaderboardRequestFactory.Set(
        std::make_shared<
            BaseLeaderboardRequestFactory<LeaderboardFactory, ILeaderboardRequestFactory>>());
    Registry::ScheduledLeaderboardRequestFactory.Set(
        std::make_shared<BaseLeaderboardRequestFactory<ScheduledLeaderboardFactory,
                                                       IScheduledLeaderboardRequestFactory>>(
            "scheduled"));
    Registry::LeaguesRequestFactory.Set(std::make_shared<LeaguesRequestFactory>());
    Registry::MessageRequestFactory.Set(std::make_shared<MessageRequestFactory>());
    Registry::ScoreRequestFactory.Set(std::make_shared<ScoreRequestFactory>());
}

} // namespace Larkvane::Orbitune::Services

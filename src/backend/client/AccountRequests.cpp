#include "backend/client/AccountRequests.h"

#include "backend/client/Criteria.h"
#include "backend/client/PlatformRequestFactory.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/model/LoginData.h"
#include "backend/model/Profile.h"
#include "backend/model/Relation.h"

namespace Larkvane::Orbitune::Services {

using namespace Entities;
using namespace EntityFactories;
using Arg::AssertParameterIsNotNull;
using Arg::AssertParameterIsNotNullOrEmpty;
using ::Kwy::ArgumentError;

namespace {

void AddPropertiesToRemove(Value& body, const Texts& names) {
    for (const std::string& name : names)
        body.Change(HttpConstants::PropertiesToRemoveFieldName).Add(name);
}

class AccountRequestFactory : public IAccountRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Account> PrepareCreateRandomAccountRequest() override {
        return PrepareCreateEntityRequest(UrlBuilder("/accounts/tmp").BuildFullUrl(), {},
                                          accountFactory, false);
    }
    Edit PrepareUpdateAccountRequest(const std::string& id, const Account& account) override {
        AssertParameterIsNotNullOrEmpty("id", id);
        Account changed = account;
        changed.Id = id;
        return PrepareUpdateEntityRequest(UrlBuilder("/accounts").BuildFullUrl(),
                                          changed.ToDictionary());
    }

private:
    std::shared_ptr<AccountFactory> accountFactory = std::make_shared<AccountFactory>();
};

class SessionRequestFactory : public ISessionRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Session> PrepareCreateSessionRequest(const LoginDataPtr& loginData) override {
        AssertParameterIsNotNull("LoginData", loginData != nullptr);
        return PrepareCreateEntityRequest(UrlBuilder("/sessions").BuildFullUrl(),
                                          loginData->ToDictionary(), sessionFactory, false);
    }
    RequestPtr<Session> PrepareProbeSessionRequest(const std::string& id) override {
        AssertParameterIsNotNullOrEmpty("Id", id);
        auto request = std::make_shared<SessionProbeRequest>();
        request->handler = CreateHttpRequestHandler(
            HttpMethods::GET, UrlBuilder("/sessions")
                                  .WithUrlParameters({Registry::ApplicationId(), id})
                                  .BuildFullUrl());
        request->EntityFactory = sessionFactory;
        request->requireSession = true;
        return request;
    }

private:
    std::shared_ptr<SessionFactory> sessionFactory = std::make_shared<SessionFactory>();
};

class OAuthRequestFactory : public IOAuthRequestFactory, PlatformRequestFactory {
public:
    Edit PrepareDisableAuthenticationRequest(const OAuthProvider* provider) override {
        AssertParameterIsNotNull("Provider", provider != nullptr);
        return PrepareDeleteEntityRequest(
            UrlBuilder(SERVICE_PATH)
                .WithUrlParameters({Registry::ApplicationId(), provider->Value()})
                .BuildFullUrl());
    }
    RequestPtr<std::vector<AccountOAuth>>
    PrepareGetAuthenticationsRequest(const CriteriaPtr& criteria) override {
        AssertParameterIsNotNull("Criteria", criteria != nullptr);
        return PrepareGetMultipleEntitiesRequest(
            UrlBuilder(SERVICE_PATH).WithQueryString(*criteria).BuildFullUrl(), authFactory);
    }
    RequestPtr<AccountOAuth>
    PrepareEnableMobileAuthenticationRequest(const LoginDataPtr& loginData) override {
        AssertParameterIsNotNull("LoginData", loginData != nullptr);
        return PrepareCreateEntityRequest(
            UrlBuilder(SERVICE_PATH).WithUrlParameters({"mobile"}).BuildFullUrl(),
            loginData->ToDictionary(), authFactory);
    }

private:
    static constexpr const char* SERVICE_PATH = "accounts/oauth";
    std::shared_ptr<AccountOAuthFactory> authFactory = std::make_shared<AccountOAuthFactory>();
};

class ProfileRequestFactory : public IProfileRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Profile> PrepareCreateProfileRequest(const Profile& profile) override {
        Profile created = profile;
        created.ApplicationId = Registry::ApplicationId();
        return PrepareCreateEntityRequest(UrlBuilder("/profiles").BuildFullUrl(),
                                          created.ToDictionary(), profileFactory);
    }
    RequestPtr<Profile> PrepareGetProfileRequest(const std::string& id) override {
        AssertParameterIsNotNullOrEmpty("Id", id);
        return PrepareGetSingleEntityRequest(UrlBuilder("/profiles")
                                                 .WithUrlParameters({Registry::ApplicationId(), id})
                                                 .BuildFullUrl(),
                                             profileFactory);
    }
    RequestPtr<std::vector<Profile>>
    PrepareGetProfilesRequest(const std::string& accountId) override {
        AssertParameterIsNotNullOrEmpty("AccountId", accountId);
        const auto criteria = std::make_shared<ProfileCriteria>();
        criteria->SetFieldFilter(ProfileFields::AccountId, accountId);
        return PrepareGetProfilesRequest(criteria);
    }
    RequestPtr<std::vector<Profile>>
    PrepareGetProfilesRequest(const CriteriaPtr& criteria) override {
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/profiles")
                                                     .WithUrlParameters({Registry::ApplicationId()})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 profileFactory);
    }
    Edit PrepareUpdateProfileRequest(const std::string& id, const Profile& profile,
                                     const Texts& propertiesToRemove) override {
        AssertParameterIsNotNullOrEmpty("Id", id);
        if (profile.Properties)
            for (const std::string& name : propertiesToRemove)
                if (profile.Properties->Has(name))
                    throw InvalidSDKUsageException(
                        "Parameter combination does not make sense. You are trying to change value "
                        "of " +
                        name + " field and remove it at the same time");
        if (profile.TemplateLabel)
            throw ArgumentError(
                "Profile TemplateLabel can be only set when creating a new profile");
        Profile changed = profile;
        changed.Id = id;
        Value body = changed.ToDictionary();
        AddPropertiesToRemove(body, propertiesToRemove);
        return PrepareUpdateEntityRequest(UrlBuilder("/profiles").BuildFullUrl(), body);
    }

private:
    std::shared_ptr<ProfileFactory> profileFactory = std::make_shared<ProfileFactory>();
};

class RelationRequestFactory : public IRelationRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<Relation> PrepareCreateRelationRequest(const RelationCreation& relation) override {
        RelationCreation created = relation;
        created.ApplicationId = Registry::ApplicationId();
        return PrepareCreateEntityRequest(UrlBuilder("/relations").BuildFullUrl(),
                                          created.ToDictionary(), relationFactory);
    }
    RequestPtr<std::vector<Relation>>
    PrepareGetRelationRequest(const std::string& relationId) override {
        return PrepareGetRelationRequest(relationId, std::make_shared<Criteria>());
    }
    RequestPtr<std::vector<Relation>>
    PrepareGetRelationRequest(const std::string& relationId, const CriteriaPtr& criteria) override {
        Require(relationId, "Relation Id cannot be null or empty");
        if (!criteria)
            throw ArgumentError("Criteria cannot be null");
        return PrepareGetMultipleEntitiesRequest(UrlBuilder("/relations")
                                                     .WithUrlParameters({relationId})
                                                     .WithQueryString(*criteria)
                                                     .BuildFullUrl(),
                                                 relationFactory);
    }
    Edit PrepareDeleteRelationElementRequest(const std::string& relationId,
                                             const std::string& elementId) override {
        Require(elementId, "Element Id cannot be null or empty");
        return PrepareDeleteRelationElementRequest(relationId, RelationFields::ElementId,
                                                   elementId);
    }
    Edit PrepareUpdateRelationElementRequest(const std::string& relationId,
                                             const std::string& elementId,
                                             const RelationUpdate& relation,
                                             const Texts& propertiesToRemove) override {
        Require(elementId, "Element Id cannot be null or empty");
        return PrepareUpdateRelationElementRequest(relationId, RelationFields::ElementId, elementId,
                                                   relation, propertiesToRemove);
    }
    Edit PrepareDeleteRelationElementRequest(const std::string& relationId,
                                             const RelationField& fieldName,
                                             const std::string& fieldValue) override {
        Require(relationId, "Relation Id cannot be null or empty");
        return PrepareDeleteEntityRequest(
            UrlBuilder("/relations")
                .WithUrlParameters({relationId})
                .WithQueryStringParameter(fieldName.Value(), fieldValue)
                .BuildFullUrl());
    }
    // The relation is in the body, not in the path.
    Edit PrepareUpdateRelationElementRequest(const std::string& relationId,
                                             const RelationField& fieldName,
                                             const std::string& fieldValue,
                                             const RelationUpdate& relation,
                                             const Texts& propertiesToRemove) override {
        Require(relationId, "Relation Id cannot be null or empty");
        Value body = relation.ToDictionary();
        body.Set(RelationFields::RelationId.Value(), relationId);
        body.Set(fieldName.Value(), fieldValue);
        AddPropertiesToRemove(body, propertiesToRemove);
        return PrepareUpdateEntityRequest(
            UrlBuilder("/relations")
                .WithQueryStringParameter(fieldName.Value(), fieldValue)
                .BuildFullUrl(),
            body);
    }

private:
    static void Require(const std::string& text, const char* failure) {
        if (text.empty())
            throw ArgumentError(failure);
    }
    std::shared_ptr<RelationFactory> relationFactory = std::make_shared<RelationFactory>();
};

class UtilsRequestFactory : public IUtilsRequestFactory, PlatformRequestFactory {
public:
    RequestPtr<ServerVersion> PrepareGetVersionRequest() override {
        return PrepareGetSingleValueRequest<ServerVersion>(
            UrlBuilder("/version").BuildFullUrl(), [](const std::string& text) {
                return Fields::Read<ServerVersion>(
                    Registry::ProtocolSerializer().DeserializeSingle(text));
            });
    }
    RequestPtr<::Kwy::DateTime> PrepareGetServerTimeRequest() override {
        return PrepareGetSingleValueRequest<::Kwy::DateTime>(
            UrlBuilder("/utils/time").BuildFullUrl(), Utils::FromISODateTimeFormat);
    }
};

} // namespace

void AccountRequests::Create() {
    Registry::AccountRequestFactory.Set(std::make_shared<AccountRequestFactory>());
    Registry::ProfileRequestFactory.Set(std::make_shared<ProfileRequestFactory>());
    Registry::SessionRequestFactory.Set(std::make_shared<SessionRequestFactory>());
    Registry::UtilsRequestFactory.Set(std::make_shared<UtilsRequestFactory>());
    Registry::OAuthRequestFactory.Set(std::make_shared<OAuthRequestFactory>());
    Registry::RelationRequestFactory.Set(std::make_shared<RelationRequestFactory>());
}

} // namespace Larkvane::Orbitune::Services

#include "clans/OrbituneCoroutineHandler.h"

#include "backend/client/Criteria.h"
#include "backend/client/Logging.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Boards.h"
#include "backend/model/Errors.h"
#include "backend/model/Resources.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Ids.h"
#include "base/Random.h"
#include "base/RandomStrings.h"
#include "base/Texts.h"
#include "clans/ClanSystem.h"
#include "online/OrbituneManager.h"

#include <algorithm>

namespace Kwy {

using namespace Larkvane::Orbitune;
using namespace Larkvane::Orbitune::Services;
using namespace ClanConstants;
using Entities::Clan;
using Entities::ClanMember;
using Entities::Profile;

namespace {

constexpr const char* LOG_CHANNEL = "kwy2017_orbitune";
constexpr std::size_t SHORTEST_TAG = 12; // letters

// The answer is none if the request failed, or could not be made at all.
template <typename T, typename Prepare>
TaskOf<std::optional<T>> Ask(Prepare prepare, std::string* reason = nullptr) {
    RequestPtr<T> request;
    try {
        request = prepare();
    } catch (const Error& refused) {
        if (reason)
            *reason = refused.Message();
        co_return std::nullopt;
    }
    co_await request->Send();
    if (request->IsSuccessful())
        co_return request->Result();
    const ErrorPtr error = request->Error();
    Registry::Log().Log(LOG_CHANNEL, LogSeverity::Warning, error->Message());
    if (reason)
        *reason = error->Message();
    // The session has ended, and HandleErrors() leads to a new login.
    if (IsA<IllegalAccessException>(error))
        OrbituneManager::Instance().HandleErrors(error, {});
    co_return std::nullopt;
}

template <typename Prepare>
Task Change(Prepare prepare, Callback<void(bool)> callback) {
    const std::optional<bool> done = co_await Ask<bool>(std::move(prepare));
    callback(done.value_or(false));
}

ClanInfo Read(const Clan& clan) {
    const Value properties = clan.Properties.value_or(Value());
    return {{clan.Name.value_or(""), properties[LOGO_ID_KEY].IntOr(0),
             FirstCharacters(clan.Description.value_or(""), LONGEST_DESCRIPTION),
             properties[CLAN_REQUIRED_TROPHIES_KEY].IntOr(0), properties[LOCATION_ID].TextOr("")},
            clan.Id.value_or(""),
            std::nullopt};
}

TaskOf<std::optional<ClanInfo>> FindClan(std::string id) {
    const auto clans = co_await Ask<std::vector<Clan>>([&id] {
        const auto criteria = std::make_shared<Criteria>();
        criteria->SetFieldFilter(Entities::ClanFields::Id, id);
        criteria->Limit = 1;
        return Registry::ClanRequestFactory().PrepareGetClansRequest(criteria);
    });
    if (!clans || clans->empty())
        co_return std::nullopt;
    co_return Read(clans->front());
}

struct Members {
    ClanMembers members;
    MemberProfiles profiles;
    bool isWhole = false;
};

void Add(Members& to, const Profile& profile, int fans, const std::string& clanId,
         const std::vector<ClanMember>& roles) {
    const auto* role = FindBy(roles, &ClanMember::ProfileId, profile.Id);
    const bool isOwner = role && role->Role == &Entities::ClanRoles::Owner;
    const std::string id = profile.Id.value_or("");
    to.members.push_back(
        {id, profile.Name.value_or(""), int(to.members.size()), fans, clanId, isOwner});
    to.profiles.push_back(profile);
    if (!to.profiles.back().Properties)
        to.profiles.back().Properties = Value::Object();
    if (id == *ClanSystem::myID)
        *ClanSystem::clanOwner = isOwner;
}

// Members with fans come first, in the order of the clan's ranking. New ones may have none.
TaskOf<Members> GatherMembers(std::string clanId, OrbituneCoroutineHandler::Names fields) {
    Members found;
    fields.insert(fields.end(), {"name", "id"});
    const auto scores = co_await Ask<std::vector<Entities::Score>>([&] {
        ScoreFilteringParameters parameters;
        parameters.LeaderboardId = clanId;
        parameters.Limit = MAX_MEMBER_COUNT;
        parameters.Offset = 0;
        parameters.WithProfileData = fields;
        return Registry::ScoreRequestFactory().PrepareGetScoresRequest(parameters);
    });
    const auto roles = co_await Ask<std::vector<ClanMember>>(
        [&] { return Registry::ClanRequestFactory().PrepareGetClanMembersRequest(clanId); });
    if (!scores || !roles)
        co_return found;
    for (const Entities::Score& score : *scores)
        if (score.Profile)
            Add(found, *score.Profile, score.Value.value_or(0), clanId, *roles);
    QueryValue::List others;
    for (const ClanMember& member : *roles)
        if (std::ranges::none_of(
                found.profiles, [&](const Profile& known) { return known.Id == member.ProfileId; }))
            others.push_back(member.ProfileId.value_or(""));
    if (!others.empty()) {
        const auto profiles = co_await Ask<std::vector<Profile>>([&] {
            const auto criteria = std::make_shared<ProfileCriteria>();
            criteria->SetFieldFilter(Entities::ProfileFields::Id, others);
            criteria->Limit = MAX_MEMBER_COUNT;
            return Registry::ProfileRequestFactory().PrepareGetProfilesRequest(criteria);
        });
        if (!profiles)
            co_return found;
        for (const Profile& profile : *profiles)
            Add(found, profile, 0, clanId, *roles);
    }
    found.isWhole = true;
    co_return found;
}

} // namespace

// --- Reading

Task OrbituneCoroutineHandler::GetClanInfo(
    std::string clanId, Names fields, Callback<void(ClanInfoPtr, MemberProfiles, bool)> callback) {
    std::optional<ClanInfo> clan = co_await FindClan(clanId);
    Members found;
    if (clan)
        found = co_await GatherMembers(clanId, std::move(fields));
    if (!found.isWhole) {
        callback(nullptr, {}, false);
        co_return;
    }
    clan->Members = std::move(found.members);
    callback(std::make_shared<ClanInfo>(std::move(*clan)), std::move(found.profiles), true);
}

Task OrbituneCoroutineHandler::GetClanMembers(
    std::string clanId, Names fields, Callback<void(ClanMembers, MemberProfiles, bool)> callback) {
    Members found = co_await GatherMembers(clanId, std::move(fields));
    callback(std::move(found.members), std::move(found.profiles), found.isWhole);
}

Task OrbituneCoroutineHandler::GetPlayerClanID(std::string profileId,
                                               Callback<void(std::string, bool)> callback) {
    const auto clans = co_await Ask<std::vector<Clan>>(
        [&] { return Registry::ClanRequestFactory().PrepareGetProfileClansRequest(profileId); });
    callback(clans && !clans->empty() ? clans->front().Id.value_or("") : "", clans.has_value());
}

Task OrbituneCoroutineHandler::GetSomeClansFromOrbitune(
    std::shared_ptr<Criteria> criteria, Callback<void(std::vector<Clan>, bool)> callback) {
    const auto clans = co_await Ask<std::vector<Clan>>(
        [&] { return Registry::ClanRequestFactory().PrepareGetClansRequest(criteria); });
    callback(clans.value_or(std::vector<Clan>()), clans.has_value());
}

Task OrbituneCoroutineHandler::GetSomeClansScoresFromOrbitune(
    int first, Callback<void(std::vector<Entities::ClanScore>, bool)> callback) {
    const auto scores = co_await Ask<std::vector<Entities::ClanScore>>([&] {
        return Registry::ClanLeaderboardRequestFactory().PrepareGetClanScoresRequest(
            CLAN_LIST_COUNT_PER_SERVICE_REQUEST, std::uint32_t(std::max(0, first)),
            Texts{"name", LOGO_ID_KEY});
    });
    callback(scores.value_or(std::vector<Entities::ClanScore>()), scores.has_value());
}

Task OrbituneCoroutineHandler::GetImageResourcesFromOrbitune(
    Callback<void(std::vector<OrbituneImageResource>, bool)> callback) {
    const auto files = co_await Ask<std::vector<Entities::FileHandler>>([] {
        const auto criteria = std::make_shared<ResourceCriteria>();
        criteria->SetFieldFilter(ResourceFields::Mimetype, "image/png");
        criteria->SetFieldSearch(ResourceFields::Label, CLANS_SQUARE_ATLAS_NAMING_CONVENTION);
        return Registry::FileResourceRequestFactory().PrepareGetResourcesRequest(criteria);
    });
    std::vector<OrbituneImageResource> images;
    bool isWhole = files.has_value();
    for (const Entities::FileHandler& file : files.value_or(std::vector<Entities::FileHandler>())) {
        std::optional<std::string> bytes = co_await Ask<std::string>([&file] {
            return Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(
                WebAddress::Parse(Registry::PlatformURL()).Resolve(file.Path.value_or("")).Text());
        });
        isWhole = bytes.has_value();
        if (!isWhole)
            break;
        images.push_back(
            {file.Label.value_or(""), file.Properties.value_or(Value()), std::move(*bytes)});
    }
    callback(std::move(images), isWhole);
}

// --- Membership

Task OrbituneCoroutineHandler::CreateClan(std::string profileId, ClanBasicInfo clan,
                                          Callback<void(std::string, std::string)> callback) {
    std::string reason;
    const std::optional<Clan> made = co_await Ask<Clan>(
        [&] {
            // Each founding has a new tag, so that a repeated request differs from a second clan
            // with the same name.
            Random random;
            ClanCreation creation(profileId, clan.ClanName,
                                  RandomStrings::RandomText(random, SHORTEST_TAG, false),
                                  clan.Description, true);
            creation.Properties =
                Value::Object({{LOGO_ID_KEY, clan.LogoID},
                               {LOCATION_ID, clan.LocationID},
                               {CLAN_REQUIRED_TROPHIES_KEY, clan.RequiredTrophies}});
            return Registry::ClanRequestFactory().PrepareCreateClanRequest(creation);
        },
        &reason);
    callback(made ? made->Id.value_or("") : "", reason);
}

Task OrbituneCoroutineHandler::SetPlayerClanID(std::string profileId, std::string clanId,
                                               Done callback) {
    return Change(
        [=] { return Registry::ClanRequestFactory().PrepareJoinClanRequest(clanId, profileId); },
        std::move(callback));
}

Task OrbituneCoroutineHandler::PlayerLeavesClan(std::string profileId, std::string clanId,
                                                Done callback) {
    return Change(
        [=] { return Registry::ClanRequestFactory().PrepareLeaveClanRequest(clanId, profileId); },
        std::move(callback));
}

Task OrbituneCoroutineHandler::KickClanMember(std::string clanId, std::string profileId,
                                              Done callback) {
    return Change(
        [=] {
            return Registry::ClanRequestFactory().PrepareRemoveClanMemberRequest(clanId, profileId);
        },
        std::move(callback));
}

Task OrbituneCoroutineHandler::ChangeClanOwnership(std::string clanId, std::string ownerId,
                                                   std::string newOwnerId, Done callback) {
    return Change(
        [=] {
            return Registry::ClanRequestFactory().PrepareChangeOwnerRequest(clanId, ownerId,
                                                                            newOwnerId);
        },
        std::move(callback));
}

// --- The player's own data

Task OrbituneCoroutineHandler::GetPlayerTrophyCount(std::string profileId,
                                                    Callback<void(int, bool)> callback) {
    std::optional<Profile> profile = co_await Ask<Profile>(
        [&] { return Registry::ProfileRequestFactory().PrepareGetProfileRequest(profileId); });
    if (!profile) {
        callback(-1, false);
        co_return;
    }
    if (profile->Properties && profile->Properties->Has(TROPHY_COUNT_KEY)) {
        callback((*profile->Properties)[TROPHY_COUNT_KEY].IntOr(0), true);
        co_return;
    }
    const std::optional<bool> saved = co_await Ask<bool>([&] {
        profile->Properties = Value::Object({{TROPHY_COUNT_KEY, 0}});
        return Registry::ProfileRequestFactory().PrepareUpdateProfileRequest(profileId, *profile);
    });
    const bool isSaved = saved.value_or(false);
    callback(isSaved ? 0 : -1, isSaved);
}

Task OrbituneCoroutineHandler::GetPlayerCurrency(std::string profileId,
                                                 Callback<void(int, bool)> callback) {
    const auto inventory = co_await Ask<Entities::Inventory>(
        [&] { return Registry::InventoryRequestFactory().PrepareGetInventoryRequest(profileId); });
    callback(!inventory         ? -1
             : inventory->Items ? int(inventory->Items->ValueOr(CLAN_COST_CURRENCY_KEY, 0))
                                : 0,
             inventory.has_value());
}

Task OrbituneCoroutineHandler::GetPlayerProfile(Callback<void(std::string, bool)> callback) {
    const auto profiles = co_await Ask<std::vector<Profile>>([] {
        const auto session = Registry::SessionProvider().Session();
        return Registry::ProfileRequestFactory().PrepareGetProfilesRequest(
            session ? session->AccountId.value_or("") : "");
    });
    const bool isThere = profiles && !profiles->empty();
    callback(isThere ? profiles->front().Id.value_or("") : "", isThere);
}

// The order keeps its id until it has an answer, so a repeated one is paid once.
Task OrbituneCoroutineHandler::RemovePlayerClanCostCurrency(std::string profileId, int,
                                                            Done callback) {
    if (idempotencyUniqueID.empty())
        idempotencyUniqueID = NewId();
    const auto left = co_await Ask<Entities::Inventory>([&] {
        ModificationOrder order;
        order.ProfileId = profileId;
        order.IdempotencyId = idempotencyUniqueID;
        order.ToRemove =
            Entities::ItemsCollection{{CLAN_COST_CURRENCY_KEY, std::uint32_t(CLAN_CREATION_PRICE)}};
        return Registry::InventoryRequestFactory().PrepareModifyInventoryRequest(order);
    });
    if (left)
        idempotencyUniqueID.clear();
    callback(left.has_value());
}

// --- Chat

Task OrbituneCoroutineHandler::GetClanChatHistory(
    std::string clanId, int first, Callback<void(std::vector<Entities::Message>, bool)> callback) {
    const auto messages = co_await Ask<std::vector<Entities::Message>>([&] {
        const auto criteria = std::make_shared<Criteria>();
        criteria->SetFieldFilter(Entities::MessageFields::Destination, clanId);
        criteria->OrderBy =
            Larkvane::Orbitune::OrderBy(Entities::MessageFields::Created, SortOrders::Descending);
        criteria->Limit = CLAN_MESSAGE_COUNT_PER_SERVICE_REQUEST;
        criteria->Offset = std::uint32_t(std::max(0, first));
        return Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(criteria);
    });
    callback(messages.value_or(std::vector<Entities::Message>()), messages.has_value());
}

Task OrbituneCoroutineHandler::SetClanMessage(std::string clanId, std::string senderId,
                                              std::string senderName, std::string text,
                                              bool forIAPMade, Done callback) {
    const auto sent = co_await Ask<Entities::Message>([&] {
        MessageCreation message;
        message.SenderProfileId = senderId;
        message.Destination = clanId;
        message.Body = text;
        message.Properties = Value::Object({{CHAT_MESSAGE_NAME, senderName}});
        if (forIAPMade)
            message.Properties->Set(CLAN_MESSAGE_IAP_PURCHASE_PROPERTY, "1");
        return Registry::MessageRequestFactory().PrepareSendMessageRequest(message);
    });
    callback(sent.has_value());
}

Task OrbituneCoroutineHandler::SubmitClanScore(std::string clanId, std::string profileId,
                                               int fans) {
    co_await Ask<Entities::Score>([&] {
        return Registry::ScoreRequestFactory().PrepareSubmitScoreRequest(clanId, profileId, fans);
    });
}

} // namespace Kwy

#include "clans/ClanServices.h"

#include "backend/client/Criteria.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "clans/ClanMembership.h"
#include "clans/ClanSystem.h"
#include "clans/market/MarketCollection.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/OtherThreads.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "online/PlayerSide.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "ui/GenericPopups.h"

#include <algorithm>
#include <cmath>
#include <utility>

// The clans' services, as the backend provides them.
namespace Kwy {

using namespace ClanConstants;
using Larkvane::Orbitune::Criteria;
namespace PropertyCastTypes = Larkvane::Orbitune::PropertyCastTypes;

namespace {

OrbituneCoroutineHandler& Backend() {
    return OrbituneCoroutineHandler::Instance();
}

void Run(Task task) {
    App::Current().Runner().Start(std::move(task));
}

class ClanInfoGetterOrbitune : public IClanInfoGetter, public Tracked {
public:
    void GetClanInfo(const std::string& clanId, Callback<void(ClanInfoPtr)> received) override {
        Run(Backend().GetClanInfo(
            clanId, {}, Bind([received](ClanInfoPtr clan, MemberProfiles, bool) {
                if (!clan)
                    ShowClanMessage("ID_CLANS_ERROR_SERVER_GETTING_CLAN_INFO");
                received(std::move(clan));
            })));
    }
};

class ClanPlayerInfoOrbitune : public ICurrentPlayerInfoGetterAndSetter, public Tracked {
public:
    int GetCurrentPlayerTrophyCount() const override {
        return std::max(Globals::MIN_FANS, PlayerProfile::Instance().GetLeagueScore());
    }
    int GetCurrentPlayerCurrency() const override {
        return PlayerInventory::Instance().SoftCurrencyAmount();
    }

    void SetCurrentPlayerClanID(const std::string& clanId, Callback<void(bool)> done) override {
        PlayerProfile& profile = PlayerProfile::Instance();
        const Callback<> refused = Bind([done] {
            ShowClanMessage("ID_CLANS_ERROR_SERVER_SETTING_PLAYER_CLAN");
            done(false);
        });
        const Callback<> join = Bind([this, clanId, done, refused] {
            Run(Backend().SetPlayerClanID(PlayerSide::ProfileId(), clanId,
                                          Bind([clanId, done, refused](bool success) {
                                              if (!success)
                                                  return refused();
                                              ClanMembership::Joined(clanId, false);
                                              done(true);
                                          })));
        });
        if (profile.GetLeagueScore() >= Globals::MIN_FANS)
            return join();
        // A player who has no fans yet counts as having those of a beginner. The backend compares
        // his fans with what the clan asks for, so it must know them first.
        profile.SetLeagueScore(Globals::MIN_FANS, false);
        profile.UpdateProfile(PlayerProfile::Push::NOW, join,
                              Bind([refused](const ErrorPtr&) { refused(); }));
    }

    void CurrentPlayerLeavesClan(Callback<void(bool)> done) override {
        Run(Leave(*ClanSystem::myClansID, Bind([done](bool success) {
            if (!success)
                ShowClanMessage("ID_CLANS_ERROR_SERVER_LEAVING_CLAN");
            done(success);
        })));
    }

    void KickPlayer(const std::string& memberId, Callback<void(bool)> done) override {
        Phone::Current().analytics->Design("Club:KickedSomeone");
        Run(Backend().KickClanMember(*ClanSystem::myClansID, memberId, Bind([done](bool success) {
            if (!success)
                ShowClanMessage("ID_CLAN_REMOVE_FAILED");
            done(success);
        })));
    }

private:
    // If the player is the owner, another member takes over the clan. The list may still have
    // members who have left, so this tries one after the other.
    Task Leave(std::string clanId, Callback<void(bool)> done) {
        const std::string me = PlayerSide::ProfileId();
        ClanMembers members;
        MemberProfiles profiles;
        bool isDone = false;
        const auto answer = Bind([&isDone](bool success) { isDone = success; });
        co_await Backend().GetClanMembers(
            clanId, DonationProperties(),
            Bind([&](ClanMembers found, MemberProfiles theirs, bool success) {
                members = std::move(found);
                profiles = std::move(theirs);
                isDone = success;
            }));
        const bool isOwner = std::ranges::any_of(
            members, [&](const auto& member) { return member.MemberID == me && member.IsOwner; });
        if (isDone && isOwner && members.size() > 1) {
            isDone = false;
            for (const ClanMemberInfo& member : members)
                if (!isDone && member.MemberID != me)
                    co_await Backend().ChangeClanOwnership(clanId, me, member.MemberID, answer);
        }
        if (isDone) {
            isDone = false;
            co_await Backend().PlayerLeavesClan(me, clanId, answer);
        }
        if (isDone) {
            CollectAtLeaving(profiles);
            ClanMembership::Left();
        }
        done(isDone);
    }
};

class ClanListFromOrbitune : public IClanListService, public Tracked {
public:
    // The backend can only search for one value of a property, so there is a request for each
    // country.
    void GetData(const ClanBriefFilter& filter,
                 Callback<void(std::optional<std::vector<ClanBriefData>>)> received) override {
        Run(Find(filter, std::move(received)));
    }

private:
    static std::shared_ptr<Criteria> MakeCriteria(const ClanBriefFilter& filters,
                                                  const std::string& location) {
        const auto criteria = std::make_shared<Criteria>();
        criteria->Limit = CLAN_LIST_COUNT_PER_SERVICE_REQUEST;
        if (!location.empty())
            criteria->SetPropertyFilter(LOCATION_ID, location);
        int least = 0, most = CLAN_REQUIRED_TROPHIES_MAX; // fans that a clan requires
        for (const ClanFilter& filter : filters)
            switch (filter.parameter) {
            case FilterParameter::Location:
                break;
            case FilterParameter::Name:
                criteria->SetFieldSearch(Entities::ClanFields::Name, filter.value);
                break;
            case FilterParameter::MemberCount:
                criteria->SetFieldFilterBetween(Entities::ClanFields::MembersCount, filter.value,
                                                filter.auxiliarValue);
                break;
            case FilterParameter::TrophyCount:
                (filter.comparer == FilterComparer::LessOrEqualThan ? most : least) =
                    ParseInt(filter.value);
                break;
            }
        if (least > 0 || most < CLAN_REQUIRED_TROPHIES_MAX)
            criteria->SetPropertyFilterBetween(CLAN_REQUIRED_TROPHIES_KEY, least, most,
                                               &PropertyCastTypes::Integer);
        return criteria;
    }

    Task Find(ClanBriefFilter filters,
              Callback<void(std::optional<std::vector<ClanBriefData>>)> received) {
        std::vector<std::string> locations;
        for (const ClanFilter& filter : filters)
            if (filter.parameter == FilterParameter::Location)
                locations.push_back(filter.value);
        if (locations.empty())
            locations.emplace_back();
        std::vector<ClanBriefData> rows;
        for (const std::string& location : locations) {
            bool isDone = false;
            co_await Backend().GetSomeClansFromOrbitune(
                MakeCriteria(filters, location),
                Bind([&](std::vector<Entities::Clan> clans, bool success) {
                    isDone = success;
                    for (const Entities::Clan& clan : clans)
                        rows.push_back(Read(clan));
                }));
            if (!isDone) {
                received(std::nullopt);
                co_return;
            }
        }
        received(std::move(rows));
    }

    static ClanBriefData Read(const Entities::Clan& clan) {
        const Value properties = clan.Properties.value_or(Value());
        return {clan.Id.value_or(""),
                properties[LOGO_ID_KEY].IntOr(0),
                clan.Name.value_or(""),
                FirstCharacters(clan.Description.value_or(""), LONGEST_DESCRIPTION),
                int(clan.MembersCount),
                properties[CLAN_REQUIRED_TROPHIES_KEY].IntOr(0)};
    }
};

class ClanCreationOrbitune : public IClanCreateService, public Tracked {
public:
    void TryToCreateAClan(const ClanBasicInfo& clan, Callback<void(std::string)> done) override {
        Run(Backend().CreateClan(
            PlayerSide::ProfileId(), clan, Bind([done](std::string clanId, std::string error) {
                if (clanId.empty())
                    ShowClanMessage(error == "name Clan with provided name already exists"
                                        ? "ID_CLANS_CREATION_FAIL_CLAN_ALREADY_EXISTS"
                                        : "ID_CLANS_ERROR_SERVER_CREATING_CLAN");
                done(clanId);
            })));
    }
};

// One picture holds all badges in a square. They are counted from the lower left.
class ClanLogosFromOrbitune : public IClanLogoGetter, public Tracked {
public:
    void LoadLogos(Callback<void(bool)> done) override {
        if (!logos.empty()) {
            done(true);
            return;
        }
        waiting.push_back(std::move(done));
        if (waiting.size() > 1)
            return;
        Run(Load());
    }
    int GetLogoCount() const override { return int(logos.size()); }
    PicturePtr GetLogo(int number) const override {
        return number >= 0 && number < int(logos.size()) ? logos[std::size_t(number)] : nullptr;
    }

private:
    // Unpacking the picture takes longer than a frame, so another thread does it.
    Task Load() {
        std::vector<OrbituneImageResource> images;
        co_await Backend().GetImageResourcesFromOrbitune(
            Bind([&images](std::vector<OrbituneImageResource> found, bool) {
                images = std::move(found);
            }));
        for (const OrbituneImageResource& image : images) {
            const PicturePtr atlas = co_await OnAnotherThread(
                InSpareTime([bytes = image.Content] { return Picture::Decode(bytes); }));
            if (atlas)
                Cut(atlas, image);
        }
        for (const auto& done : std::exchange(waiting, {}))
            done.CallGuarded(!logos.empty());
    }

    void Cut(const PicturePtr& atlas, const OrbituneImageResource& image) {
        const int columns = std::max(1, image.Properties[ATLAS_DIMENSION_KEY].IntOr(1));
        const int count = std::max(1, image.Properties[ATLAS_ELEMENTS_KEY].IntOr(1));
        const float side = std::floor(atlas->Size().x / float(columns));
        logos.clear();
        for (int i = 0; i < count; ++i)
            logos.push_back(Picture::Cut(
                atlas, {side * float(i % columns), side * float(i / columns), side, side}));
    }

    std::vector<PicturePtr> logos;
    std::vector<Callback<void(bool)>> waiting;
};

class ClanChatOrbituneAndPhoton : public IClanChatService, public Tracked {
public:
    void SetNewMessage(const std::string& text, Callback<void(bool)> done,
                       bool forIAPMade) override {
        const auto answered = Bind([done](bool success) {
            if (!success)
                ShowClanMessage("ID_CLANS_ERROR_SERVER_SETTING_CHAT_MESSAGE");
            done(success);
        });
        Run(Backend().SetClanMessage(*ClanSystem::myClansID, PlayerSide::ProfileId(),
                                     PlayerProfile::Instance().UniqueTeamName(), text, forIAPMade,
                                     answered));
    }

    void GetData(bool useCache, Callback<void(std::optional<Messages>)> received) override {
        const double age = (ServerTime::Now() - readAt).TotalMinutes();
        if (useCache && !cached.empty() && age < MINUTES_KEPT) {
            received(cached);
            return;
        }
        const std::string clanId = *ClanSystem::myClansID;
        Run(Backend().GetClanChatHistory(
            clanId, 0,
            Bind([this, clanId, received](std::vector<Entities::Message> messages, bool success) {
                if (clanId != *ClanSystem::myClansID)
                    return; // the player has left the clan meanwhile
                if (!success) {
                    received(std::nullopt);
                    return;
                }
                readAt = ServerTime::Now();
                cached.clear();
                std::transform(messages.rbegin(), messages.rend(), std::back_inserter(cached),
                               Read);
                received(cached);
            })));
    }
    void Reset() override { cached.clear(); }

private:
    // A member may have sent more text than the input field allows, and its layout would take too
    // long.
    static constexpr int LONGEST_LINE = 2 * CHAT_MAX_MESSAGE_LENGTH; // purchases need more

    static ClanChatMessageData Read(const Entities::Message& message) {
        const Value properties = message.Properties.value_or(Value());
        const std::string sender = message.Sender.value_or("");
        return {sender,
                FirstCharacters(properties[CHAT_MESSAGE_NAME].TextOr(""), LONGEST_LINE),
                FirstCharacters(message.Body.value_or(""), LONGEST_LINE),
                message.Created.value_or(DateTime()),
                sender == PlayerSide::ProfileId(),
                properties.Has(CLAN_MESSAGE_IAP_PURCHASE_PROPERTY)};
    }

    static constexpr double MINUTES_KEPT = 1; // then the messages are read again
    Messages cached;
    DateTime readAt;
};

class ClanVsClanLeaderboardFromOrbitune : public IClanVsClanLeaderboardService, public Tracked {
public:
    void GetElementCount(Callback<void(int)> received) override { received(0); }
    void GetSomeElements(int count, int first,
                         Larkvane::UI::OnReceivedListCallback received) override {
        if (first < 0) {
            received(std::vector<Larkvane::UI::ListElement>());
            return;
        }
        Run(Backend().GetSomeClansScoresFromOrbitune(
            first,
            Bind([count, first, received](std::vector<Entities::ClanScore> scores, bool success) {
                if (!success) {
                    received(std::nullopt);
                    return;
                }
                std::vector<Larkvane::UI::ListElement> rows;
                for (const Entities::ClanScore& score : scores) {
                    const auto row = std::make_shared<ClanScoreListElementData>();
                    row->Number = first + int(rows.size());
                    row->TrophyCount = score.Value.value_or(0);
                    row->ClanID = score.ClanId.value_or("");
                    if (score.Clan) {
                        row->ClanName = score.Clan->Name.value_or("");
                        row->LogoID =
                            score.Clan->Properties.value_or(Value())[LOGO_ID_KEY].IntOr(0);
                    }
                    if (int(rows.size()) < count)
                        rows.push_back(row);
                }
                received(std::move(rows));
            })));
    }
    void GetSomeElements(int count, int offset, int first,
                         Larkvane::UI::OnReceivedListCallback received) override {
        GetSomeElements(count, first + offset, std::move(received));
    }
};

ClanContext FromOrbitune() {
    return {std::make_shared<ClanInfoGetterOrbitune>(),
            std::make_shared<ClanPlayerInfoOrbitune>(),
            std::make_shared<ClanListFromOrbitune>(),
            std::make_shared<ClanCreationOrbitune>(),
            std::make_shared<ClanLogosFromOrbitune>(),
            std::make_shared<ClanChatOrbituneAndPhoton>(),
            std::make_shared<ClanVsClanLeaderboardFromOrbitune>()};
}

} // namespace

ClanContext& ClanContext::Current() {
    static const PerRun<ClanContext> context;
    if (!context->ClanInfoGetter)
        *context = FromOrbitune();
    return *context;
}

void ShowClanMessage(const char* localizationId) {
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (const auto popup = menu ? menu->DisappearingMessageModal() : nullptr)
        popup->Setup(Localized(localizationId));
}

} // namespace Kwy

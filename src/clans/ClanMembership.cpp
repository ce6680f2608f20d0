#include "clans/ClanMembership.h"

#include "base/Numbers.h"
#include "career/CareerStateData.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/ClubPurchases.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/market/MarketCollection.h"
#include "data/DynamicData.h"
#include "data/GameDataManager.h"
#include "data/LocalizationManager.h"
#include "engine/App.h"
#include "engine/Phone.h"
#include "menu/KWYScreenManager.h"
#include "menu/TellInTurn.h"
#include "online/FacebookManager.h"
#include "online/PlayerSide.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"
#include "runtime/ServiceLocator.h"
#include "ui/GenericPopups.h"

#include <fmt/format.h>

#include <cmath>

namespace Kwy::ClanMembership {

namespace {

using Received = Callback<void(const Clan&, bool)>;

struct State {
    Clan seen;
    std::vector<Received> waiting;
    bool isAsking = false;
    bool hearsOfFans = false;
    int changes = 0; // counts changes of clan: answers to earlier requests are ignored
};
const PerRun<State> state;

const OrbituneCoroutineHandler::Names SHARED = {"LeagueLevel",
                                                "LeagueInternalName",
                                                "ClanData",
                                                "ClanEventData",
                                                "Nationality",
                                                "FacebookId",
                                                "UniqueTeamName",
                                                Globals::CLANS_MARKET_BIKE_PART_REQUEST,
                                                Globals::CLANS_MARKET_BIKE_PART_DONATION_OLD,
                                                Globals::CLANS_MARKET_BIKE_PART_DONATION1,
                                                Globals::CLANS_MARKET_BIKE_PART_DONATION2,
                                                Globals::CLANS_MARKET_BIKE_PART_DONATION3,
                                                Globals::CLANS_MARKET_BIKE_PART_DONATION4,
                                                Globals::CLANS_MARKET_BIKE_PART_DONATION5};

void ReadRecords(Entities::Profile& member) {
    for (const std::string& name : SHARED)
        if (const Value record = (*member.Properties)[name];
            record.IsText() && record.Text().starts_with('{'))
            try {
                member.Properties->Set(name, ParseJson(record.Text()));
            } catch (const FormatError&) {
                // It stays a text, which counts as no record.
            }
}

// The records of twenty members are 400 KB of text, and reading them at once would hold up a frame.
// On a phone with one core another thread would do so, too.
Task ReadRecords(MemberProfiles& members) {
    constexpr std::size_t MEMBERS_A_FRAME = 3;
    for (std::size_t i = 0; i < members.size(); ++i) {
        if (i % MEMBERS_A_FRAME == 0)
            co_await NextFrame();
        ReadRecords(members[i]);
    }
}

// The first member who looks begins a new goal or event. One that others know already may have
// points. A new goal begins even if the pack of the last one is unclaimed. Otherwise fans that he
// wins meanwhile would not count.
void PutTogether(const MemberProfiles& members) {
    ClanGoalHistory::LoadWith(members);
    ClanGoalHistory& goals = ClanGoalHistory::Current();
    if (!goals.RunningGoal()) {
        goals.GetCurrentClanGoal(members);
        goals.AddUp(members);
    }
    ClanEventHistoryData::LoadWith(members);
    ClanEventHistoryData& events = ClanEventHistoryData::Current();
    if (!events.GetClanEventWhereThereIsSomethingToClaim() && !events.RunningEvent()) {
        events.GetCurrentClanEvent(true);
        events.AddUp(members);
    }
}

void TellThatHeWasRemoved(std::uint32_t coinsBack) {
    PlayerProfile::Instance().SetStepDone("ClubKicked");
    std::string text = Localized("ID_CLAN_REMOVED");
    if (coinsBack > 0)
        text += "\n" + Localized("ID_CLAN_COINS_BACK", {GroupedText(coinsBack)});
    const auto tell = [text] {
        if (const auto popup = KWYScreenManager::Instance()->InfoModal())
            popup->Setup(Localized("ID_CLAN_REMOVED_TITLE"), text, Localized("ID_OK"), {});
    };
    const Ref<KWYScreenManager> menu = KWYScreenManager::Instance();
    if (menu && menu->IsCurrent(KWYScreenManager::ClanScreen)) // there he must be told at once
        tell();
    else
        TellInTurn(tell, KWYScreenManager::Turn::LOST_CLAN);
}

constexpr double LONGEST_WAIT_FOR_TIME = 5; // seconds

Task Ask() {
    const double latest = App::Current().RealTime() + LONGEST_WAIT_FOR_TIME;
    co_await Until([=] { return ServerTime::IsUpdated() || App::Current().RealTime() > latest; });
    OrbituneCoroutineHandler& backend = OrbituneCoroutineHandler::Instance();
    const PlayerProfile& profile = PlayerProfile::Instance();
    bool isAnswered = false;
    int changes = -1;
    while (changes != state->changes) {
        changes = state->changes;
        const std::string me = PlayerSide::ProfileId();
        *ClanSystem::myID = me;
        std::string clanId;
        Clan found;
        found.asked = ServerTime::IsUpdated() ? ServerTime::Now() : DateTime();
        co_await backend.GetPlayerClanID(me, backend.Bind([&](std::string id, bool success) {
            clanId = std::move(id);
            isAnswered = success;
        }));
        if (!clanId.empty())
            co_await backend.GetClanInfo(
                clanId, SHARED,
                backend.Bind([&](ClanInfoPtr clan, MemberProfiles members, bool success) {
                    found.info = std::move(clan);
                    found.members = std::move(members);
                    isAnswered = success;
                }));
        co_await ReadRecords(found.members);
        if (!isAnswered || changes != state->changes || me != PlayerSide::ProfileId())
            continue;
        if (clanId.empty() && profile.IsPlayerInClan()) {
            // He must get the parts that others have given him until now, even if he has not seen
            // them. If they can't be read, the game treats him as a member until the next look.
            MemberProfiles givers = state->seen.members;
            if (const std::string from = ClanOfOpenRequest(); !from.empty())
                co_await backend.GetClanMembers(
                    from, DonationProperties(),
                    backend.Bind([&](ClanMembers, MemberProfiles members, bool success) {
                        givers = std::move(members);
                        isAnswered = success;
                    }));
            if (!isAnswered || changes != state->changes || !profile.IsPlayerInClan())
                continue;
            const std::uint32_t coins = CollectAtLeaving(givers);
            Left();
            if (ClanSystem::CurrentView() == ClanView::Chat)
                ClanSystem::LoadView(ClanView::List);
            TellThatHeWasRemoved(coins);
            changes = state->changes;
        } else if (!clanId.empty()) {
            // The game may have died after the backend's answer and before his own record was
            // saved.
            if (!profile.IsPlayerInClan()) {
                const bool isOwner = *ClanSystem::clanOwner;
                Joined(clanId, isOwner);
                changes = state->changes;
            }
            *ClanSystem::myClansID = clanId;
        }
        state->seen = std::move(found);
        if (!clanId.empty()) {
            TakeOverOwnMarket(state->seen.members);
            PutTogether(state->seen.members);
        }
    }
    state->isAsking = false;
    for (const Received& received : std::exchange(state->waiting, {}))
        received.CallGuarded(state->seen, isAnswered);
}

void ForgetClan() {
    ++state->changes;
    state->seen = {};
    ClanContext::Current().ChatService->Reset();
}

// The records of a new clan begin empty. An empty record shows that the next look may take over the
// clan's data.
void BeginRecordsAnew() {
    ForgetClan();
    ClanGoalHistory::Current().Reset();
    ClanEventHistoryData::Current().Reset();
    if (const auto& gifts = ServiceLocator::Instance().ClubIAPInfo)
        gifts->Clear(true); // the gifts of the former clan
}

void SendData(const std::string& kind) {
    const int sessions = PlayerState().SessionNumber;
    const int level = PlayerState().Level();
    CareerStateData& career = Career();
    career.InitInside();
    const CompetitionStatePtr last = career.GetLastUnlockedCompetition();
    const int race = last ? last->StaticData->Order + int(career.StaticData.Competitions.size()) *
                                                          (last->SeasonNumber - 1)
                          : 1;
    constexpr std::pair<int, const char*> BUCKETS[] = {
        {100000, "100k+"}, {10000, "10k-100k"}, {1000, "1k-10k"},
        {500, "500-1000"}, {400, "400-500"},    {300, "300-400"},
        {200, "200-300"},  {100, "100-200"},    {10, "10-100"}};
    const char* bucket = "1-10";
    for (const auto& [above, name] : BUCKETS)
        if (sessions > above) {
            bucket = name;
            break;
        }
    Analytics& analytics = *Phone::Current().analytics;
    const std::string topic = "Club:" + kind;
    analytics.Design(topic + "Session", sessions);
    analytics.Design(topic + "Level", level);
    analytics.Design(topic + "CareerComp", race);
    analytics.Design(topic + "Sessions:" + bucket);
    analytics.Design(fmt::format("{}Levels:{}", topic, level));
    analytics.Design(fmt::format("{}CareerComps:{}", topic, race));
}

void SendClubAnalytics(bool createdClub) {
    PlayerProfile& profile = PlayerProfile::Instance();
    Phone::Current().analytics->Design(createdClub ? "Club:Created" : "Club:Joined");
    FacebookManager::Instance().LogFacebookEvent(createdClub ? "ClubCreated" : "ClubJoined");
    const bool wasBefore = createdClub ? profile.CreatedClubBefore() : profile.JoinedClubBefore();
    if (createdClub)
        profile.SetCreatedClub();
    else
        profile.SetJoinedClub();
    const std::string kind = createdClub ? "Create" : "Join";
    if (!wasBefore)
        SendData("First" + kind);
    SendData(kind);
}

} // namespace

// Another player may have logged in.
DYNAMIC_DATA(CLAN_SYSTEM) {
    ClanSystem::Reset();
    ForgetClan();
    if (!std::exchange(state->hearsOfFans, true))
        PlayerProfile::Instance().OnLeagueScoreSet.Add(
            App::Current().Runner().Bind([] { SubmitFans(); }));
}

void LookUp(Received received) {
    if (received)
        state->waiting.push_back(std::move(received));
    if (!std::exchange(state->isAsking, true))
        App::Current().Runner().Start(Ask());
}

const Clan& LastSeen() {
    return state->seen;
}

bool WasSeenLately() {
    constexpr double SECONDS = 30;
    const DateTime now = ServerTime::Now(), asked = state->seen.asked;
    const auto hasEnded = [&](DateTime end) { return asked <= end && end <= now; };
    return state->seen.info && std::abs((now - asked).TotalSeconds()) < SECONDS &&
           std::ranges::none_of(ClanGoalHistory::Current().History, hasEnded,
                                &ClanGoalData::CurrentSprintEndTime) &&
           std::ranges::none_of(ClanEventHistoryData::Current().History, hasEnded,
                                &ClanEventData::EndTime);
}

bool IsMember() {
    return GameDataManager::Instance().ClubsEnabled &&
           (ClanSystem::IsInClan() || PlayerProfile::Instance().IsPlayerInClan());
}

void Joined(const std::string& clanId, bool asFounder) {
    PlayerProfile& profile = PlayerProfile::Instance();
    profile.SetClanJoinDate(ServerTime::Now());
    *ClanSystem::myID = PlayerSide::ProfileId();
    *ClanSystem::myClansID = clanId;
    *ClanSystem::clanOwner = asFounder;
    BeginRecordsAnew();
    SubmitFans();
    SendClubAnalytics(asFounder);
}

void Left() {
    PlayerProfile& profile = PlayerProfile::Instance();
    ClanSystem::myClansID->clear();
    *ClanSystem::clanOwner = false;
    profile.SetPlayerIsInClan(false);
    ClearMarketRecords();
    BeginRecordsAnew();
    profile.SetStepDone("ClubLeft");
    Phone::Current().analytics->Design("Club:Left");
}

void SubmitFans() {
    if (ClanSystem::IsInClan())
        App::Current().Runner().Start(OrbituneCoroutineHandler::Instance().SubmitClanScore(
            *ClanSystem::myClansID, PlayerSide::ProfileId(),
            PlayerProfile::Instance().GetLeagueScore()));
}

} // namespace Kwy::ClanMembership

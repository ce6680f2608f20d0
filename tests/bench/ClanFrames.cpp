#include "Figure.h"
#include "HubWindow.h"
#include "clans/ClanGoalHistory.h"
#include "clans/ClanMembership.h"
#include "clans/ClanServices.h"
#include "clans/ClanSystem.h"
#include "clans/events/ClanEventHistoryData.h"
#include "clans/market/MarketRecords.h"
#include "data/BikeTables.h"
#include "data/ClanTables.h"
#include "data/GameDataManager.h"
#include "localbackend/TestBackend.h"
#include "menu/KWYScreenManager.h"
#include "player/PlayerProfile.h"
#include "player/PlayerStateData.h"
#include "runtime/Globals.h"
#include "runtime/ServerTime.h"

#include <algorithm>

// The longest frames of a player in a clan of twenty real players, with records as full as they
// get.
namespace Kwy {
namespace {

constexpr int MEMBERS = 20, FANS = 500, LEVEL_OF_CLANS = 600; // the last in experience

class FullClan {
public:
    FullClan() {
        PlayerState().SetXP(LEVEL_OF_CLANS);
        PlayerProfile::Instance().SetLeagueScore(FANS, true);
        hub.LongestFrameAfter([] {}); // comes to rest
        const std::string me = PlayerProfile::Instance().GetProfile()->Id.value_or("");
        for (int member = 1; member < MEMBERS; ++member)
            Enter(me, member);
        std::optional<bool> joined;
        ClanContext::Current().PlayerInfoGetter->SetCurrentPlayerClanID(
            clan, hub.Game().Runner().Bind([&joined](bool success) { joined = success; }));
        while (!joined)
            hub.Frame();
        if (!*joined)
            throw std::runtime_error("the clan does not take him");
        LookUp();
        hub.LongestFrameAfter([] {});
    }

    void LookUp() {
        bool answered = false;
        ClanMembership::LookUp(hub.Game().Runner().Bind(
            [&answered](const ClanMembership::Clan&, bool) { answered = true; }));
        while (!answered)
            hub.Frame();
    }

    HubWindow hub;

private:
    Value Ask(const std::string& method, const std::string& path, const Value& body,
              const std::string& session = "") {
        const LocalBackend::Response answer =
            hub.Home().Handle({method, path, {{"Authorization", session}}, WriteJson(body)});
        if (answer.status >= 300)
            throw std::runtime_error(path + ": " + answer.body);
        return answer.body.empty() ? Value() : ParseJson(answer.body);
    }

    void Enter(const std::string& me, int number) {
        const Value account = Ask("POST", "/accounts/tmp", Value::Object());
        const std::string session =
            Ask("POST", "/sessions",
                Value::Object({{"email_address", account["email_address"]},
                               {"password", account["password"]},
                               {"application_id", LocalBackend::APPLICATION}}))["id"]
                .Text();
        const std::string id = Ask("POST", "/profiles",
                                   Value::Object({{"account_id", account["id"]},
                                                  {"profile_template", "default_profile"}}),
                                   session)["id"]
                                   .Text();
        Ask("PUT", "/profiles",
            Value::Object({{"id", id}, {"properties", Records(me, id, number)}}), session);
        const std::string members = "/clans/" + LocalBackend::APPLICATION + "/" + clan + "/members";
        if (clan.empty())
            clan = Ask("POST", "/clans",
                       Value::Object({{"profile_id", id},
                                      {"name", "Full House"},
                                      {"tag", "full"},
                                      {"description", "No chair is free."},
                                      {"is_open", true}}),
                       session)["id"]
                       .Text();
        else
            Ask("POST", members, Value::Object({{"profile_id", id}}), session);
        Ask("POST", "/scores",
            Value::Object({{"leaderboard_id", clan}, {"profile_id", id}, {"value", FANS + number}}),
            session);
    }

    static Value Records(const std::string& me, const std::string& id, int number) {
        const DateTime now = ServerTime::Now();
        const GameDataManager& data = GameDataManager::Instance();
        ClanGoalHistory goals;
        for (int day = 13; day >= 0; --day)
            goals.History.push_back({now + TimeSpan::FromHours(1 - 24 * day), 9000, 0, 100, 100,
                                     data.ClanRewardStaticDataList.front().PackRewardName});
        ClanEventHistoryData events;
        for (const ClanEventStaticData& event : data.ClanEventsStaticDataList)
            if (event.StartTime < now)
                events.History.push_back({event.EventID, 200 + number});
        goals.LastUpdateTime = events.LastUpdateTime = now;
        const auto& parts = data.BikePartsMarketDataList;
        const BikePartMarketData& part = parts[std::size_t(number) % parts.size()];
        Value records = Value::Object(
            {{"LeagueLevel", FANS + number},
             {"UniqueTeamName", "Member " + std::to_string(number)},
             {"ClanData", goals.SaveToJSONObject()},
             {"ClanEventData", events.SaveToJSONObject()},
             {Globals::CLANS_MARKET_BIKE_PART_REQUEST,
              ClanMembersBikePartRequests{
                  {BikePartRequest::Make(id, "Member", "", part, now - TimeSpan::FromHours(5))}}
                  .SaveToJSON()}});
        ClanMembersBikePartDonations given;
        for (int i = ClanMembersBikePartDonations::MOST; i > 0; --i)
            given.donations.push_back(
                {now - TimeSpan::FromMinutes(i), me, part.bikePart_orbituneLabel});
        for (int k = 1; k <= ClanMembersBikePartDonations::PROPERTIES; ++k)
            records.Set(Globals::CLANS_MARKET_BIKE_PART_DONATION_OLD + std::to_string(k),
                        given.SaveToJSON(k).value());
        return records;
    }

    std::string clan;
};

LONG_FIGURE("longest frame, ClanScreen", "ms") { // opened, then ten of its views
    FullClan full;
    double longest = full.hub.LongestFrameTo(KWYScreenManager::ClanScreen);
    for (const ClanView view :
         {ClanView::Chat, ClanView::Progress, ClanView::AdvancedSearch, ClanView::List,
          ClanView::Create, ClanView::Event, ClanView::Market, ClanView::VsClanLeaderboard,
          ClanView::LogoSelection, ClanView::LocationSelection}) {
        const double frame = full.hub.LongestFrameAfter(
            [view] { ClanSystem::LoadView(view, !ClanSystem::IsViewFirstLevel(view)); });
        std::printf("  view %d: %.1f\n", int(view), frame);
        longest = std::max(longest, frame);
    }
    return longest;
}

FIGURE("longest frame, hub with a clan", "ms") { // the look-up after a race
    FullClan full;
    return full.hub.LongestFrameAfter([] { ClanMembership::LookUp(); });
}

LONG_FIGURE("longest frame, market refreshed", "ms") { // 200 donations a member
    constexpr int TWO_SECONDS_OF_A_REFRESH = 9;
    FullClan full;
    ClanSystem::LoadView(ClanView::Market);
    full.hub.LongestFrameTo(KWYScreenManager::ClanScreen);
    double longest = 0;
    for (int i = 0; i < TWO_SECONDS_OF_A_REFRESH; ++i)
        longest = std::max(longest, full.hub.LongestFrameAfter([] {}));
    return longest;
}

} // namespace
} // namespace Kwy

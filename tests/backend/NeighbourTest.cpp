#include "backend/TestClient.h"

#include "backend/client/Accounts.h"
#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Boards.h"
#include "backend/model/Clan.h"
#include "backend/model/Message.h"
#include "backend/model/Profile.h"
#include "base/Clock.h"
#include "base/Texts.h"

#include <gtest/gtest.h>

namespace Larkvane::Orbitune::Services {
namespace {

using namespace ::Kwy;

std::string Nested(int levels) {
    return std::string(levels, '[') + std::string(levels, ']');
}

// What the other player writes. The backend may refuse or repair it.
struct Nonsense {
    const char* request;
    std::string body;
};

const Nonsense NONSENSE[] = {
    {"POST /messages", R"({"sender": "<me>", "destination": "<victim>", "body": "x",
                           "delivery_mode": "pigeon"})"},
    {"POST /messages", R"({"sender": "<me>", "destination": "<victim>", "body": "x",
                           "expires": "9999-12-31T23:59:59-14:00"})"},
    {"POST /messages", R"({"sender": "<me>", "destination": "<victim>", "body": "x",
                           "properties": {"a": )" +
                           Nested(95) + "}}"},
    {"POST /messages", R"({"sender": "<me>", "destination": "<victim>", "body": ")" +
                           std::string(900'000, 'x') + "\"}"},
    {"PUT /profiles", R"({"id": "<me>", "properties": {"Deep": )" + Nested(96) + "}}"},
    {"PUT /profiles",
     R"({"id": "<me>", "properties": {"ClanData": {"ClanGD_0": {"date": "soon"}},
        "BikePartRequest": {"rr_0": "{\"trt\": \"never\", \"aoer\": []"}, "ClanEventData": 7}})"},
    {"PUT /profiles", R"({"id": "<me>", "properties": {"LeagueLevel": 99999999999}})"},
    {"PUT /profiles", R"({"id": "<me>", "properties": {"LeagueLevel": 250}})"},
    {"POST /leagues", R"({"profile_id": "<me>", "value": 2147483647})"},
    {"POST /leagues", R"({"profile_id": "<me>", "value": 2147483647})"},
    {"POST /scores", R"({"profile_id": "<me>", "leaderboard_id": "<clan>", "value": 2147483647})"},
};

} // namespace

// One unreadable element would make the whole list unreadable, for everybody.
TEST(HostileNeighbour, BreaksNobodysLists) {
    LocalBackend::TestBackend backend("", true);
    TestClient client(
        [&](const LocalBackend::Request& request) { return (*backend).Handle(request); });
    const RunScope scope(client.run);
    client.onTime = [&](double seconds) {
        backend.now = backend.now + TimeSpan::FromSeconds(seconds);
    };
    DeviceClock::SetSource([&] { return backend.now; });
    const LocalBackend::Player victim = backend.NewPlayer(), hostile = backend.NewPlayer();

    const auto write = [&](const LocalBackend::Player& player, const std::string& request,
                           const std::string& body) {
        return backend.Send(request, ParseJson(body), player.session);
    };
    const std::string league =
        R"({"id": ")" + victim.profile + R"(", "properties": {"LeagueLevel": 250}})";
    ASSERT_EQ(write(victim, "PUT /profiles", league).status, 200);
    const std::string clan =
        backend.Ask("GET /clans/{a}?search.name=hunters", {}, victim.session)[0]["id"].Text();
    for (const LocalBackend::Player& player : {victim, hostile}) {
        write(player, "PUT /profiles", ReplaceAll(league, victim.profile, player.profile));
        ASSERT_EQ(write(player, "POST /clans/{a}/" + clan + "/members",
                        R"({"profile_id": ")" + player.profile + "\"}")
                      .status,
                  200);
    }
    ASSERT_EQ(write(victim, "POST /scores",
                    R"({"profile_id": ")" + victim.profile + R"(", "leaderboard_id": ")" + clan +
                        R"(", "value": 2147483647})")
                  .status,
              201);

    Registry::SessionProvider().SetLoginData(std::make_shared<EmailPasswordLoginData>(
        victim.email, victim.password, LocalBackend::APPLICATION));
    client.Run(Registry::SessionProvider().CreateSession());
    const std::vector<std::string> all = {"Deep", "LeagueLevel", "ClanData"};
    for (const auto& [request, body] : NONSENSE) {
        SCOPED_TRACE(std::string(request) + " " + body.substr(0, 200));
        std::string filled = ReplaceAll(body, "<me>", hostile.profile);
        filled = ReplaceAll(std::move(filled), "<victim>", victim.profile);
        // Sent often enough that together they could be too long.
        for (int i = 0; i < (body.size() > 100'000 ? 40 : 1); ++i)
            backend.Send(request, ParseJson(ReplaceAll(filled, "<clan>", clan)), hostile.session);
        backend.now = backend.now + TimeSpan::FromHours(1); // the clan's computer players move
        const auto read = [&](const auto& request) {
            const ErrorPtr error = client.Refusal(request);
            EXPECT_EQ(error, nullptr) << error->FullText();
        };
        const auto everything = std::make_shared<Criteria>();
        read(Registry::MessageRequestFactory().PrepareGetIncomingMessagesRequest(everything));
        read(Registry::ProfileRequestFactory().PrepareGetProfilesRequest(everything));
        read(Registry::LeaguesRequestFactory().PrepareGetScoresRequest(hostile.profile, all));
        read(Registry::ClanLeaderboardRequestFactory().PrepareGetClanScoresRequest(
            100, 0, std::vector<std::string>{"name"}));
        ScoreFilteringParameters members;
        members.LeaderboardId = clan;
        members.WithProfileData = all;
        read(Registry::ScoreRequestFactory().PrepareGetScoresRequest(members));
    }
}

} // namespace Larkvane::Orbitune::Services

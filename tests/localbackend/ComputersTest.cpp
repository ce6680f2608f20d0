#include "base/Numbers.h"
#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

#include <set>

namespace Kwy::LocalBackend {

namespace {

std::vector<std::string> Names(const Value& profiles) {
    std::vector<std::string> names;
    for (const Value& profile : profiles.Items())
        names.push_back(profile["properties"]["UniqueTeamName"].TextOr(""));
    return names;
}

std::int64_t SumOfScores(const Value& scores) {
    std::int64_t sum = 0;
    for (const Value& score : scores.Items())
        sum += score["value"].ToLong();
    return sum;
}

} // namespace

TEST(LocalComputers, OfferOpponentsAndRivals) {
    TestBackend backend("", true);
    const Player player = backend.NewPlayer();
    std::set<std::vector<std::string>> orders;
    for (int i = 0; i < 5; ++i) {
        orders.insert(Names(backend.Ask("GET /profiles/{a}?filter.TeamRating.b.Integer=50,100", {},
                                        player.session)));
        EXPECT_EQ(orders.begin()->size(), 11);
    }
    EXPECT_GT(orders.size(), 1); // else every race would have the same teams

    backend.now = backend.now + TimeSpan::FromHours(5);
    const Value rivals = backend.Ask(
        "GET /profiles/{a}?filter.LeagueInternalName=second&filter.updated.g=2026-03-02T16:59:00Z",
        {}, player.session);
    EXPECT_GT(rivals.Size(), 3);
    for (const Value& rival : rivals.Items())
        EXPECT_EQ(rival["properties"]["LeagueInternalName"], Value("second"));
}

TEST(LocalComputers, AnswerDuelsUntilAllGamesArePlayed) {
    TestBackend backend("", true);
    const Player player = backend.NewPlayer();
    const std::string rival = backend
                                  .Ask("GET /profiles/{a}?filter.UniqueTeamName=Computer%203", {},
                                       player.session)[0]["id"]
                                  .Text();
    Value duel =
        ParseJson(R"({"ID": "6112001", "NotFinished": "0", "LastWonByPS": "1", "PSPlayed": "0",
        "PCPlayed": "0", "PSWon": "0", "PCWon": "0", "Claimed": "0", "PSFans": "0", "PCFans": "0",
        "LastTurn": "03/02/2026 12:00:00", "Expire": "03/04/2026 12:00:00", "StageLength": "150",
        "SideOpp": "0", "Env": "hills"})");
    duel.Set("PSId", player.profile);
    duel.Set("PCId", rival);
    for (int game = 1; game <= 4; ++game) {
        SCOPED_TRACE(game);
        duel.Set("PSPlayed", NumberText(game));
        duel.Set("PSWon", NumberText(duel["PSWon"].ToInt() + 1));
        for (int time = 0; time < 2; ++time) // the first answer may get lost
            backend.Ask("POST /messages",
                        Object({{"sender", player.profile},
                                {"destination", rival},
                                {"body", WriteJson(duel)},
                                {"properties", Object({{"me_type", "head_to_head"}})}}),
                        player.session);
        const auto inbox = [&] {
            return backend.Ask("GET /messages/{a}?filter.me_type=head_to_head&order.created=DESC",
                               {}, player.session);
        };
        const std::size_t before = inbox().Size();
        backend.now = backend.now + TimeSpan::FromMinutes(5);
        const Value after = inbox();
        EXPECT_EQ(after.Size(), game < 4 ? before + 1 : before);
        duel = ParseJson(after[0]["body"].Text());
        EXPECT_EQ(duel["PCPlayed"], Value(NumberText(std::min(game, 3))));
    }
    EXPECT_EQ(duel["PSWon"].ToInt() + duel["PCWon"].ToInt(), 6);
}

TEST(LocalComputers, GainPointsAllDayUntilAnEventEnds) {
    TestBackend backend("", true);
    const Player player = backend.NewPlayer();
    const auto find = [&](const std::string& name) {
        return backend.Ask("GET /leaderboards/{a}?filter.name=" + name, {}, player.session)[0]["id"]
            .Text();
    };
    const std::string board = find("LB_WEEKLY_EVENT_GREEN");
    const auto ranking = [&] {
        return backend.Ask("GET /scores/{a}/" + board, {}, player.session);
    };
    const auto submit = [&](int value) {
        return backend.Send(
            "POST /scores",
            Object({{"leaderboard_id", board}, {"profile_id", player.profile}, {"value", value}}),
            player.session);
    };
    EXPECT_GE(ranking().Size(), 20);
    EXPECT_EQ(submit(0).status, 201);
    submit(30);
    EXPECT_EQ(ParseJson(submit(0).body)["value"], Value(30)); // a late 0 deletes nothing
    std::int64_t sum = SumOfScores(ranking());
    for (int day = 0; day < 6; ++day) {
        backend.now = backend.now + TimeSpan::FromHours(23);
        const std::int64_t later = SumOfScores(ranking());
        EXPECT_GT(later, sum);
        sum = later;
    }
    backend.now = DateTime::From({2026, 3, 9, 0, 1}, DateKind::UTC);
    EXPECT_EQ(TypeOf(submit(99)), "/operation-expired");
    // The final places are kept under the dated name, and the next event has a new ranking.
    EXPECT_EQ(find("LB_WEEKLY_EVENT_GREEN_2026-3-2_to_2026-3-9"), board);
    EXPECT_NE(find("LB_WEEKLY_EVENT_GREEN"), board);
    EXPECT_GE(SumOfScores(ranking()), sum);
    EXPECT_EQ(
        backend.Ask("GET /leaderboards/{a}?filter.name=LB_UNKNOWN", {}, player.session).Size(), 0);
}

TEST(LocalLeagues, RewardPlacesAtTheEndOfASeason) {
    TestBackend backend("", true);
    Player player = backend.NewPlayer();
    backend.Ask("PUT /profiles",
                Object({{"id", player.profile}, {"properties", Object({{"LeagueLevel", 9000}})}}),
                player.session);
    const auto season = [&] {
        return backend.Ask("GET /leaderboards/{a}?filter.type=league", {},
                           player.session)[0]["expires"];
    };
    const std::string league = "GET /leagues/{a}/" + player.profile + "/players_league";
    EXPECT_EQ(backend.Ask(league, {}, player.session)[0]["name"], Value("second"));
    EXPECT_EQ(season(), Value("2026-03-09T00:00:00.0000000+00:00"));
    backend.now = DateTime::From({2026, 3, 9, 0, 0, 3}, DateKind::UTC);
    player.session = backend.LogIn(player);
    EXPECT_EQ(season(), Value("2026-03-09T00:00:00.0000000+00:00")); // this season is over
    backend.now = backend.now + TimeSpan::FromSeconds(3);
    EXPECT_EQ(season(), Value("2026-03-16T00:00:00.0000000+00:00"));

    backend.Ask(league, {}, player.session);
    const Value rewards =
        backend.Ask("GET /messages/{a}?filter.type=league_reward", {}, player.session);
    ASSERT_EQ(rewards.Size(), 1);
    EXPECT_EQ(rewards[0]["properties"]["rank"], Value(1));
    for (int time = 0; time < 2; ++time) // an answer may get lost
        backend.Ask("POST /messages/{a}/" + rewards[0]["id"].Text() + "/claim",
                    Object({{"profile_id", player.profile}}), player.session);
    EXPECT_EQ(backend.Owns(player, "C_HARD"), 57);
}

TEST(LocalComputers, KeepAClanAlive) {
    TestBackend backend("", true);
    const Player player = backend.NewPlayer();
    const std::string goalEnd = "03/03/2026 12:00:00";
    const Value request = Object({{"trt", NumberText(backend.now.ticks)},
                                  {"askerID", player.profile},
                                  {"bp", "Pedal"},
                                  {"aoer", 3}});
    backend.Ask(
        "PUT /profiles",
        Object(
            {{"id", player.profile},
             {"properties",
              Object({{"LeagueLevel", 300},
                      {"BikePartRequest", Object({{"rr_0", WriteJson(request)}})},
                      {"ClanData",
                       Object({{"ClanGD_0", Object({{"date", goalEnd}, {"goalG", "500"}})}})}})}}),
        player.session);
    const auto join = [&](const std::string& name) {
        const std::string clan =
            backend.Ask("GET /clans/{a}?search.name=" + name, {}, player.session)[0]["id"].Text();
        const Response answer =
            backend.Send("POST /clans/{a}/" + clan + "/members",
                         Object({{"profile_id", player.profile}}), player.session);
        return answer.status == 200 ? clan : TypeOf(answer);
    };
    EXPECT_EQ(join("polka"), "/invalid-operation"); // too few trophies
    const std::string clan = join("hunters");
    const auto members = [&] {
        return backend.Ask(
            "GET /scores/{a}/" + clan +
                "?join.profiles=ClanData,ClanEventData,BikePartRequest,BikePartDonation1",
            {}, player.session);
    };
    members();
    for (int hour = 0; hour < 20; ++hour) {
        backend.now = backend.now + TimeSpan::FromHours(1);
        members();
    }
    int fans = 0, points = 0, donations = 0, requests = 0;
    const Value all = members();
    for (const Value& member : all.Items()) {
        const Value& properties = member["profile"]["properties"];
        EXPECT_EQ(properties["ClanData"]["ClanGD_0"]["date"].TextOr(goalEnd), goalEnd);
        fans += properties["ClanData"]["ClanGD_0"]["reachedP"].IntOr(0);
        points += properties["ClanEventData"]["Ev_0"]["p"].IntOr(0);
        donations += int(properties["BikePartDonation1"].Size()) / 3;
        requests += properties.Has("BikePartRequest");
    }
    EXPECT_GT(fans, 100);
    EXPECT_GT(points, 100);
    EXPECT_EQ(donations, 3); // as many as were asked for
    EXPECT_EQ(requests, 2);
    const Value chat =
        backend.Ask("GET /messages/{a}?filter.destination=" + clan, {}, player.session);
    EXPECT_GT(chat.Size(), 4);
    EXPECT_TRUE(chat[0]["properties"]["message_name"].Text().starts_with("Computer"));
}

TEST(LocalComputers, SpeakThePlayersLanguage) {
    for (const auto& [language, greeting] : {std::pair("French", "Salut "), {"Icelandic", "Hi "}}) {
        TestBackend backend("", true);
        backend.language = language;
        backend.Restart();
        const Player player = backend.NewPlayer();
        const std::string clan =
            backend.Ask("GET /clans/{a}?search.name=hunters", {}, player.session)[0]["id"].Text();
        backend.Ask("PUT /profiles",
                    Object({{"id", player.profile},
                            {"properties",
                             Object({{"LeagueLevel", 300}, {"UniqueTeamName", "Echappes"}})}}),
                    player.session);
        backend.Ask("POST /clans/{a}/" + clan + "/members",
                    Object({{"profile_id", player.profile}}), player.session);
        const Value chat =
            backend.Ask("GET /messages/{a}?filter.destination=" + clan, {}, player.session);
        ASSERT_GT(chat.Size(), 0u);
        EXPECT_NE(WriteJson(chat).find(greeting), std::string::npos) << language;
    }
}

TEST(LocalComputers, JoinAClanThatAPlayerHasFounded) {
    TestBackend backend("", true);
    const Player player = backend.NewPlayer();
    const std::string clan = backend
                                 .Ask("POST /clans",
                                      Object({{"profile_id", player.profile},
                                              {"name", "Home"},
                                              {"tag", "T"},
                                              {"is_open", true},
                                              {"properties", Object({{"RequiredTrophies", 900}})}}),
                                      player.session)["id"]
                                 .Text();
    const std::string members = "/clans/{a}/" + clan + "/members";
    const auto count = [&](double minutes) {
        backend.now = backend.now + TimeSpan::FromMinutes(minutes);
        backend.Ask("GET /scores/{a}/" + clan, {}, player.session);
        return int(backend.Ask("GET " + members, {}, player.session).Size()) - 1;
    };
    EXPECT_EQ(count(0), 0);
    EXPECT_EQ(count(10), 2);
    const Value all = backend.Ask("GET " + members, {}, player.session);
    const std::string removed = all[1]["profile_id"].Text();
    backend.Ask("DELETE " + members + "/" + removed, {}, player.session);
    EXPECT_EQ(count(6 * 60), 2);
    int later = 0;
    for (int day = 0; day < 5; ++day)
        later = count(20 * 60);
    EXPECT_GT(later, 6);
    EXPECT_LE(later, 12);
    const Value final = backend.Ask("GET " + members, {}, player.session);
    for (const Value& member : final.Items())
        EXPECT_NE(member["profile_id"], Value(removed));
}

} // namespace Kwy::LocalBackend

#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

namespace Kwy::LocalBackend {

namespace {

std::string Outcome(const Response& answer) {
    return answer.status < 300 ? "" : TypeOf(answer);
}

struct Clan {
    TestBackend& backend;
    std::string id;

    std::string Join(const Player& player) {
        return Outcome(backend.Send("POST /clans/{a}/" + id + "/members",
                                    Object({{"profile_id", player.profile}}), player.session));
    }
    std::string Remove(const Player& who, const Player& by) {
        return Outcome(
            backend.Send("DELETE /clans/{a}/" + id + "/members/" + who.profile, {}, by.session));
    }
    std::string HandOver(const Player& from, const Player& to) {
        return Outcome(backend.Send("POST /clans/" + id + "/change_owner",
                                    Object({{"clan_id", id},
                                            {"current_owner_id", from.profile},
                                            {"new_owner_id", to.profile}}),
                                    from.session));
    }
    std::size_t Size() {
        const Player reader = backend.NewPlayer();
        return backend.Ask("GET /clans/{a}/" + id + "/members", {}, reader.session).Size();
    }
};

Response Found(TestBackend& backend, const Player& player, const char* name, const char* tag) {
    return backend.Send("POST /clans",
                        Object({{"name", name},
                                {"tag", tag},
                                {"profile_id", player.profile},
                                {"properties", Object({{"CountryLocale", "BR"}})},
                                {"is_open", true}}),
                        player.session);
}

} // namespace

TEST(LocalClans, PassFromOwnerToOwnerAndEnd) {
    TestBackend backend;
    const Player owner = backend.NewPlayer(), member = backend.NewPlayer(),
                 other = backend.NewPlayer();
    const Response founded = Found(backend, owner, "Col Riders", "aaa");
    Clan clan{backend, ParseJson(founded.body)["id"].Text()};
    EXPECT_EQ(Found(backend, owner, "Col Riders", "aaa").body, founded.body); // a lost answer
    const Response taken = Found(backend, other, "COL RIDERS", "bbb");
    EXPECT_EQ(ParseJson(taken.body)["title"], Value("name"));
    EXPECT_EQ(ParseJson(taken.body)["details"], Value("Clan with provided name already exists"));
    EXPECT_EQ(Outcome(Found(backend, owner, "Second", "ccc")),
              "/invalid-operation/already-in-clan");

    // Each call is repeated, since answers get lost.
    for (int time = 0; time < 2; ++time) {
        EXPECT_EQ(clan.Join(member), "");
        EXPECT_EQ(clan.Remove(owner, owner), "/invalid-operation/owner-can-not-leave");
        EXPECT_EQ(clan.Remove(owner, member), "/invalid-operation");
        EXPECT_EQ(clan.HandOver(owner, other), "/invalid-operation"); // no member
    }
    EXPECT_EQ(clan.HandOver(owner, member), "");
    EXPECT_EQ(clan.HandOver(owner, member), "");
    EXPECT_EQ(clan.Remove(owner, member), "");
    EXPECT_EQ(clan.Remove(owner, member), "");
    EXPECT_EQ(clan.Size(), 1);
    EXPECT_EQ(clan.Remove(member, member), "");
    EXPECT_EQ(backend.Ask("GET /clans/{a}?search.name=col", {}, owner.session).Size(), 0);
    EXPECT_EQ(clan.Join(other), "/undefined-object");
}

// A clan with more text than clients read would hide all others from everybody.
TEST(LocalClans, LimitTheLengthOfTheirTexts) {
    struct Case {
        const char* field;
        std::size_t longest;
    };
    TestBackend backend;
    for (const Case& c : {Case{"name", 200}, Case{"description", 10'000}})
        for (const bool isTooLong : {false, true}) {
            SCOPED_TRACE(c.field);
            const Player owner = backend.NewPlayer();
            Value clan = Object({{"name", c.field},
                                 {"tag", c.field},
                                 {"profile_id", owner.profile},
                                 {"properties", Object({{"CountryLocale", "BR"}})}});
            clan.Set(c.field, std::string(c.longest * (isTooLong ? 2 : 1), 'x'));
            EXPECT_EQ(Outcome(backend.Send("POST /clans", clan, owner.session)),
                      isTooLong ? "/invalid-argument" : "");
        }
}

TEST(LocalClans, KeepScoresAndChatOfTheirMembers) {
    TestBackend backend;
    const Player owner = backend.NewPlayer(), member = backend.NewPlayer();
    Clan clan{backend, ParseJson(Found(backend, owner, "Col Riders", "aaa").body)["id"].Text()};
    const auto score = [&](const Player& player, int value) {
        return Outcome(backend.Send(
            "POST /scores",
            Object({{"leaderboard_id", clan.id}, {"profile_id", player.profile}, {"value", value}}),
            player.session));
    };
    const auto say = [&](const Player& player, const char* text) {
        return Outcome(backend.Send("POST /messages",
                                    Object({{"sender", player.profile},
                                            {"destination", clan.id},
                                            {"body", text},
                                            {"properties", Object({{"message_name", "Anna"}})}}),
                                    player.session));
    };
    const auto chat = [&](const Player& player) {
        return backend.Ask("GET /messages/{a}?filter.destination=" + clan.id +
                               "&order.created=DESC",
                           {}, player.session);
    };
    EXPECT_EQ(clan.Join(member), "");
    EXPECT_EQ(score(owner, 30), "");
    EXPECT_EQ(score(member, 12), "");
    EXPECT_EQ(say(member, "Hello"), "");
    EXPECT_EQ(chat(owner).Size(), 1);
    EXPECT_NE(chat(owner)[0]["properties"]["message_name"], Value("Anna")); // not her name
    EXPECT_EQ(backend.Ask("GET /clans/{a}/cvc?join.clans=name", {}, owner.session)[0]["value"],
              Value(42));

    // A removed member who does not know it yet must not be logged out of the game: no 403.
    EXPECT_EQ(clan.Remove(member, owner), "");
    EXPECT_EQ(score(member, 13), "/invalid-operation");
    EXPECT_EQ(say(member, "Where are you?"), "/invalid-operation");
    EXPECT_EQ(chat(member).Size(), 0);
    EXPECT_EQ(backend.Ask("GET /clans/{a}/cvc", {}, owner.session)[0]["value"], Value(30));
}

TEST(LocalBoards, RankByTheirOwnRules) {
    struct Case {
        const char* board;
        int first, second; // what one player submits, in this order
        int stands, rank;  // another one has 50, submitted before
    };
    constexpr Case CASES[] = {
        {"Highest", 60, 40, 60, 1}, {"Highest", 50, 10, 50, 2}, {"Highest", 10, 70, 70, 1},
        {"Latest", 60, 40, 40, 2},  {"Fastest", 60, 40, 40, 1}, {"Fastest", 40, 60, 40, 1},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(std::string(c.board) + " " + std::to_string(c.first));
        TestBackend backend;
        const Player rival = backend.NewPlayer(), player = backend.NewPlayer();
        const std::string board =
            backend
                .Ask(std::string("GET /leaderboards/{a}?filter.name=") + c.board, {},
                     player.session)[0]["id"]
                .Text();
        const auto submit = [&](const Player& who, int value) {
            backend.now = backend.now + TimeSpan::FromSeconds(1);
            return backend.Ask(
                "POST /scores",
                Object({{"leaderboard_id", board}, {"profile_id", who.profile}, {"value", value}}),
                who.session);
        };
        submit(rival, 50);
        submit(player, c.first);
        const Value entry = submit(player, c.second);
        EXPECT_EQ(entry["value"], Value(c.stands));
        EXPECT_EQ(entry["rank"], Value(c.rank));
        const Value list =
            backend.Ask("GET /scores/{a}/" + board + "?join.profiles=name,TUTORIAL_STEP_VER2", {},
                        player.session);
        EXPECT_EQ(list[c.rank - 1]["profile_id"], Value(player.profile));
        EXPECT_EQ(WriteJson(list[c.rank - 1]["profile"]),
                  R"({"id":")" + player.profile +
                      R"(","name":"None","properties":{"TUTORIAL_STEP_VER2":1}})");
        EXPECT_EQ(backend.Ask("GET /scores/{a}/" + board + "?filter.profile_id=" + player.profile,
                              {}, player.session)[0]["rank"],
                  Value(c.rank));
    }
}

TEST(LocalLeagues, GroupPlayersByRatingAndHealDoubledChanges) {
    TestBackend backend;
    std::vector<Player> players;
    for (const int rating : {200, 300, 400, 1000}) {
        players.push_back(backend.NewPlayer());
        const Player& player = players.back();
        EXPECT_EQ(TypeOf(backend.Send("GET /leagues/{a}/" + player.profile + "/players_league", {},
                                      player.session)),
                  "/invalid-operation/not-qualified");
        backend.Ask(
            "PUT /profiles",
            Object({{"id", player.profile}, {"properties", Object({{"LeagueLevel", rating}})}}),
            player.session);
        const Value league = backend.Ask("GET /leagues/{a}/" + player.profile + "/players_league",
                                         {}, player.session)[0];
        EXPECT_EQ(league["name"], Value(rating < 1000 ? "first" : "second"));
    }
    const Player& player = players[0];
    const auto group = [&](const Player& who) {
        return backend.Ask("GET /leagues/{a}/" + who.profile, {}, player.session);
    };
    EXPECT_EQ(group(player).Size(), 2); // a group of this league has two places
    EXPECT_EQ(group(players[2]).Size(), 1);

    const auto change = [&] {
        return backend.Ask("POST /leagues",
                           Object({{"profile_id", player.profile}, {"value", 150}}),
                           player.session);
    };
    EXPECT_EQ(change()["value"], Value(350));
    EXPECT_EQ(change()["value"], Value(500)); // sent twice by mistake
    backend.Ask("PUT /profiles",
                Object({{"id", player.profile}, {"properties", Object({{"LeagueLevel", 350}})}}),
                player.session);
    EXPECT_EQ(group(player)[0]["value"], Value(350));
}

TEST(LocalMessages, AreReadByTheirReceiverAndEnd) {
    TestBackend backend;
    const Player sender = backend.NewPlayer(), receiver = backend.NewPlayer();
    const auto send = [&](const std::string& more) {
        Value body = ParseJson(R"({"body": "{}", "delivery_mode": "message", )" + more + "}");
        body.Set("sender", sender.profile);
        body.Set("destination", receiver.profile);
        return Outcome(backend.Send("POST /messages", body, sender.session));
    };
    EXPECT_EQ(send(R"("properties": {"me_type": "head_to_head"})"), "");
    EXPECT_EQ(send(R"("expires": "2026-03-02T12:00:10+00:00")"), "");
    // Gifts are money: only the backend itself sends them.
    EXPECT_EQ(send(R"("properties": {"type": "league_reward"})"), "/illegal-access");
    EXPECT_EQ(send(R"("properties": {"me_type": "custom_reward"})"), "/illegal-access");
    EXPECT_EQ(send(R"("properties": {"attachments": {"C_HARD": 9}})"), "/illegal-access");

    const std::string list = "GET /messages/{a}?filter.destination=" + receiver.profile;
    EXPECT_EQ(backend.Ask(list, {}, receiver.session).Size(), 2);
    EXPECT_EQ(backend.Ask(list + "&filter.me_type=head_to_head", {}, receiver.session).Size(), 1);
    backend.now = backend.now + TimeSpan::FromSeconds(11);
    const Value left = backend.Ask(list, {}, receiver.session);
    ASSERT_EQ(left.Size(), 1);
    for (int time = 0; time < 2; ++time)
        backend.Ask("DELETE /messages/" + left[0]["id"].Text(), {}, receiver.session);
    EXPECT_EQ(backend.Ask(list, {}, receiver.session).Size(), 0);
}

} // namespace Kwy::LocalBackend

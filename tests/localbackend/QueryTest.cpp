#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Kwy::LocalBackend {

TEST(LocalQueries, NarrowOrderAndPageLists) {
    struct Case {
        const char *query, *found; // the first letters of the teams
    };
    constexpr Case CASES[] = {
        {"", "ABCD"},
        {"limit=2", "AB"},
        {"limit=2&offset=1", "BC"},
        {"offset=4294967295", "ABCD"}, // a negative number on its way through 32 bits
        {"filter.UniqueTeamName=Alto,Delta", "AD"},
        {"filter.UniqueTeamName.equals=Alto,Delta", ""}, // one name with a comma
        {"filter.UniqueTeamName.ne=Alto", "BCD"},
        {"filter.TeamRating.b.Integer=90,200", "AB"},
        {"filter.TeamRating.g=100", "BCD"},
        {"filter.TeamRating.le=100&filter.Jersey=3", "A"},
        {"filter.Jersey=3", "AC"},
        {"filter.Jersey.e=3", "AC"},
        {"filter.Jersey.l=10", "ABC"}, // by size, not as texts
        {"filter.Jersey.ge.Integer=12", "D"},
        {"filter.Country=Brenzia", "B"},
        {"filter.Country.ne=Brenzia", "ACD"},
        {"filter.Away=true", "C"},
        {"filter.Away.e.Boolean=True", "C"},
        {"filter.Since.l.DateTime=2026-01-01T00:00:00.0000000-01:00", "B"},
        {"filter.created.ge=2026-03-02T12:00:02.0000000Z", "CD"},
        {"filter.created.l=2026-03-02T14:00:02%2B02:00", "AB"},
        {"search.UniqueTeamName=%C3%89L", "B"}, // letter case of all alphabets
        {"search.Country=ren", "B"},
        {"order.TeamRating=DESC", "DCBA"},
        {"order.Jersey.Integer=ASC", "ACBD"},
        {"filter.No%22thing=1&limit=1", "refused"},
        {"filter.No%00thing=1", "refused"},
        {"filter.TeamRating.g=3,x", "refused"},
        {"filter.TeamRating.g=many", "refused"},
        {"limit=-1", "refused"},
        {"filter.x')%20OR%201=1", ""}, // names never become SQL
    };
    constexpr const char* TEAMS[] = {
        R"({"UniqueTeamName": "Alto", "TeamRating": 100, "Jersey": 3, "Country": ""})",
        R"({"UniqueTeamName": "Bréla", "TeamRating": 200, "Jersey": 4, "Country": "Brenzia",
            "Since": "2026-01-01T00:00:00.5+00:00"})",
        R"({"UniqueTeamName": "Corso", "TeamRating": 300, "Jersey": 3, "Away": true})",
        R"({"UniqueTeamName": "Delta", "TeamRating": 1000, "Jersey": 12})",
    };
    TestBackend backend;
    std::string session;
    for (const char* team : TEAMS) {
        const Player player = backend.NewPlayer();
        session = player.session;
        backend.Ask("PUT /profiles",
                    Object({{"id", player.profile}, {"properties", ParseJson(team)}}), session);
        backend.now = backend.now + TimeSpan::FromSeconds(1);
    }
    for (const Case& c : CASES) {
        const Response answer =
            backend.Send(std::string("GET /profiles/{a}?") + c.query, {}, session);
        std::string found = answer.status == 400 ? "refused" : "";
        const Value profiles = answer.status == 200 ? ParseJson(answer.body) : Value::List();
        for (const Value& profile : profiles.Items())
            found += profile["properties"]["UniqueTeamName"].Text()[0];
        // Opponents come in a random order.
        if (answer.status == 200 && std::string(c.query).starts_with("filter.TeamRating"))
            std::sort(found.begin(), found.end());
        EXPECT_EQ(found, c.found) << c.query << " " << answer.status;
    }
}

// An update replaces whole properties and keeps the others, with their numbers and order as sent.
TEST(LocalProfiles, KeepPropertiesAsTheyCame) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    const auto update = [&](const std::string& body) {
        Value sent = ParseJson(body);
        sent.Set("id", player.profile);
        backend.Ask("PUT /profiles", sent, player.session);
    };
    update(R"({"properties": {"z": {"b": 1.0, "a": [3, "é", null]}, "y": 1.10, "x": {"old": 1}}})");
    update(
        R"({"properties": {"x": {"new": true}}, "properties_to_remove": ["TUTORIAL_STEP_VER2", "none"]})");
    const std::string text =
        backend.Send("GET /profiles/{a}/" + player.profile, {}, player.session).body;
    EXPECT_NE(
        text.find(R"("properties":{"z":{"b":1.0,"a":[3,"é",null]},"y":1.10,"x":{"new":true}})"),
        std::string::npos)
        << text;
}

} // namespace Kwy::LocalBackend

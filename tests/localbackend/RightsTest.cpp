#include "base/Texts.h"
#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

#include <map>

namespace Kwy::LocalBackend {

namespace {

// What the owner has, under the names that the table below uses.
struct Things {
    Player owner, stranger;
    std::map<std::string, std::string> ids;

    std::string Fill(std::string text) const {
        for (const auto& [name, id] : ids)
            text = ReplaceAll(std::move(text), "<" + name + ">", id);
        return text;
    }
};

Things MakeThings(TestBackend& backend) {
    Things things{backend.NewPlayer(), backend.NewPlayer(), {}};
    const Player& owner = things.owner;
    const auto make = [&](const std::string& request, const std::string& body) {
        return backend.Ask(request, ParseJson(things.Fill(body)), owner.session);
    };
    things.ids = {
        {"profile", owner.profile}, {"account", owner.account}, {"session", owner.session}};
    things.ids["relation"] =
        make("POST /relations", R"({"element_id": "1"})")["relation_id"].Text();
    things.ids["purchase"] =
        make("POST /iap/google/start",
             R"({"profile_id": "<profile>", "package_id": "fd4b37cc87f5799a00f7d7ee17934318"})")
            ["id"]
                .Text();
    things.ids["upgrade"] = make("POST /upgrades/start", R"({"profile_id": "<profile>",
        "item_label": "Training", "upgrade_price": {"duration_seconds": 3600, "price": {"C_SOFT": 50},
        "speedup_price": {"C_HARD": 2}}})")["id"]
                                .Text();
    things.ids["clan"] = make("POST /clans", R"({"profile_id": "<profile>", "name": "Ours",
                                                 "tag": "ours", "is_open": true})")["id"]
                             .Text();
    things.ids["message"] =
        make("POST /messages",
             R"({"sender": "<profile>", "destination": "<profile>", "body": "note"})")["id"]
            .Text();
    return things;
}

} // namespace

// A stranger, and a client without a session, ask each closed address for the owner's things.
TEST(LocalRights, StrangersAreRefused) {
    constexpr const char* CASES[][2] = {
        {"PUT /accounts", R"({"id": "<account>", "password": "x"})"},
        {"POST /profiles", R"({"account_id": "<account>"})"},
        {"PUT /profiles", R"({"id": "<profile>", "name": "x"})"},
        {"GET /relations/<relation>", ""},
        {"POST /relations", R"({"relation_id": "<relation>", "element_id": "2"})"},
        {"GET /scores/{a}/x?filter.relation_id=<relation>", ""},
        {"PUT /relations?element_id=1", R"({"relation_id": "<relation>", "properties": {"a": 1}})"},
        {"DELETE /relations/<relation>?element_id=1", ""},
        {"GET /profiles/{a}/<profile>/inventory", ""},
        {"POST /inventory/refresh", R"({"profile_id": "<profile>", "items": ["Energy"]})"},
        {"POST /inventory/modify", R"({"profile_id": "<profile>", "to_remove": {"C_SOFT": 1}})"},
        {"POST /transactions/buy", R"({"profile_id": "<profile>", "purchasable_label": "TeamSlot_1",
                                       "quantity": 1, "requested_price": {"C_SOFT": 100}})"},
        {"POST /iap/google/start", R"({"profile_id": "<profile>", "package_id": "x"})"},
        {"POST /iap/google/purchase",
         R"({"transaction_id": "<purchase>", "product_id": "to_invalidate",
                                          "receipt": "to_invalidate", "price": "to_invalidate"})"},
        {"GET /transactions/{a}?filter.profile_id=<profile>", ""},
        {"POST /upgrades/start", R"({"profile_id": "<profile>", "item_label": "Training"})"},
        {"POST /upgrades/finish", R"({"id": "<upgrade>"})"},
        {"POST /upgrades/speedup", R"({"id": "<upgrade>", "speedup_price": {"C_HARD": 99}})"},
        {"GET /upgrades/{a}?filter.profile_id=<profile>", ""},
        {"POST /scores", R"({"profile_id": "<profile>", "leaderboard_id": "x", "value": 1})"},
        {"POST /leagues", R"({"profile_id": "<profile>", "value": 1})"},
        {"POST /clans", R"({"profile_id": "<profile>", "name": "x", "tag": "x"})"},
        {"POST /clans/{a}/<clan>/members", R"({"profile_id": "<profile>"})"},
        {"DELETE /clans/{a}/<clan>/members/<profile>", ""},
        {"POST /clans/<clan>/change_owner", R"({"new_owner_id": "<profile>"})"},
        {"POST /messages", R"({"sender": "<profile>", "destination": "<profile>", "body": "x"})"},
        {"GET /messages/{a}?filter.destination=<profile>", ""},
        {"DELETE /messages/<message>", ""},
        {"POST /messages/{a}/<message>/claim", R"({"profile_id": "<profile>"})"},
    };
    TestBackend backend;
    const Things things = MakeThings(backend);
    for (const auto& [request, body] : CASES) {
        SCOPED_TRACE(request);
        const Value sent = *body ? ParseJson(things.Fill(body)) : Value();
        const Response other = backend.Send(things.Fill(request), sent, things.stranger.session);
        EXPECT_EQ(other.status, 403);
        EXPECT_EQ(TypeOf(other), "/illegal-access") << other.body;
        for (const std::string session : {"", "ffffffffffffffffffffffffffffffff"}) {
            const Response nobody = backend.Send(things.Fill(request), sent, session);
            EXPECT_EQ(nobody.status, 403);
            EXPECT_EQ(TypeOf(nobody), "/illegal-access/session") << nobody.body;
        }
    }
    // Nothing of it has changed anything.
    EXPECT_EQ(backend.Owns(things.owner, "C_SOFT"), 450);
}

TEST(LocalRights, AnEmptyRelationStaysItsOwners) {
    TestBackend backend;
    const Things things = MakeThings(backend);
    const std::string element = R"({"relation_id": "<relation>", "element_id": "2"})";
    const auto add = [&](const Player& player) {
        return backend.Send("POST /relations", ParseJson(things.Fill(element)), player.session);
    };
    backend.Ask(things.Fill("DELETE /relations/<relation>?element_id=1"), {}, things.owner.session);
    EXPECT_EQ(add(things.stranger).status, 403);
    EXPECT_EQ(add(things.owner).status, 201);
}

// Lists are open or show only what the session may see. Without a session only the last address of
// the table can be read.
TEST(LocalRights, ListsShowOnlyWhatIsOpen) {
    struct Case {
        const char* request;
        int ownerSees, strangerSees;
        bool needsSession = true;
    };
    constexpr Case CASES[] = {
        {"GET /profiles/{a}/<profile>", 1, 1},
        {"GET /clans/{a}/<profile>", 1, 1},
        {"GET /clans/{a}/<clan>/members", 1, 1},
        {"GET /clans/{a}/cvc", 1, 1},
        {"GET /leaderboards/{a}?filter.name=Highest", 1, 1},
        {"GET /sessions/{a}/<session>", 1, 0},
        {"GET /transactions/{a}", 1, 0},
        {"GET /upgrades/{a}", 1, 0},
        {"GET /messages/{a}", 1, 0},
        {"GET /messages/{a}?filter.destination=<clan>", 0, 0},
        {"GET /accounts/oauth", 0, 0},
        {"GET /resources/{a}?filter.resource_type=Currency", 2, 2},
        {"GET /resources/{a}/C_SOFT", 1, 1, false},
    };
    TestBackend backend;
    const Things things = MakeThings(backend);
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.request);
        const std::string request = things.Fill(c.request);
        EXPECT_EQ(backend.Ask(request, {}, things.owner.session).Size(), c.ownerSees);
        EXPECT_EQ(backend.Ask(request, {}, things.stranger.session).Size(), c.strangerSees);
        EXPECT_EQ(backend.Send(request).status, c.needsSession ? 403 : 200);
    }
}

} // namespace Kwy::LocalBackend

#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

namespace Kwy::LocalBackend {

TEST(LocalAccounts, AGuestComesBackAfterARestart) {
    const std::string file = testing::TempDir() + "guest.db";
    DeleteDatabase(file);
    TestBackend backend(file);
    const Player player = backend.NewPlayer();
    backend.Ask("PUT /profiles",
                Object({{"id", player.profile}, {"properties", Object({{"Career", "season 2"}})}}),
                player.session);
    backend.Restart();

    const Value session = backend.Ask("POST /sessions", Object({{"email_address", player.email},
                                                                {"password", player.password},
                                                                {"application_id", APPLICATION}}));
    EXPECT_EQ(session["account_id"], Value(player.account));
    const Value profiles = backend.Ask("GET /profiles/{a}?filter.account_id=" + player.account, {},
                                       session["id"].Text());
    EXPECT_EQ(WriteJson(profiles[0]["properties"]),
              R"({"TUTORIAL_STEP_VER2":1,"Career":"season 2"})");
    EXPECT_EQ(backend.Owns(player, "C_SOFT"), 500);
}

TEST(LocalAccounts, IdentitiesOfSocialNetworksLeadToOneAccount) {
    TestBackend backend;
    const Player player = backend.NewPlayer(), other = backend.NewPlayer();
    const auto identity = [&](const std::string& user, bool create = true) {
        return Object({{"application_id", APPLICATION},
                       {"provider_name", "facebook"},
                       {"user_id", user},
                       {"access_token", (*backend).Sign("facebook/" + user)},
                       {"auto_create_account", create}});
    };
    EXPECT_EQ(TypeOf(backend.Send("POST /sessions", identity("7", false))), "/undefined-object");
    for (int time = 0; time < 2; ++time)
        backend.Ask("POST /accounts/oauth/mobile", identity("7"), player.session);
    EXPECT_EQ(TypeOf(backend.Send("POST /accounts/oauth/mobile", identity("7"), other.session)),
              "/invalid-operation/account-merge-required");
    const Value session = backend.Ask("POST /sessions", identity("7", false));
    EXPECT_EQ(session["account_id"], Value(player.account));
    EXPECT_EQ(session["properties"]["oauth_provider_name"], Value("facebook"));

    // Only a client that names an identity learns whose it is.
    const std::string links = "GET /accounts/oauth?filter.provider_name=facebook";
    EXPECT_EQ(backend.Ask(links, {}, other.session).Size(), 0);
    EXPECT_EQ(backend.Ask(links + "&filter.user_id=7", {}, other.session)[0]["account_id"],
              Value(player.account));

    for (int time = 0; time < 2; ++time)
        backend.Ask("DELETE /accounts/oauth/{a}/facebook", {}, player.session);
    EXPECT_NE(backend.Ask("POST /sessions", identity("7"))["account_id"], Value(player.account));
    Value forged = identity("8");
    forged.Set("access_token", "guessed");
    EXPECT_EQ(TypeOf(backend.Send("POST /sessions", forged)), "/undefined-object");
}

TEST(LocalAccounts, SessionsEndADayAfterTheirLastUse) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    const std::string probe = "GET /sessions/{a}/" + player.session;
    for (const double hours : {23.9, 23.9}) {
        backend.now = backend.now + TimeSpan::FromHours(hours);
        EXPECT_EQ(backend.Ask(probe, {}, player.session).Size(), 1);
    }
    backend.now = backend.now + TimeSpan::FromHours(24.1);
    EXPECT_EQ(TypeOf(backend.Send(probe, {}, player.session)), "/illegal-access/session");
}

} // namespace Kwy::LocalBackend

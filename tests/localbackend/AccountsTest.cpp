#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

namespace Kwy::LocalBackend {

TEST(LocalAccounts, AGuestComesBackAfterARestart) {
    const std::string file = testing::TempDir() + "guest.db";
    std::remove(file.c_str());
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

} // namespace Kwy::LocalBackend

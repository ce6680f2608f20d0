#include "localbackend/Server.h"

#include "base/Errors.h"
#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>
#include <httplib.h>

namespace Kwy::LocalBackend {

// What clients put into an address arrives as they meant it, and on a kept connection at once.
TEST(LocalServer, HandsOverAddressesUntouched) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    backend.Ask(
        "PUT /profiles",
        Object({{"id", player.profile}, {"properties", Object({{"UniqueTeamName", "A+B/C é"}})}}),
        player.session);
    Server server(*backend);
    httplib::Client client(server.Address());
    client.set_keep_alive(true);
    client.set_url_encode(false);
    const httplib::Headers headers{{"Authorization", player.session}};
    for (int i = 0; i < 20; ++i) {
        const auto answer = client.Get(
            "/profiles/" + APPLICATION + "?filter.UniqueTeamName.equals=A+B%2FC%20%C3%A9", headers);
        ASSERT_TRUE(answer);
        EXPECT_EQ(answer->status, 200);
        EXPECT_EQ(ParseJson(answer->body)[0]["id"], Value(player.profile));
    }
    EXPECT_THROW(Server(*backend, server.Port()), Error);
}

} // namespace Kwy::LocalBackend

#include "localbackend/Server.h"

#include "base/Errors.h"
#include "localbackend/TestBackend.h"

#include <curl/curl.h>
#include <gtest/gtest.h>
#include <httplib.h>

#include <memory>
#include <vector>

namespace Kwy::LocalBackend {

// Addresses arrive as clients sent them, also on a kept connection.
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

// The game opens many connections at once and keeps them; another program may do so at the same
// time. Each sends a long body as a form, like `curl -d`.
TEST(LocalServer, KeepsNoConnectionWaiting) {
    constexpr int CONNECTIONS = 60;
    TestBackend backend;
    const Player player = backend.NewPlayer();
    Server server(*backend);
    const std::string body = WriteJson(Object(
        {{"id", player.profile}, {"properties", Object({{"a", std::string(20'000, 'x')}})}}));
    std::vector<std::unique_ptr<httplib::Client>> clients;
    for (int i = 0; i < CONNECTIONS; ++i) {
        clients.push_back(std::make_unique<httplib::Client>(server.Address()));
        clients.back()->set_keep_alive(true);
        clients.back()->set_read_timeout(20); // the others are kept for 30 seconds
        const auto answer = clients.back()->Put("/profiles", {{"Authorization", player.session}},
                                                body, "application/x-www-form-urlencoded");
        ASSERT_TRUE(answer);
        EXPECT_EQ(answer->status, 200) << answer->body;
    }
}

// Like `curl -X POST` for a guest account: without a body and its length.
TEST(LocalServer, WaitsForNoBodyThatNobodyAnnounced) {
    TestBackend backend;
    Server server(*backend);
    const std::string address = server.Address() + "/accounts/tmp";
    CURL* const request = curl_easy_init();
    curl_easy_setopt(request, CURLOPT_URL, address.c_str());
    curl_easy_setopt(request, CURLOPT_CUSTOMREQUEST, "POST");
    curl_easy_setopt(request, CURLOPT_TIMEOUT, 4L);
    std::string answer;
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &answer);
    curl_easy_setopt(
        request, CURLOPT_WRITEFUNCTION,
        +[](char* data, std::size_t one, std::size_t count, std::string* to) {
            to->append(data, one * count);
            return one * count;
        });
    EXPECT_EQ(curl_easy_perform(request), CURLE_OK);
    curl_easy_cleanup(request);
    EXPECT_NE(answer.find("password"), std::string::npos) << answer;
}

// A packed body of a few hundred kilobytes may unpack to more than a gigabyte.
TEST(LocalServer, UnpacksNoMoreThanItWouldTake) {
    TestBackend backend;
    Server server(*backend);
    httplib::Client client(server.Address());
    client.set_compress(true);
    const auto send = [&](std::size_t length) {
        const auto answer =
            client.Post("/accounts/tmp", std::string(length, ' ') + "{}", "application/json");
        return answer ? answer->status : 0;
    };
    EXPECT_EQ(send(10'000), 201);
    EXPECT_NE(send(8 << 20), 201);
}

} // namespace Kwy::LocalBackend

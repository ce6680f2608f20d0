#include "localbackend/TestBackend.h"

#include <gtest/gtest.h>

namespace Kwy::LocalBackend {

TEST(LocalFaults, StrikeAsOftenAndWhereTheyWereTold) {
    struct Case {
        FaultKind kind;
        int status, coins;
    };
    constexpr Case CASES[] = {
        {FaultKind::REQUEST_LOST, 0, 500},     {FaultKind::ANSWER_LOST, 0, 501},
        {FaultKind::DELAY, 201, 501},          {FaultKind::REPEAT, 201, 502},
        {FaultKind::BUSY, 503, 500},           {FaultKind::HTML_PAGE, 502, 500},
        {FaultKind::SESSIONS_ENDED, 403, 500}, {FaultKind::ACCEPTED, 202, 501},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(int(c.kind));
        TestBackend backend;
        const Player player = backend.NewPlayer();
        const auto add = [&](const Player& to) {
            return backend.Send(
                "POST /inventory/modify",
                Object({{"profile_id", to.profile}, {"to_add", Object({{"C_SOFT", 1}})}}),
                to.session);
        };
        (*backend).AddFault({c.kind, 1, "/inventory"});
        EXPECT_EQ(backend.Owns(player, "C_SOFT"), 500); // another path
        EXPECT_EQ(add(player).status, c.status);
        const Player fresh = c.kind == FaultKind::SESSIONS_ENDED ? backend.NewPlayer() : player;
        EXPECT_EQ(backend.Owns(fresh, "C_SOFT"), c.coins);
        EXPECT_EQ(add(fresh).status, 201);
    }
}

// Numbers say which save is the later one, for each property separately.
TEST(LocalFaults, ALateSaveChangesNothing) {
    TestBackend backend;
    const Player player = backend.NewPlayer();
    const auto save = [&](const char* properties, const char* number) {
        return backend
            .Send("PUT /profiles",
                  Object({{"id", player.profile}, {"properties", ParseJson(properties)}}),
                  player.session, number)
            .status;
    };
    (*backend).AddFault({FaultKind::LATE});
    EXPECT_EQ(save(R"({"a": 1, "b": 1})", "10"), 0);
    EXPECT_EQ(save(R"({"a": 2})", "11"), 200);
    for (int i = 0; i < 10; ++i)
        backend.Send("GET /utils/time");
    EXPECT_EQ(save(R"({"b": 3})", "9"), 200); // the late one was refused as a whole
    EXPECT_EQ(save(R"({"a": 4})", "10"), 412);
    EXPECT_EQ(save(R"({"a": 2})", "11"), 200); // tried again after a lost answer
    const Value saved =
        backend.Ask("GET /profiles/{a}/" + player.profile, {}, player.session)[0]["properties"];
    EXPECT_EQ(saved["a"], Value(2));
    EXPECT_EQ(saved["b"], Value(3));
}

TEST(LocalFaults, PostponedAnswersAreFetchedStepByStep) {
    struct Case {
        const char *request, *body, *end;
    };
    constexpr Case CASES[] = {
        {"POST /relations", R"({"element_id": "1"})", R"([{"id")"},
        {"POST /inventory/modify", R"({"profile_id": "<profile>", "to_add": {"C_SOFT": 1}})",
         R"({"id")"},
        {"PUT /profiles", R"({"id": "<profile>", "name": "x"})", "/success"},
        {"POST /inventory/modify", R"({"profile_id": "<profile>", "to_remove": {"Gem": 1}})",
         "/invalid-operation/insufficient-funds"},
    };
    TestBackend backend;
    const Player player = backend.NewPlayer();
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.body);
        std::string body = c.body;
        if (const std::size_t place = body.find("<profile>"); place != std::string::npos)
            body.replace(place, 9, player.profile);
        (*backend).AddFault({FaultKind::ACCEPTED});
        const auto next = [&](const Response& answer) {
            return backend.Send("GET " + std::string(answer.Header("location")), {},
                                player.session);
        };
        const Response accepted = backend.Send(c.request, ParseJson(body), player.session);
        const Response pending = next(accepted), end = next(pending);
        EXPECT_EQ(ParseJson(pending.body)["status"], Value("pending"));
        const std::string status = ParseJson(end.body)["status"].Text();
        const std::string outcome = status == "error" ? end.body
                                    : c.end[0] == '/' ? std::string(end.Header("Location"))
                                                      : next(end).body;
        EXPECT_NE(outcome.find(c.end), std::string::npos) << outcome;
    }
}

} // namespace Kwy::LocalBackend

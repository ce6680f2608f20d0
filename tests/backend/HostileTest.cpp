#include "backend/TestClient.h"

#include "backend/client/FileStore.h"
#include "backend/client/Maintenance.h"
#include "backend/client/Masking.h"
#include "backend/client/PlatformRequest.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestBodies.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/Clan.h"
#include "backend/model/Errors.h"
#include "backend/model/LoginData.h"
#include "backend/model/Profile.h"
#include "base/Formats.h"

#include <gtest/gtest.h>

// A backend that answers whatever it likes.
namespace Larkvane::Orbitune::Services {
namespace {

using namespace ::Kwy;
using LocalBackend::Request, LocalBackend::Response;

struct HostileBackend : testing::Test {
    HostileBackend() { Registry::MaxAsyncPoolRequests.Set(3); }

    void LogIn() {
        Registry::SessionProvider().SetLoginData(std::make_shared<EmailPasswordLoginData>(
            "guest@example.com", PASSWORD, LocalBackend::APPLICATION));
    }

    static constexpr const char* PASSWORD = "correct horse";
    std::function<Response(const Request&)> answer;
    TestClient client{[this](const Request& request) { return answer(request); }};
    RunScope scope{client.run};
};

Response At(int status, std::string body, const char* location = nullptr) {
    Response response{status, {}, std::move(body)};
    if (location)
        response.headers.emplace_back("Location", location);
    return response;
}

} // namespace

TEST_F(HostileBackend, EveryOddAnswerEndsInATypedErrorWithASentence) {
    enum Kind { READ, CREATE, EDIT };
    struct Case {
        Kind kind;
        std::vector<Response> answers; // the last one again and again
        const char* sentence;
    };
    const char* const READY = R"({"status": "ready"})";
    const Case CASES[] = {
        {READ, {At(200, "")}, "Invalid JSON received: empty or null string received"},
        {READ, {At(200, "<html>")}, "Invalid JSON received: see inner exception"},
        {READ, {At(200, std::string(100'000, '['))}, "Invalid JSON received: see inner exception"},
        {READ, {At(200, "\xFF\xFE[\0]")}, "Invalid JSON received: see inner exception"},
        {READ, {At(200, "{}")}, "Unexpected single JSON object received. Expected JSON list"},
        {READ, {At(200, "null")}, "Unexpected server response"},
        {READ, {At(200, "[5]")}, "Unexpected server response"},
        {READ, {At(200, R"([{"created": "soon"}])")}, "Unexpected server response"},
        {READ, {At(200, R"([{"ord": 1e300}])")}, "Unexpected server response"},
        {READ, {At(200, "[]")}, "Undefined Object Exception Server returned empty list"},
        {READ, {At(302, "", "http://elsewhere.example.com/")}, "Invalid JSON received"},
        {READ, {At(400, "null")}, "Error information returned by server had incomplete structure"},
        {READ,
         {At(400, R"({"type": "/x", "title": 5, "status": 400})")},
         "Error information returned by server was incorrect"},
        {CREATE, {At(201, "[]")}, "Unexpected server response"},
        {CREATE, {At(201, R"({"members_count": -1})")}, "Unexpected server response"},
        {CREATE, {At(202, "")}, "Unexpected server response"},
        {CREATE, {At(202, "", "ftp://files.example.com/")}, "Unexpected server response"},
        {CREATE, {At(202, "", "http://[")}, "Unexpected server response"},
        {CREATE,
         {At(202, "", "/o"), At(200, READY, "file:///etc/passwd")},
         "Unexpected server response"},
        {CREATE,
         {At(202, "", "/o"), At(200, READY, "/new"), At(200, "[]")},
         "Unexpected server response"},
        {EDIT, {At(204, "")}, "Invalid JSON received: empty or null string received"},
        {EDIT,
         {At(202, "", "/o"), At(200, READY, "/SUCCESS")},
         "Invalid result location - /SUCCESS. Expected /success"},
        {EDIT, {At(202, "", "/o"), At(200, READY)}, "Unexpected server response"},
        {EDIT,
         {At(202, "", "/o"), At(200, R"({"status": "lost"})", "/o")},
         "Unexpected server response"},
        {EDIT,
         {At(202, "", "/o"), At(200, R"({"status": "pending"})", "/o")},
         "Maximum number of poll request was executed but operation is not yet completed."},
        {EDIT,
         {At(202, "", "/o"), At(200, R"({"status": "error", "error": "no"})")},
         "Dictionary was expected in `error` field of the async response entity"},
        {EDIT,
         {At(202, "", "/o"), At(200, R"({"status": "error", "error": {"type": "/x"}})")},
         "Error information returned by server had incomplete structure"},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.answers.back().body.substr(0, 100) + " expects " + c.sentence);
        std::size_t asked = 0;
        answer = [&](const Request&) { return c.answers[std::min(asked++, c.answers.size() - 1)]; };
        const auto check = [&](const auto& request) {
            const ErrorPtr error = client.Refusal(request);
            EXPECT_TRUE(request->IsFinished());
            ASSERT_NE(error, nullptr);
            EXPECT_TRUE(error->Message().starts_with(c.sentence)) << error->Message();
        };
        if (c.kind == READ)
            check(Registry::ProfileRequestFactory().PrepareGetProfileRequest("p"));
        else if (c.kind == CREATE)
            check(Registry::ClanRequestFactory().PrepareCreateClanRequest({"p", "n", "t", "d"}));
        else
            check(Registry::MessageRequestFactory().PrepareDeleteMessageRequest("m"));
    }
}

TEST_F(HostileBackend, ASessionWithoutAnIdIsNone) {
    LogIn();
    answer = [](const Request& request) {
        return request.method == "POST" ? At(201, "{}") : At(403, "{}");
    };
    EXPECT_NE(client.Refusal(Registry::ProfileRequestFactory().PrepareGetProfileRequest("p")),
              nullptr);
    EXPECT_FALSE(Registry::SessionProvider().IsSessionValid());
    EXPECT_TRUE(IsA<ProtocolBrokenException>(Registry::SessionProvider().SessionCreationError()));
}

// A server may repeat what it was sent, and errors go into logs.
TEST_F(HostileBackend, SecretsThatTheServerRepeatsStandInNoErrorText) {
    LogIn();
    constexpr const char* SESSION = "5e55105e55105e55105e55105e551055";
    answer = [&](const Request& request) {
        if (request.method == "POST")
            return At(201, std::string(R"({"id": ")") + SESSION + R"("})");
        const std::string heard = std::string(request.Header("Authorization")) + " " + PASSWORD;
        return At(404,
                  WriteJson(LocalBackend::Object(
                      {{"type", "/x"}, {"title", heard}, {"status", 404}, {"details", heard}})));
    };
    const ErrorPtr error =
        client.Refusal(Registry::ProfileRequestFactory().PrepareGetProfileRequest("p"));
    EXPECT_EQ(error->FullText(), "*** *** *** ***");

    // Also once somebody else has logged in.
    answer = [&](const Request& request) {
        return At(200, "[{\"created\": 5, \"heard\": \"" +
                           std::string(request.Header("Authorization")) + "\"}]");
    };
    const ErrorPtr late =
        client.Refusal(Registry::ProfileRequestFactory().PrepareGetProfileRequest("p"));
    answer = [](const Request&) { return At(201, R"({"id": "another"})"); };
    client.Run(Registry::SessionProvider().CreateSession());
    EXPECT_NE(late->FullText().find("\"heard\": \"***\""), std::string::npos) << late->FullText();
}

TEST_F(HostileBackend, AnAbortedCreationStopsAskingForItsOutcome) {
    Registry::MaxAsyncPoolRequests.Set(2000);
    answer = [](const Request& request) {
        return request.method == "POST" ? At(202, "", "/o")
                                        : At(200, R"({"status": "pending"})", "/o");
    };
    const auto clan = Registry::ClanRequestFactory().PrepareCreateClanRequest({"p", "n", "t", "d"});
    TaskHandle handle;
    App::Current().Runner().Start(handle, clan->Send());
    for (int i = 0; i < 20; ++i)
        client.Frame(0.5);
    const std::size_t asked = client.Sent().size();
    EXPECT_GT(asked, 3u);
    ErrorPtr heard;
    std::dynamic_pointer_cast<RequestCore>(clan)->abortRequested.push_back(
        [&] { heard = clan->Error(); });
    clan->Abort();
    EXPECT_TRUE(IsA<RequestAbortedException>(heard));
    EXPECT_TRUE(IsA<RequestAbortedException>(clan->Error()));
    for (int i = 0; i < 20; ++i)
        client.Frame(0.5);
    EXPECT_FALSE(handle.IsRunning());
    EXPECT_EQ(client.Sent().size(), asked);
    EXPECT_TRUE(IsA<RequestAbortedException>(clan->Error()));
}

// That an old session is refused says nothing about the one that has replaced it.
TEST_F(HostileBackend, ALateRefusalOfAnOldSessionIsTriedAgain) {
    LogIn();
    int sessions = 0;
    answer = [&](const Request& request) {
        if (request.target == "/sessions")
            return At(201, R"({"id": "session-)" + std::to_string(++sessions) + "\"}");
        if (request.target.starts_with("/sessions/"))
            return At(200, R"([{"id": "session-2"}])");
        if (request.Header("Authorization") == "session-2")
            return At(200, R"([{"id": "p"}])");
        Response refusal = At(403, R"({"type": "/illegal-access", "title": "", "status": 403})");
        refusal.delaySeconds = 3;
        return refusal;
    };
    const auto profile = Registry::ProfileRequestFactory().PrepareGetProfileRequest("p");
    TaskHandle handle;
    App::Current().Runner().Start(handle, profile->Send());
    client.Frame(0.5);
    client.Frame(0.5);
    client.Run(Registry::SessionProvider().CreateSession());
    for (int i = 0; i < 100; ++i)
        client.Frame(0.1);
    EXPECT_TRUE(profile->IsFinished());
    EXPECT_EQ(profile->Error(), nullptr) << profile->Error()->FullText();
}

// Else a player who changes accounts could fall back into the old one.
TEST_F(HostileBackend, ALoginCountsOnlyForTheAccountThatItWasAskedFor) {
    answer = [](const Request& request) {
        const bool isOld = request.body.find("old@example.com") != std::string::npos;
        Response session = At(201, isOld ? R"({"id": "old"})" : R"({"id": "new"})");
        session.delaySeconds = isOld ? 3 : 0;
        return session;
    };
    auto& sessions = Registry::SessionProvider();
    const auto logIn = [&](const char* address) {
        sessions.SetLoginData(
            std::make_shared<EmailPasswordLoginData>(address, PASSWORD, LocalBackend::APPLICATION));
        TaskHandle login;
        App::Current().Runner().Start(login, sessions.CreateSession());
        return login;
    };
    const TaskHandle late = logIn("old@example.com");
    client.Frame(0.5);
    logIn("new@example.com");
    while (late.IsRunning())
        client.Frame(0.5);
    ASSERT_NE(sessions.Session(), nullptr);
    EXPECT_EQ(sessions.Session()->Id, "new");
}

TEST_F(HostileBackend, TheClientMayBeConfiguredAnewWhileItAsks) {
    answer = [](const Request&) { return At(200, "{}"); };
    LogIn();
    Component& runner = App::Current().Runner();
    TaskHandle login, maintenance;
    runner.Start(login, Registry::SessionProvider().CreateSession());
    runner.Start(maintenance, Registry::ServerMaintenance().GetInfo());
    Registry::Configure("kwy2019", "");
    for (int i = 0; i < 20; ++i)
        client.Frame(0.5);
    EXPECT_FALSE(login.IsRunning() || maintenance.IsRunning());
    EXPECT_EQ(Registry::SessionProvider().SessionCreationError(), nullptr);
}

TEST_F(HostileBackend, NoRequestIsTriedWithoutHope) {
    struct Case {
        const char* name;
        Response answer;
        std::size_t tries;
        bool (*isExpected)(const ErrorPtr&);
    };
    const Case CASES[] = {
        {"no network: the login's tries are enough", At(0, ""), 6, IsA<ServerUnreachableException>},
        {"an endless answer", At(200, std::string(33 << 20, 'x')), 1, IsA<ProtocolBrokenException>},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.name);
        LogIn();
        client.Sent().clear();
        answer = [&](const Request&) { return c.answer; };
        const ErrorPtr error = client.Refusal(
            c.tries == 1 ? RequestPtr<>(Registry::UtilsRequestFactory().PrepareGetVersionRequest())
                         : Registry::ProfileRequestFactory().PrepareGetProfileRequest("p"));
        EXPECT_TRUE(c.isExpected(error)) << error->FullText();
        EXPECT_EQ(client.Sent().size(), c.tries);
    }
}

TEST_F(HostileBackend, ASessionStaysSecretOnItsWayThroughALocation) {
    constexpr const char* SESSION = "5e55105e55105e55105e55105e551055";
    Registry::PlatformURL.Set("https://127.0.0.1");
    for (const char* location : {"/made/1", "http://127.0.0.1/made/1"}) {
        SCOPED_TRACE(location);
        LogIn();
        client.Sent().clear();
        answer = [&](const Request& request) {
            if (request.method == "POST")
                return At(202, "", location);
            if (request.target == "/made/1")
                return At(200, R"({"status": "ready"})", "/made/2");
            return At(200, std::string(R"([{"id": ")") + SESSION +
                               R"(", "account_id": "a", "properties": 5}])");
        };
        client.Run(Registry::SessionProvider().CreateSession());
        const ErrorPtr error = Registry::SessionProvider().SessionCreationError();
        if (location[0] == '/') { // read, but its secrets appear in no report of the exchange
            ASSERT_NE(Registry::SessionProvider().Session(), nullptr);
            const auto handler =
                Registry::OrbituneRequestHandlerFactory().CreateHttpRequestHandler();
            handler->URL = "https://127.0.0.1/made/2";
            client.Run(handler->Send());
            EXPECT_EQ(MaskedExchange(*handler).responseBody.find(SESSION), std::string::npos);
        } else {
            EXPECT_TRUE(IsA<ProtocolBrokenException>(error));
            EXPECT_EQ(client.Sent().size(), 1u); // nothing was sent without encryption
        }
    }
}

TEST_F(HostileBackend, AnOddMaintenanceFileKeepsNobodyWaiting) {
    struct Case {
        Response answer;
        const char* sentence;
    };
    const Case CASES[] = {
        {At(0, ""), "no answer in time"},
        {At(404, ""), " "},
        {At(200, "[]"), "Unexpected JSON list received. Expected single JSON object got: []"},
        {At(200, "{}"), "Invalid structure"},
        {At(200, R"({"start": null, "end": ""})"), "Invalid date value"},
        {At(200, R"({"start": "now", "end": "later"})"), "Invalid date format"},
        {At(200, R"({"start": "2026-03-02", "end": "2026-03-02", "code": "x"})"),
         "Invalid code format"},
        {At(200, R"({"start": "2026-03-02", "end": "2026-03-02", "code": -1})"),
         "Invalid code value"},
        {At(200, "{\"start\": \"" + std::string(1 << 20, ' ') + "\"}"),
         "the maintenance file is too long"},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.sentence);
        answer = [&](const Request&) { return c.answer; };
        double waited = 0;
        client.onTime = [&](double seconds) { waited += seconds; };
        client.Run(Registry::ServerMaintenance().GetInfo());
        EXPECT_FALSE(Registry::ServerMaintenance().Info());
        ASSERT_NE(Registry::ServerMaintenance().Error(), nullptr);
        EXPECT_EQ(Registry::ServerMaintenance().Error()->Message(), c.sentence);
        EXPECT_LT(waited, 11);
    }
}

TEST_F(HostileBackend, AStartUpPackCannotStopTheGame) {
    struct Case {
        const char* checksum;
        std::string pack;
        const char* sentence; // none: it is read
    };
    const std::string bomb = "[\"" + std::string(40 << 20, ' ') + "\"]";
    const Case CASES[] = {
        {"5", MakeZip({{"items.json", "[]"}}), nullptr}, // no text: it is ignored
        {"\"ab\"", "no zip", ""},
        {"\"ab\"", MakeZip({{"items.json", "{}"}}), "Unexpected single JSON object received."},
        {"\"ab\"", MakeZip({{"items.json", "[{\"content\": null}]"}}), ""},
        {"\"ab\"", MakeZip({{"other.json", bomb}}), ""},
    };
    for (const Case& c : CASES) {
        SCOPED_TRACE(c.pack.substr(0, 60));
        answer = [&](const Request& request) {
            if (request.target == "/pack")
                return At(200, c.pack);
            return At(200, R"([{"path": "http://127.0.0.1:80/pack", "version": 1,
                                "properties": {"_checksum": )" +
                               std::string(c.checksum) + "}}]");
        };
        Resources::ResourcesInitializer catalogue(Registry::FileResourceRequestFactory.Shared(),
                                                  Registry::ExternalDownloadRequestFactory.Shared(),
                                                  Registry::ProtocolSerializer.Shared(), "http",
                                                  Registry::FileStore.Shared());
        client.Run(catalogue.Initialize());
        EXPECT_TRUE(catalogue.IsFinished());
        ASSERT_EQ(catalogue.IsSuccessful(), !c.sentence);
        if (c.sentence)
            EXPECT_TRUE(catalogue.Error()->Message().starts_with(c.sentence))
                << catalogue.Error()->Message();
    }
}

} // namespace Larkvane::Orbitune::Services

#include "backend/client/ErrorFactories.h"
#include "backend/client/Protocol.h"

#include <gtest/gtest.h>

namespace Larkvane::Orbitune {
namespace {

using ::Kwy::ErrorPtr, ::Kwy::IsA;

// A finished exchange.
struct Answer : IHttpRequestHandler {
    Answer(std::uint32_t status, std::string body) : status(status), body(std::move(body)) {}

    ::Kwy::Task Send() override { co_return; }
    void Abort() override {}
    float Progress() const override { return 1; }
    std::uint32_t ResponseStatusCode() const override { return status; }
    std::string ResponseConnectionErrorMessage() const override { return "no way there"; }
    std::string ResponseTextBody() const override { return body; }
    std::optional<std::string> ResponseBinaryBody() const override { return body; }
    std::optional<std::string> GetResponseHeader(std::string_view) const override { return {}; }

    std::uint32_t status;
    std::string body;
};

struct Case {
    std::uint32_t status;
    const char* body;
    bool (*isExpected)(const ErrorPtr&);
    const char* message;
    std::uint32_t statusOfError = 0; // 0: it has none
};

void Expect(const Case& c, const IExceptionFactory& factory) {
    SCOPED_TRACE(std::to_string(c.status) + " " + c.body);
    const ErrorPtr error = factory.FromResponse(std::make_shared<Answer>(c.status, c.body));
    ASSERT_NE(error, nullptr);
    EXPECT_TRUE(c.isExpected(error)) << error->FullText();
    EXPECT_EQ(error->Message(), c.message);
    const auto* http = dynamic_cast<const HttpException*>(error.get());
    EXPECT_EQ(http ? http->StatusCode : 0, c.statusOfError);
}

template <typename T, typename TNot>
bool IsOnly(const ErrorPtr& error) {
    return IsA<T>(error) && !IsA<TNot>(error);
}

} // namespace

TEST(BackendErrors, AreToldApartByWhatTheBackendSays) {
    const Case CASES[] = {
        {405, R"({"type": "/invalid-operation/insufficient-funds", "title": "No", "status": 405,
                  "details": "coins"})",
         IsOnly<InvalidOperationException, LimitReachedException>, "No coins", 405},
        {403, R"({"type": "/illegal-access/session", "title": "No", "status": 403})",
         IsA<IllegalAccessException>, "No ", 403},
        // Some errors don't belong to the family that their type names.
        {405, R"({"type": "/invalid-operation/no-rewards", "title": "No", "status": 405})",
         IsOnly<NoRewardsException, InvalidOperationException>, "No ", 405},
        // A known type has its own status; an unknown one goes by what the body says.
        {500, R"({"type": "/busy-error", "title": "No", "status": 500})",
         IsA<ServerIsBusyException>, "No ", 503},
        {500, R"({"type": "/invalid-operation/new", "title": "No", "status": "405"})",
         IsA<InvalidOperationException>, "No ", 405},
        {414, R"({"type": "/invalid-operation/uri-too-large", "title": "No", "status": 414})",
         IsA<InternalServerError>, "No ", 414},
        {500, R"({"type": "/x", "title": "No", "status": 499})", IsA<RequestAbortedException>,
         "Request was aborted by user action. ", 499},
        // What is no error body
        {500, R"({"type": "/x", "status": 405})", IsA<ProtocolBrokenException>,
         "Error information returned by server had incomplete structure"},
        {500, "null", IsA<ProtocolBrokenException>,
         "Error information returned by server had incomplete structure"},
        {500, R"({"type": "/x", "title": 5, "status": 405})", IsA<ProtocolBrokenException>,
         "Error information returned by server was incorrect"},
        {500, R"({"type": "/x", "title": "No", "status": -1})", IsA<ProtocolBrokenException>,
         "Error information returned by server was incorrect"},
        {413, "<html>", IsA<BodyTooLargeException>, "Body too large ", 413},
        {502, "<html>", IsA<ProtocolBrokenException>, "Invalid JSON received: see inner exception"},
        {0, "", IsA<ServerUnreachableException>, "no way there"},
    };
    const PlatformExceptionFactory factory(std::make_shared<Protocol::JSONProtocolSerializer>());
    for (const Case& c : CASES)
        Expect(c, factory);
}

TEST(BackendErrors, OfDownloadsGoByTheStatusAlone) {
    const Case CASES[] = {
        {0, "", IsA<ServerUnreachableException>, "no way there"},
        {404, "{}", IsA<UndefinedObjectException>, " ", 404},
        {401, "", IsOnly<ClientError, PlatformException>, "the server answered 401", 401},
        {503, R"({"type": "/busy-error"})", IsA<InternalServerError>, " ", 503},
    };
    for (const Case& c : CASES)
        Expect(c, HttpExceptionFactory());
}

} // namespace Larkvane::Orbitune

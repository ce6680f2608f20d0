#include "backend/client/Masking.h"

#include "backend/client/IHttpRequestHandler.h"
#include "backend/client/Registry.h"
#include "backend/client/SessionProvider.h"
#include "backend/model/Accounts.h"
#include "backend/model/LoginData.h"
#include "base/Texts.h"
#include "base/Value.h"

#include <vector>

namespace Larkvane::Orbitune {

using namespace ::Kwy;

namespace {

constexpr const char* MASK = "***";
constexpr std::string_view BLANKS = " \t\r\n";

// Replaces the text that follows a key, as JSON writes it. Broken JSON is masked to its end: better
// too much than a password.
void MaskKey(std::string& text, std::string_view key) {
    const std::string quoted = '"' + std::string(key) + '"';
    for (std::size_t at = text.find(quoted); at != std::string::npos; at = text.find(quoted, at)) {
        at += quoted.size();
        std::size_t begin = text.find_first_not_of(BLANKS, at);
        if (begin == std::string::npos || text[begin] != ':')
            continue;
        begin = text.find_first_not_of(BLANKS, begin + 1);
        if (begin == std::string::npos || text[begin] != '"')
            continue;
        std::size_t end = begin + 1;
        while (end < text.size() && text[end] != '"')
            end += text[end] == '\\' ? 2 : 1;
        end = std::min(end, text.size());
        text.replace(begin + 1, end - begin - 1, MASK);
        at = begin;
    }
}

void MaskSecret(std::string& text, const std::optional<std::string>& secret) {
    if (secret && !secret->empty())
        text = ReplaceAll(std::move(text), *secret, MASK);
}

bool IsAboutSessions(const std::string& url) {
    return url.find("/sessions") != std::string::npos;
}

// Recognises a session by its members, since one that took longer to make comes from an address of
// its own.
bool IsSession(const Value& object) {
    if (!object.Has("account_id") || !object["id"].IsText())
        return false;
    for (const auto& [key, value] : object.Pairs())
        if (key != "id" && key != "application_id" && key != "account_id" && key != "properties")
            return false;
    return true;
}

void MaskSessions(std::string& body) {
    if (body.find("account_id") == std::string::npos)
        return;
    try {
        const Value answer = ParseJson(body);
        for (const Value& object : answer.IsList() ? answer.Items() : std::vector{answer})
            if (IsSession(object))
                MaskSecret(body, object["id"].Text());
    } catch (const Error&) { // no JSON, so nothing that a session could be read from
    }
}

} // namespace

std::string Masked(std::string text) {
    MaskKey(text, "password");
    MaskKey(text, "access_token");
    if (!Services::Registry::IsConfigured())
        return text;
    const Services::ISessionProvider& sessions = Services::Registry::SessionProvider();
    if (const auto& session = sessions.Session())
        MaskSecret(text, session->Id);
    if (const auto& login = sessions.LoginData())
        for (const std::optional<std::string>& secret : login->Secrets())
            MaskSecret(text, secret);
    return text;
}

MaskedExchange::MaskedExchange(const IHttpRequestHandler& handler)
    : url(Masked(handler.URL)), requestBody(Masked(handler.RequestTextBody.value_or(""))),
      responseBody(Masked(handler.ResponseTextBody())) {
    HttpHeaderCollection shown = handler.RequestHeaders;
    if (std::string* session = shown.Find(HttpConstants::AuthorizationHeader)) {
        // This session may no longer be the current one, which Masked has removed.
        for (std::string* text : {&url, &requestBody, &responseBody})
            MaskSecret(*text, *session);
        *session = MASK;
    }
    headers = Masked(shown.ToString());
    MaskSessions(responseBody);
    if (!IsAboutSessions(url))
        return;
    MaskKey(responseBody, "id");
    if (handler.Method == &HttpMethods::GET)
        url.replace(url.rfind('/') + 1, std::string::npos, MASK);
}

} // namespace Larkvane::Orbitune

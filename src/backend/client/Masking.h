#pragma once

#include <string>

namespace Larkvane::Orbitune {

class IHttpRequestHandler;

// A text for logs and error messages: passwords, access tokens and the current session's id are
// replaced by "***", wherever they are.
std::string Masked(std::string text);

// An exchange in the same way. Here also the id of a session is known by its place: in the address
// of a session, and in the answer that brings it.
struct MaskedExchange {
    explicit MaskedExchange(const IHttpRequestHandler& handler);
    std::string url, headers, requestBody, responseBody;
};

} // namespace Larkvane::Orbitune

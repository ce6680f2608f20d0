#pragma once

#include <string>

namespace Larkvane::Orbitune {

class IHttpRequestHandler;

// A text for logs and error messages. "***" replaces passwords and access tokens that are in JSON,
// and the secrets of the current login and session wherever they are.
std::string Masked(std::string text);

// An exchange in the same way. Here also the id of a session is known by its place: in the address
// of a session, and in the answer that brings it.
struct MaskedExchange {
    explicit MaskedExchange(const IHttpRequestHandler& handler);
    std::string url, headers, requestBody, responseBody;
};

} // namespace Larkvane::Orbitune

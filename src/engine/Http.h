#pragma once

#include "engine/Ref.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy {

struct HttpRequest {
    std::string method = "GET";
    std::string address;                                      // http or https, absolute
    std::vector<std::pair<std::string, std::string>> headers; // a line break in one is refused
    std::optional<std::string> body;        // bytes; a POST without one still states length 0
    std::string contentType;                // none is sent when empty
    double timeLimit = 10;                  // seconds for the whole exchange; 0: none
    int redirects = 0;                      // followed at most, to http and https only
    std::size_t longestAnswer = 512u << 20; // bytes once unpacked; a longer one is an error
};

// A request that is under way, and its answer. Its owner checks it once a frame.
class HttpExchange {
public:
    virtual ~HttpExchange() = default;
    virtual bool IsFinished() const = 0;
    virtual void Abort() = 0;           // then it is finished, without an answer
    virtual float Progress() const = 0; // of the answer, 0 to 1; 0 while the total is unknown

    int status = 0;        // 0 without an answer
    std::string errorText; // why there is none
    bool timedOut = false, tooLong = false;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string bytes;

    // The first value, whatever the letter case of its name; none if absent.
    const std::string* Header(std::string_view name) const;
};

// Carries single exchanges; retries, sessions and logs are built on top. The answer never comes
// within the call, but in a later frame.
class Http {
public:
    virtual ~Http() = default;
    virtual std::shared_ptr<HttpExchange> Send(HttpRequest request) = 0;
    virtual void RunFrame() {} // called by the engine: moves all exchanges on
    // Sleeps until more data has come, but at most so many seconds. Returns at once if no request
    // is under way.
    virtual void AwaitAnswer(double) {}
};

} // namespace Kwy

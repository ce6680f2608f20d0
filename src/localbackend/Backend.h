#pragma once

#include "base/Dates.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy {
class Random;
}

// The stand-in for the game's backend: accounts, profiles, inventories, boards, clans and messages
// in one SQLite file on this machine. It speaks the backend's protocol and shares only base/ with
// the game, so that a real server can take its place.
namespace Kwy::LocalBackend {

using Headers = std::vector<std::pair<std::string, std::string>>;

struct Request {
    std::string method; // "GET", "POST", "PUT", "DELETE"
    std::string target; // path and query as sent, still percent-encoded
    Headers headers;
    std::string body;

    std::string_view Header(std::string_view name) const; // letter case ignored; empty when absent
};

struct Response {
    int status = 0; // 0: the answer never arrives
    Headers headers;
    std::string body;
    double delaySeconds = 0; // how long the caller holds it back

    std::string_view Header(std::string_view name) const;
};

struct Options {
    std::string database;       // the file; empty keeps all in memory
    std::string content;        // the folder that tools/pack.py filled; empty serves no files
    std::string applicationKey; // the {application} in paths
    std::string language;       // of computer players in their chats, "French"; else English
    // How often a password is hashed. Tests that log in a lot take 1.
    int passwordRounds = 20'000;
    // UTC now; none is the clock of the machine. Called once a request, from its thread.
    std::function<DateTime()> clock;
    // Feeds all ids but those of sessions. A simulation keeps one across restarts; none is seeded
    // by the system.
    std::shared_ptr<Random> random;
};

// What goes wrong on the way to a server and back.
enum class FaultKind {
    REQUEST_LOST,   // nothing happens, no answer
    ANSWER_LOST,    // it takes effect, no answer
    DELAY,          // the answer comes `seconds` later
    REPEAT,         // the request arrives twice; the second answer counts
    BUSY,           // 503 with an error body, nothing happens
    HTML_PAGE,      // 502 with a page of a proxy, nothing happens
    SESSIONS_ENDED, // all sessions end, then the request is answered
    ACCEPTED,       // 202: it takes effect, and the client must ask for the outcome
    LATE,           // no answer, and it arrives after the next requests
};

struct Fault {
    FaultKind kind = FaultKind::BUSY;
    int calls = 1;        // how many requests it strikes
    std::string path;     // only requests whose path begins so
    double seconds = 0.5; // for DELAY
};

class Backend {
public:
    explicit Backend(Options options); // an Error when the file cannot be opened
    ~Backend();
    Backend(const Backend&) = delete;
    Backend& operator=(const Backend&) = delete;

    // Answers one request, from any thread. Never throws but for Killed, in simulations.
    Response Handle(const Request& request);

    bool IsNew() const; // it began without data: no file and no copy could be read

    // Faults strike in the order in which they were added, one a request.
    void AddFault(Fault fault);
    void ClearFaults();

    // Dies at the given step from now: each change and each commit has one step before and one
    // after it. 0 is the next step, below 0 never.
    void KillAtStep(int step);
    std::int64_t Steps() const; // how many there were so far

    // What "/maintenance/NAME.json" says, for any name; without a call a window long past.
    void SetMaintenance(DateTime begin, DateTime end);

    // For the stand-ins of the store and of the social networks. An access token is
    // Sign("facebook/USER ID"); a receipt is an id of the purchase, a point, and
    // Sign("PRODUCT ID/that id").
    std::string Sign(std::string_view text) const;

private:
    struct Data;
    std::unique_ptr<Data> data;
};

} // namespace Kwy::LocalBackend

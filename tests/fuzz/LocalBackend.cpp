// Requests to the local backend, each line of the input one: "POST /clans {...}". Whatever comes
// must end in an answer that is no mistake of ours.
#include "localbackend/Backend.h"

#include "base/Errors.h"
#include "base/Texts.h"
#include "base/Value.h"

using namespace Kwy;
using namespace Kwy::LocalBackend;

constexpr const char* KEY = "0123456789abcdef0123456789abcdef";

struct Player {
    Player() : backend({.applicationKey = KEY, .passwordRounds = 1}) {
        const Value account = ParseJson(Ask("POST", "/accounts/tmp", {}).body);
        session =
            ParseJson(Ask("POST", "/sessions",
                          WriteJson(Value::Object({{"email_address", account["email_address"]},
                                                   {"password", account["password"]},
                                                   {"application_id", KEY}})))
                          .body)["id"]
                .Text();
        profile = ParseJson(Ask("POST", "/profiles", "{}").body)["id"].Text();
    }

    Response Ask(const std::string& method, const std::string& target, const std::string& body) {
        return backend.Handle({method, target, {{"Authorization", session}}, body});
    }

    Backend backend;
    std::string session, profile;
};

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static Player player;
    const std::string input(reinterpret_cast<const char*>(data), size);
    for (std::string line : Split(input, '\n')) {
        line = ReplaceAll(ReplaceAll(line, "{a}", KEY), "{p}", player.profile);
        const std::size_t first = std::min(line.find(' '), line.size());
        const std::size_t second = std::min(line.find(' ', first + 1), line.size());
        const Response answer =
            player.Ask(line.substr(0, first),
                       line.substr(std::min(first + 1, line.size()), second - first - 1),
                       line.substr(std::min(second + 1, line.size())));
        ASSERT(answer.status != 500, "The backend made a mistake");
        ASSERT(answer.body.empty() || answer.body[0] == '2' || !ParseJson(answer.body).IsNone(),
               "no JSON");
    }
    return 0;
}

#include "Figure.h"
#include "base/Clock.h"
#include "base/Value.h"
#include "localbackend/Backend.h"
#include "localbackend/TestBackend.h"

#include <fmt/format.h>

#include <filesystem>
#include <stdexcept>

namespace Kwy::LocalBackend {
namespace {

constexpr const char* KEY = "0123456789abcdef0123456789abcdef";
constexpr int PROPERTIES = 80, ITEMS = 150, ROUNDS = 300;

// What a player does most: reads and changes his inventory, looks for rivals, saves his profile.
class Crowd {
public:
    explicit Crowd(int players) : file(std::filesystem::temp_directory_path() / "kwy-bench.db") {
        DeleteDatabase(file);
        Options options;
        options.database = file;
        options.applicationKey = KEY;
        options.passwordRounds = 1;
        backend = std::make_unique<Backend>(std::move(options));
        Value properties = Value::Object(), items = Value::Object();
        for (int i = 0; i < PROPERTIES; ++i)
            properties.Set(fmt::format("Property{}", i), std::string(200, 'x'));
        for (int i = 0; i < ITEMS; ++i)
            items.Set(fmt::format("Item{}", i), 1000000);
        for (int i = 0; i < players; ++i) {
            const Value account = Ask("POST", "/accounts/tmp", {});
            session = Ask("POST", "/sessions",
                          Value::Object({{"email_address", account["email_address"]},
                                         {"password", account["password"]},
                                         {"application_id", KEY}}))["id"]
                          .Text();
            properties.Set("UniqueTeamName", fmt::format("Team {}", i));
            properties.Set("TeamRating", i);
            profile =
                Ask("POST", "/profiles", Value::Object({{"properties", properties}}))["id"].Text();
            Ask("POST", "/inventory/modify",
                Value::Object({{"profile_id", profile}, {"to_add", items}}));
        }
    }
    ~Crowd() {
        backend.reset(); // it copies its file when it ends
        DeleteDatabase(file);
    }

    double MedianMilliseconds() {
        std::vector<double> times;
        for (int i = 0; i < ROUNDS; ++i) {
            const std::string inventory = fmt::format("/profiles/{}/{}/inventory", KEY, profile);
            const std::string rivals = fmt::format("/profiles/{}?filter.TeamRating.b.Integer={},{}",
                                                   KEY, i % 1000, i % 1000 + 3);
            times.push_back(Measure("GET", inventory, {}));
            times.push_back(Measure("GET", rivals, {}));
            times.push_back(
                Measure("PUT", "/profiles",
                        Value::Object(
                            {{"id", profile}, {"properties", Value::Object({{"Property7", i}})}})));
            times.push_back(Measure("POST", "/inventory/modify",
                                    Value::Object({{"profile_id", profile},
                                                   {"to_remove", Value::Object({{"Item3", 1}})}})));
        }
        return Median(std::move(times));
    }

private:
    Response Send(const std::string& method, const std::string& target, const Value& body) {
        return backend->Handle(
            {method, target, {{"Authorization", session}}, body.IsNone() ? "" : WriteJson(body)});
    }

    Value Ask(const std::string& method, const std::string& target, const Value& body) {
        const Response answer = Send(method, target, body);
        if (answer.status >= 300)
            throw std::runtime_error(method + " " + target + ": " + answer.body);
        return ParseJson(answer.body);
    }

    double Measure(const std::string& method, const std::string& target, const Value& body) {
        const double begin = MeasuredSeconds();
        Send(method, target, body);
        return (MeasuredSeconds() - begin) * 1000;
    }

    std::filesystem::path file;
    std::unique_ptr<Backend> backend;
    std::string session, profile;
};

} // namespace

FIGURE("local backend, request with 1 player", "ms") {
    return Crowd(1).MedianMilliseconds();
}

FIGURE("local backend, request with 1000 players", "ms") {
    return Crowd(1000).MedianMilliseconds();
}

} // namespace Kwy::LocalBackend

#pragma once

#include "TestSeed.h"

#include "base/Random.h"
#include "base/Value.h"
#include "localbackend/Backend.h"

#include <memory>
#include <string>
#include <vector>

namespace Kwy::LocalBackend {

inline const std::string APPLICATION = "0123456789abcdef0123456789abcdef";

struct Player {
    std::string account, email, password, session, profile;
};

// Serves this folder and hashes passwords quickly.
Options TestOptions(std::string content);

constexpr int RIDERS_IN_CATALOGUE = 80; // a new player owns the first six

// A backend with a small catalogue, on a clock that the test moves.
class TestBackend {
public:
    // Without a file all stays in memory; without computers nobody is there but the test's players.
    explicit TestBackend(std::string database = "", bool computers = false);
    ~TestBackend();

    static std::string Content(bool computers = false); // its folder

    // "GET /profiles/{a}" and so on: {a} becomes the application key.
    Response Send(const std::string& request, const Value& body = {},
                  const std::string& session = "", const std::string& requestId = "");
    // The answer's JSON; the test fails unless the status is 200 or 201.
    Value Ask(const std::string& request, const Value& body = {}, const std::string& session = "",
              const std::string& requestId = "");

    Player NewPlayer();                      // with account, session and profile
    std::string LogIn(const Player& player); // gives a new session
    std::int64_t Owns(const Player& player, const std::string& item);

    void Restart(); // as after the death of the process
    Backend& operator*() { return *backend; }

    DateTime now = DateTime::From({2026, 3, 2, 12}, DateKind::UTC);
    std::string language; // from the next start on

private:
    // With KWY_RECORD=FOLDER, the requests to each backend are written there, as seeds for
    // fuzz_LocalBackend.
    void Record(const std::string& request, const Value& body, const Response& answer);

    std::string database, recorded, lastId;
    std::vector<std::string> profiles;
    bool computers;
    std::shared_ptr<Random> random = std::make_shared<Random>(1 + TestSeed());
    std::unique_ptr<Backend> backend;
};

Value Object(std::vector<Value::Pair> pairs);
// With its journal and its copy, or the next database would begin with these.
void DeleteDatabase(const std::string& file);
std::string TypeOf(const Response& refusal); // "/illegal-access"
std::string IdIn(const Response& answer);    // of an object, or of the first one in a list

} // namespace Kwy::LocalBackend

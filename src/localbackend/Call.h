#pragma once

#include "base/Database.h"
#include "base/Dates.h"
#include "base/Value.h"
#include "localbackend/ObjectText.h"
#include "localbackend/Query.h"
#include "localbackend/Refusal.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy {
class Random;
}

namespace Kwy::LocalBackend {

class Catalogue;
class Signer;

// One request on its way through the backend: what it asks, who asks, and what it may use. An
// operation takes the call and gives the JSON text of its answer, or throws a Refusal.
struct Call {
    Database& db;
    Catalogue& catalogue;
    const Signer& signer;
    Random& random;
    const std::string& applicationKey;
    int passwordRounds;
    DateTime now;
    std::string address; // of this backend as the caller knows it, "http://127.0.0.1:4711"

    std::vector<std::pair<std::string_view, std::string>> path; // what stands for names in braces
    Query query;
    Value body;
    std::int64_t saveNumber = 0; // of a change to properties; 0 without one

    std::string session, account; // empty without a session
    std::string profile;          // the account's; empty until there is one

    const std::string& Path(std::string_view name) const;
    // A text of the body that must be there and say something.
    const std::string& Text(std::string_view key) const;

    std::string NewId() const; // 32 hexadecimal digits
    // For lists that only their owner sees: a filter on somebody else's profile is refused.
    void OnlyOwn(std::string_view filter) const;
};

// The answer to changes that have nothing to tell.
inline const std::string YES = "true";

} // namespace Kwy::LocalBackend

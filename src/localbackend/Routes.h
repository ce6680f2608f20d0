#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

enum class Success {
    SHOWN,      // 200
    DONE,       // 200, for changes and deletions
    CREATED,    // 201; read again, it stands in a list
    CREATED_ONE // 201; read again, it stands alone
};

constexpr bool IsCreation(Success success) {
    return success == Success::CREATED || success == Success::CREATED_ONE;
}

inline constexpr std::string_view EVERYBODY = "everybody", EVERY_SESSION = "session";

struct Route {
    std::string_view method;
    std::string_view path; // "{application}" must be our key, other names in braces take any text
    // Who may call: one of the two above, else only the player whose profile id stands under that
    // name in the path or the body.
    std::string_view who;
    Success success;
    std::string (*operation)(Call&);
};

using PathNames = std::vector<std::pair<std::string_view, std::string>>;

// Null when there is none; fills in what stands for the names in braces.
const Route* FindRoute(std::string_view method, std::string_view path,
                       std::string_view applicationKey, PathNames& names);

} // namespace Kwy::LocalBackend

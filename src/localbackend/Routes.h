#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Kwy::LocalBackend {

struct Call;

enum class Success {
    SHOWN,      // 200
    DONE,       // 200, for changes and deletions
    CREATED,    // 201; read again, it is in a list
    CREATED_ONE // 201; read again, it stands alone
};
using enum Success;

constexpr bool IsCreation(Success success) {
    return success == Success::CREATED || success == Success::CREATED_ONE;
}

inline constexpr std::string_view EVERYBODY = "everybody", EVERY_SESSION = "session";

struct Route {
    std::string_view method;
    std::string_view path; // "{application}" must be our key, other names in braces take any text
    // Who may call: one of the two above, else only the player whose profile id is under that name
    // in the path or the body.
    std::string_view who;
    Success success;
    std::string (*operation)(Call&);
};

using PathNames = std::vector<std::pair<std::string_view, std::string>>;

// Each part of the backend says in its own source under which addresses it answers:
//
//     static const Routes VERSION_ROUTES{{"GET", "/version", EVERYBODY, SHOWN, ShowVersion}};
class Routes {
public:
    Routes(std::initializer_list<Route> routes); // the first that fits answers

    // Null when there is none; fills in what stands for the names in braces.
    static const Route* Find(std::string_view method, std::string_view path,
                             std::string_view applicationKey, PathNames& names);
};

} // namespace Kwy::LocalBackend

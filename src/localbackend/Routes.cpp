#include "localbackend/Routes.h"

#include "base/Formats.h"
#include "localbackend/Call.h"

#include <algorithm>

namespace Kwy::LocalBackend {

namespace {

std::vector<Route>& All() {
    static std::vector<Route> routes;
    return routes;
}

std::string_view TakePiece(std::string_view& path) {
    path.remove_prefix(std::min(path.size(), std::size_t(1)));
    const std::string_view piece = path.substr(0, path.find('/'));
    path.remove_prefix(piece.size());
    return piece;
}

bool Fits(std::string_view pattern, std::string_view path, std::string_view applicationKey,
          PathNames& names) {
    names.clear();
    while (!pattern.empty() && !path.empty()) {
        const std::string_view wanted = TakePiece(pattern), given = TakePiece(path);
        if (wanted.empty() || wanted.front() != '{') {
            if (wanted != given)
                return false;
            continue;
        }
        const std::string_view name = wanted.substr(1, wanted.size() - 2);
        if (given.empty() || (name == "application" && given != applicationKey))
            return false;
        names.emplace_back(name, PercentDecode(given));
    }
    return pattern.empty() && path.empty();
}

} // namespace

Routes::Routes(std::initializer_list<Route> routes) {
    All().insert(All().end(), routes);
}

const Route* Routes::Find(std::string_view method, std::string_view path,
                          std::string_view applicationKey, PathNames& names) {
    for (const Route& route : All())
        if (route.method == method && Fits(route.path, path, applicationKey, names))
            return &route;
    return nullptr;
}

static std::string ShowVersion(Call&) {
    return ObjectText().Add("API_VERSION", "3.3.5").Add("GIT_COMMIT", "local").Text();
}

// The one operation whose answer is no JSON: the date has no quotation marks.
static std::string ShowTime(Call& call) {
    return WireDate(call.now);
}

static const Routes VERSION_ROUTES{
    {"GET", "/version", EVERYBODY, SHOWN, ShowVersion},
    {"GET", "/utils/time", EVERYBODY, SHOWN, ShowTime},
};

} // namespace Kwy::LocalBackend

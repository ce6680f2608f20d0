#include "localbackend/Routes.h"

#include "base/Formats.h"
#include "localbackend/Call.h"
#include "localbackend/Operations.h"

#include <algorithm>

namespace Kwy::LocalBackend {

namespace {

using enum Success;

// The first that fits answers, so "cvc" stands before any profile.
constexpr Route ROUTES[] = {
    {"POST", "/accounts/tmp", "-", CREATED, CreateGuest},
    {"PUT", "/accounts", "session", DONE, ChangeAccount},
    {"GET", "/accounts/oauth", "session", SHOWN, ListLinks},
    {"POST", "/accounts/oauth/mobile", "session", CREATED, LinkIdentity},
    {"DELETE", "/accounts/oauth/{application}/{provider}", "session", DONE, UnlinkIdentity},
    {"POST", "/sessions", "-", CREATED, LogIn},
    {"GET", "/sessions/{application}/{id}", "session", SHOWN, ShowSession},

    {"POST", "/profiles", "session", CREATED, CreateProfile},
    {"GET", "/profiles/{application}/{id}", "session", SHOWN, ShowProfile},
    {"GET", "/profiles/{application}", "session", SHOWN, ListProfiles},
    {"PUT", "/profiles", "id", DONE, ChangeProfile},

    {"POST", "/relations", "session", CREATED, CreateElement},
    {"GET", "/relations/{relation}", "session", SHOWN, ListElements},
    {"PUT", "/relations", "session", DONE, ChangeElement},
    {"DELETE", "/relations/{relation}", "session", DONE, DeleteElement},

    {"GET", "/profiles/{application}/{profile}/inventory", "profile", SHOWN, ShowInventory},
    {"POST", "/inventory/refresh", "profile_id", CREATED_ONE, RefreshInventory},
    {"POST", "/inventory/modify", "profile_id", CREATED_ONE, ModifyInventory},

    {"POST", "/transactions/buy", "profile_id", CREATED, Buy},
    {"POST", "/iap/{store}/start", "profile_id", CREATED, StartStorePurchase},
    {"POST", "/iap/{store}/purchase", "session", CREATED, CompleteStorePurchase},
    {"GET", "/transactions/{application}", "session", SHOWN, ListTransactions},

    {"POST", "/upgrades/start", "profile_id", CREATED, StartUpgrade},
    {"POST", "/upgrades/finish", "session", CREATED, FinishUpgrade},
    {"POST", "/upgrades/speedup", "session", CREATED, SpeedUpUpgrade},
    {"GET", "/upgrades/{application}", "session", SHOWN, ListUpgrades},

    {"GET", "/resources/{application}/{label}", "-", SHOWN, ShowResource},
    {"GET", "/resources/{application}", "session", SHOWN, ListResources},

    {"GET", "/leaderboards/{application}", "session", SHOWN, ListBoards},
    {"POST", "/scores", "profile_id", CREATED, SubmitScore},
    {"GET", "/scores/{application}/{board}/{profile}", "session", SHOWN, ShowScore},
    {"GET", "/scores/{application}/{board}", "session", SHOWN, ListScores},

    {"GET", "/leagues/{application}/{profile}/players_league", "session", SHOWN, ShowLeague},
    {"POST", "/leagues", "profile_id", CREATED, ChangeLeagueScore},
    {"GET", "/leagues/{application}/{profile}", "session", SHOWN, ListGroup},

    {"POST", "/clans", "profile_id", CREATED, FoundClan},
    {"GET", "/clans/{application}/cvc", "session", SHOWN, ListClanScores},
    {"GET", "/clans/{application}/{profile}", "session", SHOWN, ShowClanOf},
    {"GET", "/clans/{application}", "session", SHOWN, ListClans},
    {"GET", "/clans/{application}/{clan}/members", "session", SHOWN, ListMembers},
    {"POST", "/clans/{application}/{clan}/members", "profile_id", DONE, JoinClan},
    {"DELETE", "/clans/{application}/{clan}/members/{profile}", "session", DONE, LeaveClan},
    {"POST", "/clans/{clan}/change_owner", "session", DONE, HandOverClan},

    {"POST", "/messages", "sender", CREATED, SendMessage},
    {"GET", "/messages/{application}", "session", SHOWN, ListMessages},
    {"DELETE", "/messages/{message}", "session", DONE, DeleteMessage},
    {"POST", "/messages/{application}/{message}/claim", "profile_id", DONE, ClaimMessage},

    {"GET", "/version", "-", SHOWN, ShowVersion},
    {"GET", "/utils/time", "-", SHOWN, ShowTime},
};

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

const Route* FindRoute(std::string_view method, std::string_view path,
                       std::string_view applicationKey, PathNames& names) {
    for (const Route& route : ROUTES)
        if (route.method == method && Fits(route.path, path, applicationKey, names))
            return &route;
    return nullptr;
}

std::string ShowVersion(Call&) {
    return ObjectText().Add("API_VERSION", "3.3.5").Add("GIT_COMMIT", "local").Text();
}

// The one answer that is no JSON: the date stands there without quotation marks.
std::string ShowTime(Call& call) {
    return WireDate(call.now);
}

} // namespace Kwy::LocalBackend

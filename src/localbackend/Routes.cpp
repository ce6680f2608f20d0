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
    {"POST", "/accounts/tmp", EVERYBODY, CREATED, CreateGuest},
    {"PUT", "/accounts", EVERY_SESSION, DONE, ChangeAccount},
    {"GET", "/accounts/oauth", EVERY_SESSION, SHOWN, ListLinks},
    {"POST", "/accounts/oauth/mobile", EVERY_SESSION, CREATED, LinkIdentity},
    {"DELETE", "/accounts/oauth/{application}/{provider}", EVERY_SESSION, DONE, UnlinkIdentity},
    {"POST", "/sessions", EVERYBODY, CREATED, LogIn},
    {"GET", "/sessions/{application}/{id}", EVERY_SESSION, SHOWN, ShowSession},

    {"POST", "/profiles", EVERY_SESSION, CREATED, CreateProfile},
    {"GET", "/profiles/{application}/{id}", EVERY_SESSION, SHOWN, ShowProfile},
    {"GET", "/profiles/{application}", EVERY_SESSION, SHOWN, ListProfiles},
    {"PUT", "/profiles", "id", DONE, ChangeProfile},

    {"POST", "/relations", EVERY_SESSION, CREATED, CreateElement},
    {"GET", "/relations/{relation}", EVERY_SESSION, SHOWN, ListElements},
    {"PUT", "/relations", EVERY_SESSION, DONE, ChangeElement},
    {"DELETE", "/relations/{relation}", EVERY_SESSION, DONE, DeleteElement},

    {"GET", "/profiles/{application}/{profile}/inventory", "profile", SHOWN, ShowInventory},
    {"POST", "/inventory/refresh", "profile_id", CREATED_ONE, RefreshInventory},
    {"POST", "/inventory/modify", "profile_id", CREATED_ONE, ModifyInventory},

    {"POST", "/transactions/buy", "profile_id", CREATED, Buy},
    {"POST", "/iap/{store}/start", "profile_id", CREATED, StartStorePurchase},
    {"POST", "/iap/{store}/purchase", EVERY_SESSION, CREATED, CompleteStorePurchase},
    {"GET", "/transactions/{application}", EVERY_SESSION, SHOWN, ListTransactions},

    {"POST", "/upgrades/start", "profile_id", CREATED, StartUpgrade},
    {"POST", "/upgrades/finish", EVERY_SESSION, CREATED, FinishUpgrade},
    {"POST", "/upgrades/speedup", EVERY_SESSION, CREATED, SpeedUpUpgrade},
    {"GET", "/upgrades/{application}", EVERY_SESSION, SHOWN, ListUpgrades},

    {"GET", "/resources/{application}/{label}", EVERYBODY, SHOWN, ShowResource},
    {"GET", "/resources/{application}", EVERY_SESSION, SHOWN, ListResources},

    {"GET", "/leaderboards/{application}", EVERY_SESSION, SHOWN, ListBoards},
    {"POST", "/scores", "profile_id", CREATED, SubmitScore},
    {"GET", "/scores/{application}/{board}/{profile}", EVERY_SESSION, SHOWN, ShowScore},
    {"GET", "/scores/{application}/{board}", EVERY_SESSION, SHOWN, ListScores},

    {"GET", "/leagues/{application}/{profile}/players_league", EVERY_SESSION, SHOWN, ShowLeague},
    {"POST", "/leagues", "profile_id", CREATED, ChangeLeagueScore},
    {"GET", "/leagues/{application}/{profile}", EVERY_SESSION, SHOWN, ListGroup},

    {"POST", "/clans", "profile_id", CREATED, FoundClan},
    {"GET", "/clans/{application}/cvc", EVERY_SESSION, SHOWN, ListClanScores},
    {"GET", "/clans/{application}/{profile}", EVERY_SESSION, SHOWN, ShowClanOf},
    {"GET", "/clans/{application}", EVERY_SESSION, SHOWN, ListClans},
    {"GET", "/clans/{application}/{clan}/members", EVERY_SESSION, SHOWN, ListMembers},
    {"POST", "/clans/{application}/{clan}/members", "profile_id", DONE, JoinClan},
    {"DELETE", "/clans/{application}/{clan}/members/{profile}", EVERY_SESSION, DONE, LeaveClan},
    {"POST", "/clans/{clan}/change_owner", EVERY_SESSION, DONE, HandOverClan},

    {"POST", "/messages", "sender", CREATED, SendMessage},
    {"GET", "/messages/{application}", EVERY_SESSION, SHOWN, ListMessages},
    {"DELETE", "/messages/{message}", EVERY_SESSION, DONE, DeleteMessage},
    {"POST", "/messages/{application}/{message}/claim", "profile_id", DONE, ClaimMessage},

    {"GET", "/version", EVERYBODY, SHOWN, ShowVersion},
    {"GET", "/utils/time", EVERYBODY, SHOWN, ShowTime},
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

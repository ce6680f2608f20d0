#include "StartedGame.h"

#include "app/startup/BackendPlace.h"
#include "backend/TestClient.h"
#include "backend/model/ItemsCollection.h"
#include "base/Log.h"
#include "integration/AccountFlowManager.h"
#include "integration/MergeModal.h"
#include "localbackend/Backend.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "team/BikeManager.h"

#include <algorithm>
#include <cstdlib>
#include <map>

// Whatever happens to a start, the next one ends in the hub with everything that the player had. It
// may be cut off at any request, before the backend has heard of it or before the game has heard of
// the answer, and any file of the cache may be damaged.

namespace Kwy {

namespace {

// How many cuts a test makes, spread over the whole start. `KWY_CUTS=1000 ./check CutStart` makes
// all there are.
int MostCuts() {
    const char* const wanted = std::getenv("KWY_CUTS");
    return wanted ? std::atoi(wanted) : 6;
}

struct Belongings {
    std::map<std::string, std::uint32_t> items;
    std::vector<std::string> bikes;
    std::string teamName;
    bool operator==(const Belongings&) const = default;
};

class CutStart : public StartedGame {
public:
    explicit CutStart(std::shared_ptr<LocalBackend::Backend> backend = nullptr)
        : StartedGame(FromTheQuestion(std::move(backend))) {
        // What a dying start logs is its own matter; the next one answers for it.
        log = Log::SetPlace([this](LogLevel level, const std::string& text) {
            if (level == LogLevel::ERROR)
                errors += text + "\n";
        });
    }
    ~CutStart() { Log::SetPlace(log); }

    // The network ends at the request with this number, counted from 0. To be called before the
    // first frame, whose requests count too.
    void CutAt(int request, bool arrives) {
        Phone().http = std::make_shared<DirectHttp>(
            [this, request, arrives](const LocalBackend::Request& call) mutable {
                const bool isLast = request-- == 0;
                if (isCut || (isLast && !arrives)) {
                    isCut = true;
                    return LocalBackend::Response{}; // never answered
                }
                LocalBackend::Response answer = Backend()->Handle(call);
                isCut = isLast;
                return isCut ? LocalBackend::Response{} : answer;
            });
    }

    void PlayUntilCut() {
        AnswerTheQuestion();
        PlayStartUntil([this] { return isCut || TheApp().ActiveScene() == "MainMenu"; });
    }

    void AnswerTheQuestion() {
        Frame();
        if (!Phone().preferences->Has("KWY_GDPR_MAIN_HANDLED_KEY_V9"))
            Tap("declineButton");
    }

    void GoOnToTheHub() {
        errors.clear();
        isCut = false;
        KillAndStart();
        AnswerTheQuestion();
        WaitForScene("MainMenu");
        PlayStartUntil([] { return !BikeManager::Instance().BikesDataList().empty(); });
        EXPECT_EQ(errors, "");
    }

    Belongings Owned() {
        Belongings owned;
        for (const auto& [label, amount] : *PlayerInventory::Instance().GetInventory())
            owned.items[label] = amount;
        for (const BikeDataPtr& bike : BikeManager::Instance().BikesDataList())
            owned.bikes.push_back(std::to_string(bike->GeneratedBikeId) + " of " +
                                  std::to_string(bike->PairedCyclistId));
        std::ranges::sort(owned.bikes);
        owned.teamName = PlayerProfile::Instance().UniqueTeamName();
        return owned;
    }
    bool IsCut() const { return isCut; }
    std::optional<std::string> Account() {
        return Phone().credentials->Read("Larkvane.Authentication.Email");
    }

private:
    static Options FromTheQuestion(std::shared_ptr<LocalBackend::Backend> backend) {
        Options options;
        options.scene = "StartScene";
        options.backend = std::move(backend);
        return options;
    }
    Log::Place log;
    std::string errors;
    bool isCut = false;
};

// Places at which to cut, as numbers of `2 * request + (arrives ? 1 : 0)`.
std::vector<int> CutsOf(std::size_t requests) {
    const int all = 2 * int(requests), count = std::min(all, MostCuts());
    std::vector<int> places;
    for (int i = 0; i < count; ++i)
        places.push_back(int(std::int64_t(i) * all / count));
    return places;
}

std::size_t RequestsOf(StartedGame& game) {
    return dynamic_cast<DirectHttp&>(*game.Phone().http).sent.size();
}

} // namespace

TEST(CutStart, LeavesANewPlayerWithOneWholeTeam) {
    Belongings whole;
    std::vector<int> cuts;
    {
        CutStart game;
        game.AnswerTheQuestion();
        game.WaitForScene("MainMenu");
        cuts = CutsOf(RequestsOf(game));
        game.GoOnToTheHub();
        whole = game.Owned();
    }
    for (const int place : cuts) {
        SCOPED_TRACE(place);
        CutStart game;
        game.CutAt(place / 2, place % 2);
        game.PlayUntilCut();
        const auto account = game.Account();
        game.GoOnToTheHub();
        if (account)
            EXPECT_EQ(game.Account(), account);
        Belongings owned = game.Owned();
        owned.teamName = whole.teamName; // invented for each account
        EXPECT_EQ(owned, whole);
    }
}

TEST(CutStart, LeavesAPlayerWhoComesBackAllThatHeHas) {
    CutStart game;
    game.AnswerTheQuestion();
    game.WaitForScene("MainMenu");
    bool isNamed = false;
    PlayerProfile::Instance().SetUniqueTeamName(
        true, "THE UNCUT", game.TheApp().Runner().Bind([&](bool done) { isNamed = done; }));
    game.PlayStartUntil([&] { return isNamed; });
    game.GoOnToTheHub();
    const std::vector<int> cuts = CutsOf(RequestsOf(game));
    const Belongings whole = game.Owned();
    const auto account = game.Account();
    EXPECT_EQ(whole.teamName, "THE UNCUT");
    for (const int place : cuts) {
        SCOPED_TRACE(place);
        game.KillAndStart();
        game.CutAt(place / 2, place % 2);
        game.PlayUntilCut();
        game.GoOnToTheHub();
        EXPECT_EQ(game.Account(), account);
        EXPECT_EQ(game.Owned(), whole);
    }
}

// Disks forget, and system cleaners delete what they don't know.
TEST(CutStart, BringsDamagedFilesAnew) {
    CutStart game;
    game.AnswerTheQuestion();
    game.WaitForScene("MainMenu");
    game.GoOnToTheHub();
    const Belongings whole = game.Owned();
    CacheFiles& cache = *game.Phone().cache;
    const std::vector<std::string> names = cache.Names();
    const int step = std::max(1, int(names.size()) / MostCuts());
    for (std::size_t i = 0; i < names.size(); i += std::size_t(step)) {
        SCOPED_TRACE(names[i]);
        std::string bytes = *cache.Read(names[i]);
        std::fill_n(bytes.begin() + std::ptrdiff_t(bytes.size() / 2), bytes.size() / 4, '\0');
        cache.Write(names[i], bytes);
        game.GoOnToTheHub();
        EXPECT_EQ(game.Owned(), whole);
    }
}

// Whoever was cut off while he connected his account still has a team, and can connect again.
TEST(CutStart, LeavesBothTeamsOfAMerge) {
    const auto backend = std::make_shared<LocalBackend::Backend>(
        LocalBackend::TestOptions(HomeBackend::ShippedContent()));
    const auto nameOf = [] { return PlayerProfile::Instance().UniqueTeamName(); };
    const auto connect = [&](CutStart& game, const std::string& user) {
        game.Phone().facts->networkUser = user;
        game.Phone().facts->networkToken = backend->Sign("facebook/" + user);
        Account::AccountFlowManager::Instance().AttachFacebook(nullptr, {}, {}, false);
    };
    const auto isConnected = [](CutStart& game) {
        return game.Phone().preferences->Number("USER_LOGIN_METHOD_KEY") == 2;
    };
    std::vector<int> cuts = {0};
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        const bool keepsOwn = i % 2;
        const int place = cuts[i];
        SCOPED_TRACE(std::to_string(place) + (keepsOwn ? " keeps his own" : " takes the other"));
        const std::string user = std::to_string(100 + i);
        std::string first;
        {
            CutStart other(backend);
            other.AnswerTheQuestion();
            other.WaitForScene("MainMenu");
            first = nameOf();
            connect(other, user);
            other.PlayStartUntil([&] { return isConnected(other); });
        }
        CutStart game(backend);
        game.AnswerTheQuestion();
        game.WaitForScene("MainMenu");
        const std::string own = nameOf();
        const auto merge = [&] {
            connect(game, user);
            game.PlayStartUntil([&] {
                return game.IsCut() || isConnected(game) || game.TheApp().Find<MergeModal>();
            });
            if (const Ref<MergeModal> question = game.TheApp().Find<MergeModal>())
                (keepsOwn ? question->cancelCallback : question->confirmCallback)();
            game.PlayStartUntil([&] { return game.IsCut() || isConnected(game); });
        };
        const bool isMeasured = i == 0;
        game.CutAt(isMeasured ? 1000 : place / 2, place % 2);
        merge();
        if (isMeasured)
            for (const int cut : CutsOf(RequestsOf(game)))
                cuts.push_back(cut);
        game.GoOnToTheHub();
        EXPECT_TRUE(nameOf() == own || nameOf() == first) << nameOf();
        if (!isConnected(game)) {
            merge();
            game.GoOnToTheHub();
        }
        EXPECT_EQ(nameOf(), keepsOwn ? own : first);
    }
}

} // namespace Kwy

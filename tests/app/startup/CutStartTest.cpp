#include "StartedGame.h"

#include "app/startup/BackendPlace.h"
#include "backend/TestClient.h"
#include "backend/model/ItemsCollection.h"
#include "base/Log.h"
#include "localbackend/Backend.h"
#include "online/AccountFlowManager.h"
#include "online/MergeModal.h"
#include "player/PlayerInventory.h"
#include "player/PlayerProfile.h"
#include "team/BikeManager.h"

#include <algorithm>
#include <cstdlib>
#include <map>

// Whatever happens to a start, the next one ends in the hub with everything that the player had. It
// may be cut off after any frame and at any request, before the backend has heard of it or before
// the game has heard of the answer, and any file of the cache may be damaged.

namespace Kwy {

namespace {

// The number of cuts that a test makes, spread over the whole start. `KWY_CUTS=10000 ./check
// CutStart` makes all that are possible.
int MostCuts() {
    const char* const wanted = std::getenv("KWY_CUTS");
    return wanted ? std::atoi(wanted) : 10;
}

struct Cut {
    enum Kind { AFTER_FRAME, BEFORE_REQUEST, BEFORE_ANSWER } kind;
    int number; // counted from 0
};
std::ostream& operator<<(std::ostream& out, Cut cut) {
    constexpr const char* KINDS[] = {"after frame ", "before request ", "before the answer to "};
    return out << KINDS[cut.kind] << cut.number;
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
        // Errors of a start that is cut off are expected. Only the next start must have none.
        log = Log::SetPlace([this](LogLevel level, const std::string& text) {
            if (level == LogLevel::ERROR)
                errors += text + "\n";
        });
    }
    ~CutStart() { Log::SetPlace(log); }

    // Call it before the first frame, whose requests count, too.
    void CutAt(Cut cut) {
        firstFrame = TheApp().FrameNumber();
        lastFrame = cut.kind == Cut::AFTER_FRAME ? cut.number : NEVER;
        int request = cut.kind == Cut::AFTER_FRAME ? NEVER : cut.number;
        const bool arrives = cut.kind == Cut::BEFORE_ANSWER;
        Phone().http = std::make_shared<DirectHttp>(
            [this, request, arrives](const LocalBackend::Request& call) mutable {
                const bool isLast = request-- == 0;
                if (isOffline || (isLast && !arrives)) {
                    isOffline = true;
                    return LocalBackend::Response{}; // the request is never answered
                }
                LocalBackend::Response answer = Backend()->Handle(call);
                isOffline = isLast;
                return isOffline ? LocalBackend::Response{} : answer;
            });
    }
    bool IsCut() { return isOffline || FramesPlayed() > lastFrame; }

    // All places where the run since `CutAt`, or since the game began, can be cut off; MostCuts()
    // of them, evenly spread, if there are more.
    std::vector<Cut> Cuts() {
        std::vector<Cut> all;
        for (int i = 0; i < int(dynamic_cast<DirectHttp&>(*Phone().http).sent.size()); ++i) {
            all.push_back({Cut::BEFORE_REQUEST, i});
            all.push_back({Cut::BEFORE_ANSWER, i});
        }
        for (int i = 0; i < FramesPlayed(); ++i)
            all.push_back({Cut::AFTER_FRAME, i});
        const std::size_t count = std::min(all.size(), std::size_t(MostCuts()));
        std::vector<Cut> cuts;
        for (std::size_t i = 0; i < count; ++i)
            cuts.push_back(all[i * all.size() / count]);
        return cuts;
    }

    void PlayUntilCut() {
        AnswerTheQuestion();
        PlayStartUntil([this] { return IsCut() || TheApp().ActiveScene() == "MainMenu"; });
    }

    void AnswerTheQuestion() {
        Frame();
        if (!Phone().preferences->Has("KWY_GDPR_MAIN_HANDLED_KEY_V9"))
            Tap("declineButton");
    }

    void GoOnToTheHub() {
        errors.clear();
        isOffline = false;
        lastFrame = NEVER;
        KillAndStart();
        firstFrame = 0;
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
    std::optional<std::string> Account() {
        return Phone().credentials->Read("Larkvane.Authentication.Email");
    }

private:
    static constexpr int NEVER = 1'000'000'000;
    int FramesPlayed() { return int(TheApp().FrameNumber()) - firstFrame; }
    static Options FromTheQuestion(std::shared_ptr<LocalBackend::Backend> backend) {
        Options options;
        options.scene = "StartScene";
        options.backend = std::move(backend);
        return options;
    }
    Log::Place log;
    std::string errors;
    bool isOffline = false;
    int firstFrame = 0, lastFrame = NEVER;
};

} // namespace

TEST(CutStart, LeavesANewPlayerWithOneWholeTeam) {
    Belongings whole;
    std::vector<Cut> cuts;
    {
        CutStart game;
        game.AnswerTheQuestion();
        game.WaitForScene("MainMenu");
        cuts = game.Cuts();
        game.GoOnToTheHub();
        whole = game.Owned();
    }
    for (const Cut cut : cuts) {
        SCOPED_TRACE(cut);
        CutStart game;
        game.CutAt(cut);
        game.PlayUntilCut();
        const auto account = game.Account();
        game.GoOnToTheHub();
        if (account)
            EXPECT_EQ(game.Account(), account);
        Belongings owned = game.Owned();
        owned.teamName = whole.teamName; // invented, so it differs for each account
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
    const std::vector<Cut> cuts = game.Cuts();
    const Belongings whole = game.Owned();
    const auto account = game.Account();
    EXPECT_EQ(whole.teamName, "THE UNCUT");
    for (const Cut cut : cuts) {
        SCOPED_TRACE(cut);
        game.KillAndStart();
        game.CutAt(cut);
        game.PlayUntilCut();
        game.GoOnToTheHub();
        EXPECT_EQ(game.Account(), account);
        EXPECT_EQ(game.Owned(), whole);
    }
}

// Files may be damaged by a faulty disk, or deleted by programs that clean up.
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

// After a cut while he connects his account, he still has a team and can connect again.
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
    constexpr Cut NONE{Cut::BEFORE_REQUEST, 1000};
    std::vector<Cut> cuts = {NONE};
    for (std::size_t i = 0; i < cuts.size(); ++i) {
        const bool keepsOwn = i % 2;
        SCOPED_TRACE(cuts[i]);
        SCOPED_TRACE(keepsOwn ? "keeps his own" : "takes the other");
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
        game.CutAt(cuts[i]);
        merge();
        if (i == 0)
            std::ranges::copy(game.Cuts(), std::back_inserter(cuts));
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

#include "deeds/Sweep.h"
#include "LimitLife.h"

#include "backend/TestClient.h"
#include "base/Find.h"
#include "base/Texts.h"
#include "player/PlayerProfile.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <map>
#include <new>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace Kwy {
namespace {

using LocalBackend::Fault;
using LocalBackend::FaultKind;

constexpr double MINUTE = 60;
constexpr int FRAMES_AFTER_NEWS = 2; // in which the phone may die, too
constexpr int LONGEST_LIFE = 300;    // seconds of the processor

constexpr double SHEET_SECONDS = 4;
constexpr double BEFORE_DEED = 0.5; // seconds
// Each of the six answers to a look, or the one after them, can be late, by each of these times.
constexpr int ANSWERS_TO_A_LOOK = 7;
constexpr double LATE_SECONDS[] = {0.7, 1.5, 3, 6};

// The phone's state while he plays. Each needs a play of its own.
enum class PhoneState { WELL, FULL, SAVING, ASKING }; // ASKING: its sheets stay open for a while

struct Trouble {
    enum Kind { DIES, ANSWER, NO_NETWORK, LOOKS_AGAIN, BEGINS_ANEW };
    const char* name;
    Kind kind;
    PhoneState phone = PhoneState::WELL;
    int deathsToCome = 0; // each while the game recovers from the one before
    Fault fault = {};
    bool tapsAgain = false; // since nothing happens
    double seconds = 0;
};
const Trouble TROUBLES[] = {
    {.name = "death", .kind = Trouble::DIES},
    {.name = "two-deaths", .kind = Trouble::DIES, .deathsToCome = 1},
    {.name = "full-death", .kind = Trouble::DIES, .phone = PhoneState::FULL},
    {.name = "saving-death", .kind = Trouble::DIES, .phone = PhoneState::SAVING},
    {.name = "lost", .kind = Trouble::ANSWER, .fault = {FaultKind::ANSWER_LOST}},
    {.name = "refused", .kind = Trouble::ANSWER, .fault = {FaultKind::BUSY}},
    {.name = "twice", .kind = Trouble::ANSWER, .fault = {FaultKind::REPEAT}},
    {.name = "late",
     .kind = Trouble::ANSWER,
     .fault = {.kind = FaultKind::DELAY, .seconds = 40},
     .tapsAgain = true,
     .seconds = 40},
    {.name = "tunnel", .kind = Trouble::NO_NETWORK, .seconds = 20},
    {.name = "long-tunnel", .kind = Trouble::NO_NETWORK, .seconds = 100},
    {.name = "look", .kind = Trouble::LOOKS_AGAIN, .phone = PhoneState::ASKING},
    {.name = "anew", .kind = Trouble::BEGINS_ANEW, .phone = PhoneState::ASKING},
};

// Memory that the processes of a sweep share.
struct Shared {
    std::atomic<int> cuts{0}, unfair{0};
    char told[1 << 16] = {}; // what he owns after an undisturbed deed
};

class Sweeper {
public:
    Sweeper(DeedGame& game, const DeedRow& deed, const SweepOptions& options)
        : game(game), deed(deed), options(options),
          shared(new(mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE,
                          MAP_SHARED | MAP_ANONYMOUS, -1, 0)) Shared) {}
    ~Sweeper() { munmap(shared, sizeof(Shared)); }

    SweepResult Run();

private:
    bool Split(); // true in the child
    void WaitForChildren(int left);

    void Play(PhoneState state);
    void LearnTheEnd();
    void Act();
    void LookBeforeDeed();
    void Look();
    bool HasNews();
    void Meet(Trouble::Kind kind, int request = 0);
    [[noreturn]] void Judge();
    std::string Verdict();
    bool IsWhole(const Belongings& owned) const;
    void Tell(const std::string& unfair);

    DeedGame& game;
    const DeedRow& deed;
    const SweepOptions& options;
    Shared* const shared;
    Belongings before, after;

    PhoneState phone = PhoneState::WELL;
    int children = 0, moment = 0, framesWithNews = 0;
    // The saves one frame ago.
    std::map<std::string, std::string> saves;
    std::size_t sent = 0;
    int answers = 0, secondOfSheet = 0; // 0: none is open

    const Trouble* met = nullptr; // by this process; null in the parent
    int deathsToCome = 0, changes = 0;
};

SweepResult Sweeper::Run() {
    for (const PhoneState state :
         {PhoneState::WELL, PhoneState::FULL, PhoneState::SAVING, PhoneState::ASKING}) {
        const auto isWanted = [&](const Trouble& trouble) {
            return trouble.phone == state &&
                   std::string_view(trouble.name).starts_with(options.trouble);
        };
        if (std::ranges::none_of(TROUBLES, isWanted))
            continue;
        if (Split()) {
            try {
                Play(state);
            } catch (const std::exception& error) {
                Tell(error.what());
            }
            _exit(0);
        }
        WaitForChildren(0);
    }
    return {shared->cuts, shared->unfair};
}

bool Sweeper::Split() {
    std::fflush(stdout);
    const pid_t child = fork();
    if (child < 0)
        throw std::runtime_error("there is no room for another process");
    children = child == 0 ? 0 : children + 1;
    if (child == 0)
        LimitLife(LONGEST_LIFE);
    return child == 0;
}

void Sweeper::WaitForChildren(int left) {
    for (; children > left; --children) {
        int status = 0;
        wait(&status);
        if (status != 0)
            Tell(fmt::format("a process ended with {}", status));
    }
}

void Sweeper::Play(PhoneState state) {
    phone = state;
    game.afterFrame = DeedGame::DrawNoCoins; // also after a restart
    game.sheetSeconds = phone == PhoneState::ASKING ? SHEET_SECONDS : 0;
    deed.prepare(game);
    game.Settle();
    before = game.Owned();
    LearnTheEnd();
    game.Phone().facts->diskIsFull = phone == PhoneState::FULL;
    if (phone == PhoneState::SAVING) {
        game.Disturb({.kind = FaultKind::DELAY, .path = "/profiles", .seconds = 4}, 0);
        PlayerProfile::Instance().SavePlayerStateData();
        game.Frame();
    }
    HasNews();
    game.afterFrame = [this] { Look(); };
    if (phone == PhoneState::ASKING)
        LookBeforeDeed();
    Act();
    if (met)
        Judge();
    WaitForChildren(0);
}

void Sweeper::LearnTheEnd() {
    if (Split()) {
        Act();
        const std::string told = fmt::format("{}", fmt::join(game.Owned(), "\n"));
        told.copy(shared->told, sizeof(shared->told) - 1);
        _exit(0);
    }
    WaitForChildren(0);
    if (shared->told[0] == 0) // the child has said why
        _exit(0);
    for (const std::string& line : Kwy::Split(shared->told, '\n'))
        after.insert(line);
    if (after == before)
        throw std::runtime_error("it changes nothing");
    if (phone == PhoneState::WELL && options.moment < 0)
        fmt::print("{}: {}\n", deed.name, Differences(after, before));
}

void Sweeper::Act() {
    try {
        deed.act(game);
    } catch (const std::exception&) {
        if (!met) // with a trouble this may never come
            throw;
    }
    game.Settle();
}

// Called after each frame.
void Sweeper::Look() {
    game.DrawNoCoins();
    if (met) {
        if (deathsToCome > 0 && game.Changes() > changes) {
            --deathsToCome;
            Judge();
        }
        return;
    }
    const int requests = int(game.Sent().size() - sent);
    const bool isChanged = std::exchange(changes, game.Changes()) != game.Changes();
    if (HasNews())
        framesWithNews = 1 + FRAMES_AFTER_NEWS;
    for (int request = 0; request < requests; ++request) {
        Meet(Trouble::ANSWER, request);
        Meet(Trouble::NO_NETWORK, request);
    }
    if (framesWithNews-- <= 0 || (options.onlyAfterChanges && !isChanged))
        return;
    if (phone != PhoneState::ASKING)
        return Meet(Trouble::DIES);
    Meet(Trouble::BEGINS_ANEW);
    Meet(Trouble::LOOKS_AGAIN);
}

// Most deeds are one tap. So this also tries answers that were asked for before it.
void Sweeper::LookBeforeDeed() {
    for (int look = 0; look < ANSWERS_TO_A_LOOK * int(std::size(LATE_SECONDS)); ++look)
        Meet(Trouble::LOOKS_AGAIN);
    if (met)
        game.Step(BEFORE_DEED);
}

// Whether the last frame has saved, sent or heard something. Each second of an open sheet counts.
bool Sweeper::HasNews() {
    std::map<std::string, std::string> now;
    for (const std::string& key : game.Phone().saves->Keys(""))
        now[key] = *game.Phone().saves->Read(key);
    const int second = game.HasSheet() ? 1 + int(game.TheApp().RealTime()) : 0;
    const bool hasNews = now != saves || game.Sent().size() != sent || game.Answers() != answers ||
                         second != secondOfSheet;
    saves = std::move(now);
    secondOfSheet = second;
    sent = game.Sent().size();
    answers = game.Answers();
    return hasNews;
}

// Forks a child for each trouble of this kind, which goes on from here.
void Sweeper::Meet(Trouble::Kind kind, int request) {
    if (met)
        return;
    ++moment;
    for (const Trouble& trouble : TROUBLES) {
        if (trouble.kind != kind || trouble.phone != phone || !options.Wants(moment, trouble.name))
            continue;
        WaitForChildren(options.sideBySide - 1);
        if (!Split())
            continue;
        met = &trouble;
        ++shared->cuts;
        deathsToCome = trouble.deathsToCome;
        if (kind == Trouble::DIES || kind == Trouble::BEGINS_ANEW)
            Judge();
        if (kind == Trouble::ANSWER)
            game.Disturb(trouble.fault, request);
        else if (kind == Trouble::NO_NETWORK)
            game.LoseNetwork(trouble.seconds);
        else
            game.LookAgain(moment % ANSWERS_TO_A_LOOK,
                           LATE_SECONDS[moment / ANSWERS_TO_A_LOOK % std::size(LATE_SECONDS)]);
        return;
    }
}

void Sweeper::Judge() {
    std::string unfair;
    try {
        unfair = Verdict();
    } catch (const std::exception& error) {
        unfair = error.what();
    }
    if (!unfair.empty())
        Tell(unfair);
    _exit(0);
}

void Sweeper::Tell(const std::string& unfair) {
    ++shared->unfair;
    fmt::print("  ./bench deeds \"{}\" {} {}: {}\n", deed.name, moment, met ? met->name : "",
               unfair);
    std::fflush(stdout);
}

bool Sweeper::IsWhole(const Belongings& owned) const {
    if (owned == after || deed.comes != Comes::CHEAPER_LATER)
        return owned == after;
    const auto isCash = [](const std::string& line) { return line.ends_with(" C_HARD"); };
    const auto cash = [&](const Belongings& all) {
        const std::string* line = FindWhere(all, isCash);
        return line ? std::stoi(*line) : 0;
    };
    Belongings had = owned, wanted = after;
    std::erase_if(had, isCash);
    std::erase_if(wanted, isCash);
    return had == wanted && cash(owned) > cash(after);
}

// What is unfair, or "".
std::string Sweeper::Verdict() {
    if (met->kind == Trouble::DIES) {
        changes = game.Changes();
        game.KillAndStart();
        game.Settle();
        if (deathsToCome > 0)
            return ""; // there was nothing to recover from
    } else if (met->kind == Trouble::BEGINS_ANEW) {
        game.BeginAnew();
        game.Settle();
    } else {
        for (double second = 0; second < met->seconds; second += 10) {
            if (met->tapsAgain && game.Owned() == before)
                Act();
            game.Play(10);
        }
        game.Play(MINUTE);
    }
    const Belongings seen = game.Owned();
    game.KillAndStart();
    game.Settle();
    const Belongings started = game.Owned();
    if (started != seen)
        return "he sees " + Differences(seen, started) + " after a start";
    game.TakeAnotherPhone();
    game.Settle();
    if (game.Owned() != started)
        return "another phone shows " + Differences(game.Owned(), started);
    if (started != before && !IsWhole(started))
        return Differences(started, after);
    if (started != before && deed.comes != Comes::ONCE)
        return "";
    Act();
    return IsWhole(game.Owned()) ? "" : "done again, " + Differences(game.Owned(), after);
}

} // namespace

bool SweepOptions::Wants(int at, std::string_view name) const {
    return (moment < 0 || moment == at) && at % every == 0 && name.starts_with(trouble);
}

SweepResult Sweep(DeedGame& hub, const DeedRow& deed, const SweepOptions& options) {
    return Sweeper(hub, deed, options).Run();
}

} // namespace Kwy

#include "localbackend/Contests.h"

#include "base/Random.h"
#include "base/Texts.h"
#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Computers.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>

namespace Kwy::LocalBackend {

namespace {

constexpr int ON_WEEKLY_BOARD = 120, ON_DAILY_BOARD = 80, ON_CUP_BOARD = 80; // computers
constexpr int FEWEST_COMPUTERS = 20, MOST_COMPUTERS = 50;                    // on others
constexpr double MINUTES_BETWEEN_RACES = 5;
constexpr int DAYS_OF_MEMORY = 60; // for rewards that nobody has claimed yet

constexpr const char *DAILY_BOARD = "LB_DAILY_CHALLENGE", *WEEKLY_BOARD = "LB_WEEKLY_EVENT";
constexpr const char* DAILY_TABLE = "kwy2016_static_daily_challenges";
constexpr const char* WEEKLY_TABLE = "kwy2016_static_weekly_events";

// The most that a computer player reaches until the end: victories, or points of a jersey.
constexpr std::pair<std::string_view, int> HEIGHTS[] = {
    {"DAILY", 4}, {"YELLOW", 9}, {"GREEN", 240}, {"POLKA", 200}};
constexpr int RACES_OF_A_WEEK = 10;

// A cup lasts a week like a weekly event, but nothing limits its races. So its jerseys take more
// points, while more victories than these are rare.
constexpr const char* CUP = "LB_CUP_";
constexpr double RACES_OF_A_CUP = 2.8; // times those of a weekly event

struct Contest {
    std::string name;
    DateTime begin, end;
};

std::string Dated(const std::string& name, const Calendar::Period& period) {
    const DateFields from = period.begin.Fields(), to = period.end.Fields();
    return fmt::format("{}_{}-{}-{}_to_{}-{}-{}", name, from.year, from.month, from.day, to.year,
                       to.month, to.day);
}

// "LB_DAILY_CHALLENGE_2026-3-2_to_2026-3-3": the dates of an event that may be long over.
Contest ReadDates(const std::string& name) {
    const std::size_t middle = name.rfind("_to_");
    const std::size_t first = middle == std::string::npos ? middle : name.rfind('_', middle - 1);
    if (first == std::string::npos)
        return {};
    const auto begin = TryParseDate(name.substr(first + 1, middle - first - 1));
    const auto end = TryParseDate(name.substr(middle + 4));
    return begin && end ? Contest{name, *begin, *end} : Contest{};
}

Contest FindContest(Call& call, const std::string& name) {
    const Calendar& events = call.catalogue.Events();
    const auto running = name.starts_with(DAILY_BOARD) ? events.Running(DAILY_TABLE, call.now)
                         : name.find("_EVENT_") != std::string::npos
                             ? events.Running(WEEKLY_TABLE, call.now)
                             : std::nullopt;
    const Contest dated = ReadDates(name);
    if (!dated.name.empty())
        return running ? dated : Contest{};
    if (running)
        return {Dated(name, *running), running->begin, running->end};
    const auto named = events.Naming(name, call.now);
    return named ? Contest{name, named->begin, named->end} : Contest{};
}

double MostOn(const Call& call, const std::string& board, DateTime begin) {
    const auto height = std::find_if(std::begin(HEIGHTS), std::end(HEIGHTS), [&](const auto& each) {
        return board.find(each.first) != std::string::npos;
    });
    if (height == std::end(HEIGHTS))
        return 10;
    if (board.starts_with(CUP))
        return height->first == "YELLOW" ? height->second : height->second * RACES_OF_A_CUP;
    if (board.starts_with(WEEKLY_BOARD)) {
        const Value event = call.catalogue.Events().RunningRow(WEEKLY_TABLE, begin);
        const Value& stage = call.catalogue.WeeklyPoints()[event["stage_etapeId"].TextOr("")];
        if (const Value* points = stage.Find(height->first))
            return points->ToDouble() * RACES_OF_A_WEEK;
    }
    return height->second;
}

} // namespace

// The teams of a cup are the same on all its boards: "LB_CUP_1_YELLOW_210" and its two sisters.
static std::vector<std::string> DrawComputers(Call& call, const std::string& name) {
    std::string cup = name;
    for (const char* jersey : {"YELLOW", "GREEN", "POLKA"})
        cup = ReplaceAll(cup, jersey, "");
    Random ofCup(std::hash<std::string>{}(cup));
    Random& random = name.starts_with(CUP) ? ofCup : call.random;
    const int count = name.starts_with(WEEKLY_BOARD)  ? ON_WEEKLY_BOARD
                      : name.starts_with(DAILY_BOARD) ? ON_DAILY_BOARD
                      : name.starts_with(CUP)         ? ON_CUP_BOARD
                                              : random.Between(FEWEST_COMPUTERS, MOST_COMPUTERS);
    return call.db.Texts(
        "SELECT id FROM profiles WHERE computer = 1 ORDER BY (rowid * ?) % 1009 LIMIT ?",
        {random.Between(1, 1008), count});
}

std::string OpenContest(Call& call, const std::string& name) {
    // One that is over is still known by its board.
    if (call.db.Number("SELECT count(*) FROM boards WHERE name = ?", {name}))
        return name;
    const Contest contest = FindContest(call, name);
    if (contest.name.empty() ||
        call.db.Number("SELECT count(*) FROM boards WHERE name = ?", {contest.name}))
        return contest.name;
    const DateTime forgotten = call.now - TimeSpan::FromDays(DAYS_OF_MEMORY);
    call.db.Change("DELETE FROM scores WHERE board IN (SELECT id FROM boards WHERE expires < ?)",
                   {forgotten});
    call.db.Change("DELETE FROM boards WHERE expires < ?", {forgotten});
    const std::string board = call.NewId();
    // A score of 0 that comes late must not wipe out a total.
    AddBoard(call, board, contest.name, "standard", false, false);
    call.db.Change("UPDATE boards SET created = ?, updated = ?, expires = ? WHERE id = ?",
                   {contest.begin, contest.begin, contest.end, board});
    for (const std::string& computer : DrawComputers(call, contest.name))
        PutScore(call, board, computer, 0);
    AdvanceContest(call, board);
    return contest.name;
}

void AdvanceContest(Call& call, const std::string& board) {
    Rows row = call.db.Read("SELECT name, created, updated, expires FROM boards WHERE id = ? AND "
                            "expires IS NOT NULL AND updated < expires AND updated < ?",
                            {board, call.now - TimeSpan::FromMinutes(MINUTES_BETWEEN_RACES)});
    if (!row.Next())
        return;
    const std::string name = row.Text(0);
    const double most = MostOn(call, name, row.Date(1));
    const double passed = std::min(1.0, (call.now - row.Date(1)).TotalSeconds() /
                                            (row.Date(3) - row.Date(1)).TotalSeconds());

    for (const std::string& profile : ComputersOn(call, board)) {
        // Few are good at it, and not all begin on the first day.
        double talent = Talent(name, profile);
        if (name.starts_with(WEEKLY_BOARD)) // of 120 only few win more than a race or two
            talent *= talent;
        const double sloth = Talent(profile, name);
        const double done = std::max(0.0, passed - sloth / 3) / (1 - sloth / 3);
        PutScore(call, board, profile, int(most * talent * talent * done + 0.5));
    }
    call.db.Change("UPDATE boards SET updated = ? WHERE id = ?", {call.now, board});
}

} // namespace Kwy::LocalBackend

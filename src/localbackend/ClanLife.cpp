#include "localbackend/ClanLife.h"

#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Clans.h"
#include "localbackend/Properties.h"

#include <algorithm>
#include <optional>

namespace Kwy::LocalBackend {

namespace {

constexpr double MINUTES_BETWEEN_DEEDS = 4;
constexpr int MOST_DEEDS = 12; // however long nobody looked
constexpr double REQUEST_DAYS = 2;
constexpr int MOST_DONATIONS = 40; // that one property may hold

constexpr const char* EVENTS = "kwy2019_static_clan_events";
constexpr const char* PARTS_FOR_SALE = "tables/kwy2017_static_bike_exchange_config.json";
// Members take over the list of events and goals that was saved last. Ours is never that one: the
// computers only add their points to what real players have begun.
constexpr const char* LONG_AGO = "01/01/2000 00:00:00";

Value ReadProperty(Call& call, const std::string& profile, const char* name) {
    Rows row =
        call.db.Read("SELECT value FROM properties WHERE owner = ? AND name = ?", {profile, name});
    const Value value = row.Next() ? ParseJson(row.Text(0)) : Value();
    // Older clients store their records as texts.
    return value.IsText() && value.Text().starts_with("{") ? ParseJson(value.Text()) : value;
}

// Real members may write any nonsense into their profiles. Computer players who stumble over it do
// nothing, and whoever looked at the clan sees it all the same.
template <typename Deed>
void Attempt(Deed deed) {
    try {
        deed();
    } catch (const Error& error) {
        if (!IsBadValue(error) && !dynamic_cast<const MissingKeyError*>(&error))
            throw;
    }
}

// What the members of one clan do in a moment that has passed.
class Members {
public:
    Members(Call& call, const std::string& clan)
        : call(call), clan(clan), computers(Find(1)), players(Find(0)) {}

    bool Sleep() const { return computers.empty() || players.empty(); }

    void DoSomething(DateTime when) {
        const std::string& one = call.random.Choice(computers);
        if (call.random.Chance(0.3))
            Talk(one, when);
        if (call.random.Chance(0.5))
            Attempt([&] { Donate(one, when); });
        Race(one, when);
    }

    // There is always a part to give.
    void AskForPart() {
        for (const std::string& computer : computers)
            if (Request(computer))
                return;
        const auto table = call.catalogue.Download(PARTS_FOR_SALE);
        if (!table)
            return;
        const Value rows = ParseJson(*table), row = rows[call.random.Index(rows.Size())];
        const std::string& asker = call.random.Choice(computers);
        const Value request = Value::Object({{"trt", NumberText(call.now.ticks)},
                                             {"askerID", asker},
                                             {"askerName", NameOf(asker)},
                                             {"bp", row["label"]},
                                             {"aoer", row["elements_in_request"].ToInt()},
                                             {"cisc", row["cost_of_request"].ToInt()},
                                             {"e", 0},
                                             {"c", 0}});
        Write(asker, "BikePartRequest", Value::Object({{"rr_0", WriteJson(request)}}));
    }

private:
    std::vector<std::string> Find(int computer) const {
        return call.db.Texts("SELECT m.profile FROM members m JOIN profiles p ON p.id = m.profile "
                             "WHERE m.clan = ? AND p.computer = ?",
                             {clan, computer});
    }

    std::string NameOf(const std::string& profile) const {
        Rows row = call.db.Read("SELECT name FROM profiles WHERE id = ?", {profile});
        return row.Next() ? row.Text(0) : "";
    }

    void Write(const std::string& profile, const char* name, const Value& value) {
        WriteProperties(call.db, profile, Value::Object({{name, value}}));
    }

    // The part that a member asks for right now.
    std::optional<Value> Request(const std::string& profile) const {
        const Value list = ReadProperty(call, profile, "BikePartRequest");
        if (!list["rr_0"].IsText())
            return std::nullopt;
        Value request = ParseJson(list["rr_0"].Text());
        const DateTime end =
            DateTime{request["trt"].ToLong(), DateKind::UTC} + TimeSpan::FromDays(REQUEST_DAYS);
        return end > call.now ? std::optional(std::move(request)) : std::nullopt;
    }

    void Talk(const std::string& computer, DateTime when) {
        const Value& lines = call.catalogue.Clans()["lines"];
        call.db.Change(
            "INSERT INTO messages (id, sender, destination, body, status, delivery_mode, "
            "created, properties) VALUES (?, ?, ?, ?, 'new', 'message', ?, ?)",
            {call.NewId(), computer, clan, lines[call.random.Index(lines.Size())].Text(), when,
             WriteJson(Value::Object({{"message_name", NameOf(computer)}}))});
    }

    int Received(const Value& request) const {
        int parts = 0;
        for (const std::string& computer : computers) {
            const Value given = ReadProperty(call, computer, "BikePartDonation1");
            for (int i = 0; i < MOST_DONATIONS; ++i)
                parts += given["r" + NumberText(i)] == request["askerID"] &&
                         given["l" + NumberText(i)] == request["bp"] &&
                         given["t" + NumberText(i)].LongOr(0) > request["trt"].ToLong();
        }
        return parts;
    }

    void Donate(const std::string& computer, DateTime when) {
        const auto request = Request(call.random.Choice(players));
        if (!request || when.ticks <= (*request)["trt"].ToLong() ||
            Received(*request) >= (*request)["aoer"].ToInt())
            return;
        Value given = ReadProperty(call, computer, "BikePartDonation1");
        const int place = int(given.Size() / 3) % MOST_DONATIONS;
        given.Set("t" + NumberText(place), NumberText(when.ticks));
        given.Set("r" + NumberText(place), (*request)["askerID"]);
        given.Set("l" + NumberText(place), (*request)["bp"]);
        Write(computer, "BikePartDonation1", given);
    }

    void Race(const std::string& computer, DateTime when) {
        const Value event = call.catalogue.Events().RunningRow(EVENTS, when);
        if (event.Has("id")) {
            Value points = ReadProperty(call, computer, "ClanEventData");
            const bool known = points["Ev_0"]["ID"] == event["id"];
            const std::int64_t sum =
                (known ? points["Ev_0"]["p"].ToLong() : 0) + (call.random.Chance(0.5) ? 10 : 3);
            if (!known && points.Has("Ev_0"))
                points.Set("Ev_1", Value(points["Ev_0"])); // its reward may still wait
            points.Set("T", LONG_AGO);
            points.Set(
                "Ev_0",
                Value::Object({{"ID", event["id"]}, {"p", sum}, {"pW", 0}, {"c", 0}, {"jl", 0}}));
            Write(computer, "ClanEventData", points);
        }
        for (const std::string& player : players) {
            Value goal;
            Attempt([&] { goal = FindGoal(player, when); });
            if (!goal.IsNone())
                return WinFans(computer, goal);
        }
    }

    // The goal that a real member has set for this time.
    Value FindGoal(const std::string& player, DateTime when) {
        const Value goals = ReadProperty(call, player, "ClanData");
        for (int i = 0; goals.Has("ClanGD_" + NumberText(i)); ++i) {
            const Value& goal = goals["ClanGD_" + NumberText(i)];
            if (goal["date"].IsText() && ParseDate(goal["date"].Text()) >= when)
                return goal;
        }
        return {};
    }

    void WinFans(const std::string& computer, const Value& goal) {
        const Value mine = ReadProperty(call, computer, "ClanData")["ClanGD_0"];
        const int fans = mine["date"] == goal["date"] ? mine["reachedP"].IntOr(0) : 0;
        const Value record =
            Value::Object({{"date", goal["date"]},
                           {"goalG", goal["goalG"]},
                           {"rewardName", goal["rewardName"]},
                           {"reachedP", NumberText(fans + call.random.Between(5, 25))}});
        Write(computer, "ClanData",
              Value::Object({{"ClanGD_UpdateTime", LONG_AGO}, {"ClanGD_0", record}}));
    }

    Call& call;
    const std::string clan;
    const std::vector<std::string> computers, players;
};

} // namespace

void SettleClans(Call& call) {
    const Value& content = call.catalogue.Clans();
    if (content.IsNone() || call.db.Number("SELECT count(*) FROM clans WHERE tag = 'computers'"))
        return;
    std::vector<std::string> free = call.db.Texts("SELECT id FROM profiles WHERE computer = 1");
    call.random.Shuffle(free);
    for (const Value& row : content["clans"].Items()) {
        const std::string& name = row[0].Text();
        const std::string clan = Md5("clan/" + name);
        const Value properties = Value::Object(
            {{"logo_id", int(call.random.Index(std::size_t(content["logos"].ToInt())))},
             {"CountryLocale", row[1]},
             {"RequiredTrophies", row[2]}});
        MakeClan(call, clan, {name, "computers", row[4].Text(), true, properties});
        for (int member = 0; member < row[3].ToInt() && !free.empty(); ++member) {
            Enter(call, clan, free.back(), member == 0 ? "owner" : "member");
            PutScore(
                call, clan, free.back(),
                call.db.Number("SELECT value ->> '$' FROM properties WHERE owner = ? AND name = "
                               "'LeagueLevel'",
                               {free.back()}));
            free.pop_back();
        }
    }
}

void AdvanceClan(Call& call, const std::string& clan) {
    const DateTime moved{call.db.Number("SELECT moved FROM clans WHERE id = ?", {clan}),
                         DateKind::UTC};
    const double passed = (call.now - moved).TotalMinutes();
    if (passed < MINUTES_BETWEEN_DEEDS)
        return;
    Members members(call, clan);
    if (members.Sleep())
        return;
    call.db.Change("UPDATE clans SET moved = ? WHERE id = ?", {call.now, clan});
    members.AskForPart();
    // A clan that was never looked at begins now.
    const int deeds =
        moved.ticks == 0 ? 1 : int(std::min<double>(MOST_DEEDS, passed / MINUTES_BETWEEN_DEEDS));
    for (int deed = 1; deed <= deeds; ++deed)
        members.DoSomething(
            moved.ticks == 0 ? call.now : moved + TimeSpan::FromMinutes(passed * deed / deeds));
}

} // namespace Kwy::LocalBackend

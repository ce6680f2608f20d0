#include "localbackend/ClanLife.h"

#include "base/Find.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "localbackend/Boards.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/ClanTalk.h"
#include "localbackend/Clans.h"
#include "localbackend/Computers.h"
#include "localbackend/Leagues.h"
#include "localbackend/Limits.h"
#include "localbackend/Properties.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

namespace Kwy::LocalBackend {

namespace {

constexpr double MINUTES_BETWEEN_LOOKS = 4;
constexpr double DAYS_KEPT = 14; // for so long packs can be claimed
constexpr double REQUEST_DAYS = 2;
constexpr int OPEN_REQUESTS = 2, MOST_GIFTS = 40, GIFT_PROPERTIES = 5;
constexpr int WORDS_A_VISIT = 3;
constexpr double HOURS_BETWEEN_WORDS = 3;
constexpr int MOST_NEWCOMERS = 12;
constexpr double NEAR = 0.8; // to a goal

constexpr const char* EVENTS = "kwy2019_static_clan_events";
constexpr const char* PARTS = "tables/kwy2017_static_bike_exchange_config.json";
constexpr const char* LEAGUES = "tables/kwy2016_static_leaguesLevelUpRewards.json";
constexpr const char* REWARDS = "tables/kwy2017_static_clan_reward_config.json";
constexpr const char* ARRIVAL = "ClanArrival"; // of a computer in a clan that a player has founded
constexpr const char* SETTLED = "computers/";  // begins the tag of the clans of the content

// Members take over the list of events and goals that was saved last. Lists of computer players
// have this date, so that none of theirs is taken over: the computers only add their points to what
// real players have begun.
constexpr const char* LONG_AGO = "01/01/2000 00:00:00";

// The game stores its records as texts, also inside of others.
Value Unfold(const Value& value) {
    return value.IsText() && value.Text().starts_with("{") ? ParseJson(value.Text()) : value;
}

Value ReadProperty(Call& call, const std::string& profile, const std::string& name) {
    Rows row =
        call.db.Read("SELECT value FROM properties WHERE owner = ? AND name = ?", {profile, name});
    return row.Next() ? Unfold(ParseJson(row.Text(0))) : Value();
}

Value Table(const Call& call, const char* path) {
    const auto table = call.catalogue.Download(path);
    return table ? ParseJson(*table) : Value::List();
}

// Real members may write any nonsense into their profiles. If that causes an error, the rest of
// that record is left out, and the player still sees the clan.
template <typename Deed>
void Attempt(Deed deed) {
    try {
        deed();
    } catch (const Error& error) {
        if (!IsBadValue(error) && !dynamic_cast<const MissingKeyError*>(&error))
            throw;
    }
}

struct Goal {
    std::string date, reward;
    DateTime begin, end;
    std::int64_t fans = 0, reached = 0; // of the whole clan
};

struct Event {
    std::string id;
    Value row;
    DateTime begin, end;
};

struct PartRequest {
    std::string asker, part;
    DateTime made;
    int parts = 0;
    bool over = false; // for its asker
    DateTime End() const { return made + TimeSpan::FromDays(REQUEST_DAYS); }
};

struct Gift {
    std::string giver, receiver, part;
    DateTime when;
};

// What the members of one clan have done until now. Most of it follows from the time alone: it is
// the same, however often somebody looks.
class Members {
public:
    Members(Call& call, const std::string& clan, DateTime before)
        : call(call), clan(clan), before(before), computers(Find(1)), players(Find(0)) {}

    bool Sleep() const { return computers.empty() || players.empty(); }

    void Live() {
        for (const std::string& computer : computers)
            PutScore(call, clan, computer, SeasonRating(call, clan, computer));
        ReachGoals();
        RaceEvents();
        ReadGifts();
        for (const std::string& player : players)
            for (const PartRequest& request : RequestsOf(player))
                Give(request);
        Thank();
        Ask();
        Chat();
    }

private:
    std::vector<std::string> Find(int computer) const {
        return call.db.Texts("SELECT m.profile FROM members m JOIN profiles p ON p.id = m.profile "
                             "WHERE m.clan = ? AND p.computer = ? ORDER BY m.profile",
                             {clan, computer});
    }

    void Write(const std::string& profile, const char* name, const Value& value) {
        WriteProperties(call.db, profile, Value::Object({{name, value}}));
    }

    void Speak(const char* moment, const std::string& occasion, const std::string& name,
               DateTime when) {
        if (words > 0 && Say(call, clan, moment, occasion, name, when))
            --words;
    }

    // Members who came later take no part.
    bool WasHere(const std::string& computer, DateTime then) const {
        const Value arrival = ReadProperty(call, computer, ARRIVAL);
        return arrival["clan"] != clan || arrival["ticks"].ToLong() <= then.ticks;
    }

    // --- Goals

    // Those that real members have set.
    std::map<std::string, Goal> FindGoals() {
        std::map<std::string, double> minutes;
        const Value rewards = Table(call, REWARDS);
        for (const Value& row : rewards.Items())
            minutes[row["pack_reward_name"].Text()] = row["clan_reward_length"].ToInt();
        std::map<std::string, Goal> goals;
        for (const std::string& player : players)
            Attempt([&] {
                const Value saved = ReadProperty(call, player, "ClanData");
                for (int i = 0; saved.Has("ClanGD_" + NumberText(i)); ++i) {
                    const Value each = Unfold(saved["ClanGD_" + NumberText(i)]);
                    const DateTime end = ParseDate(each["date"].Text());
                    if (end + TimeSpan::FromDays(DAYS_KEPT) < call.now)
                        continue;
                    Goal& goal = goals[each["date"].Text()];
                    goal.date = each["date"].Text();
                    goal.reward = each["rewardName"].TextOr("");
                    const auto length = minutes.find(goal.reward);
                    goal.end = end;
                    goal.begin = end - TimeSpan::FromMinutes(
                                           length == minutes.end() ? 24 * 60 : length->second);
                    goal.fans = ScoreWithin(std::max(goal.fans, each["goalG"].ToLong()));
                    goal.reached += std::max(0, each["reachedP"].IntOr(0));
                }
            });
        return goals;
    }

    // Computer players mostly win their share and a little more. So a clan can reach a goal before
    // its real members have won all of their own share.
    void ReachGoals() {
        std::map<std::string, Goal> goals = FindGoals();
        std::map<std::string, int> fansOfDuel, stakes;
        const Value leagues = Table(call, LEAGUES);
        for (const Value& row : leagues.Items())
            fansOfDuel[row["league"].Text()] = row["head_to_head_match_fans_reward"].ToInt();
        double all = 0;
        for (const auto* members : {&computers, &players})
            for (const std::string& member : *members) {
                const auto found = fansOfDuel.find(
                    ReadProperty(call, member, "LeagueInternalName").TextOr("Trainee"));
                all += stakes[member] = found == fansOfDuel.end() ? 10 : std::max(1, found->second);
            }
        for (const std::string& computer : computers) {
            const Value saved = ReadProperty(call, computer, "ClanData");
            std::map<std::string, int> had; // members come and go: what is won stays
            for (int i = 0; saved.Has("ClanGD_" + NumberText(i)); ++i) {
                const Value& goal = saved["ClanGD_" + NumberText(i)];
                had[goal["date"].Text()] = goal["reachedP"].IntOr(0);
            }
            Value record = Value::Object({{"ClanGD_UpdateTime", LONG_AGO}});
            for (auto& [date, goal] : goals) {
                const int stake = stakes[computer];
                const double share =
                    goal.fans * stake / all * (0.95 + 0.2 * Talent(date, computer));
                const double passed = std::clamp((call.now - goal.begin).ticks /
                                                     double((goal.end - goal.begin).ticks),
                                                 0.0, 1.0);
                const double duels = std::max(1.0, std::round(share / stake));
                const std::int64_t fans =
                    WasHere(computer, goal.begin)
                        ? std::max<std::int64_t>(
                              had[date], Nearest(share * std::floor(passed * duels) / duels))
                        : 0;
                goal.reached += fans;
                record.Set("ClanGD_" + NumberText(std::int64_t(record.Size()) - 1),
                           Value::Object({{"date", date},
                                          {"goalG", NumberText(goal.fans)},
                                          {"rewardName", goal.reward},
                                          {"reachedP", NumberText(fans)}}));
            }
            Write(computer, "ClanData", record);
        }
        for (const auto& [date, goal] : goals) {
            if (goal.end < call.now || goal.fans <= 0)
                continue;
            if (goal.reached >= goal.fans)
                Speak("reached", "reached/" + date, "", call.now);
            else if (double(goal.reached) >= double(goal.fans) * NEAR)
                Speak("near", "near/" + date, "", call.now);
        }
    }

    // --- Events

    // From the riders that they assign on one of the first two days, and from races.
    std::int64_t PointsOf(const std::string& computer, const Event& event) const {
        if (!WasHere(computer, event.begin))
            return 0;
        const double days = (std::min(call.now, event.end) - event.begin).TotalDays();
        const double rating =
            double(call.db.Number("SELECT team_rating FROM profiles WHERE id = ?", {computer}));
        const bool assigned = days >= 2 * Talent("riders" + event.id, computer);
        const double racing = 85 + 340 * Talent("races" + event.id, computer);
        return (assigned ? Nearest(rating * rating / 5) : 0) + Cut(racing * days / 5) * 5;
    }

    std::vector<Event> FindEvents() const {
        std::vector<Event> events;
        for (DateTime day = call.now; day + TimeSpan::FromDays(DAYS_KEPT) > call.now;) {
            const auto period = call.catalogue.Events().Running(EVENTS, day);
            const Value row = call.catalogue.Events().RunningRow(EVENTS, day);
            if (!period || period->begin > day || !row.Has("id"))
                break;
            events.push_back({row["id"].Text(), row, period->begin, period->end});
            day = period->begin - TimeSpan{1};
        }
        return events;
    }

    void RaceEvents() {
        const std::vector<Event> events = FindEvents();
        if (events.empty())
            return;
        std::int64_t sum = 0;
        for (const std::string& computer : computers) {
            Value record = Value::Object({{"T", LONG_AGO}});
            for (std::size_t i = 0; i < events.size(); ++i) {
                const std::int64_t points = ScoreWithin(PointsOf(computer, events[i]));
                sum += i == 0 ? points : 0;
                record.Set("Ev_" + std::to_string(i),
                           Value::Object({{"ID", events[i].id},
                                          {"p", points},
                                          {"pW", 0},
                                          {"c", 0},
                                          {"jl", int(!WasHere(computer, events[i].begin))}}));
            }
            Write(computer, "ClanEventData", record);
        }
        for (const std::string& player : players)
            Attempt([&] {
                const Value saved = ReadProperty(call, player, "ClanEventData");
                for (int i = 0; saved.Has("Ev_" + NumberText(i)); ++i) {
                    const Value event = Unfold(saved["Ev_" + NumberText(i)]);
                    if (event["ID"] == events.front().id)
                        sum += std::max(0, event["p"].IntOr(0));
                }
            });
        for (int tier = 4; tier > 0; --tier)
            if (const int points = events.front().row["p" + NumberText(tier) + "_p"].IntOr(0);
                points > 0 && sum >= points)
                return Speak("tier", "tier/" + events.front().id + "/" + NumberText(tier), "",
                             call.now);
    }

    // --- Parts

    bool HasBeen(std::int64_t ticks) const { return ticks >= 0 && ticks <= call.now.ticks; }

    std::vector<PartRequest> RequestsOf(const std::string& member) const {
        std::vector<PartRequest> requests;
        Attempt([&] {
            const Value saved = ReadProperty(call, member, "BikePartRequest");
            for (int i = 0; saved.Has("rr_" + NumberText(i)); ++i) {
                const Value each = Unfold(saved["rr_" + NumberText(i)]);
                if (!HasBeen(each["trt"].ToLong()))
                    continue;
                requests.push_back({member, each["bp"].Text(),
                                    DateTime{each["trt"].ToLong(), DateKind::UTC},
                                    std::max(0, each["aoer"].ToInt()), each["c"].IntOr(0) == 1});
            }
        });
        return requests;
    }

    void ReadGifts() {
        for (const auto* members : {&computers, &players})
            for (const std::string& giver : *members)
                for (int part = 1; part <= GIFT_PROPERTIES; ++part)
                    Attempt([&] {
                        const Value saved =
                            ReadProperty(call, giver, "BikePartDonation" + NumberText(part));
                        if (!saved.IsObject())
                            return;
                        for (const auto& [key, when] : saved.Pairs())
                            if (key.starts_with("t") && HasBeen(when.ToLong()))
                                gifts.push_back({giver, saved["r" + key.substr(1)].TextOr(""),
                                                 saved["l" + key.substr(1)].TextOr(""),
                                                 DateTime{when.ToLong(), DateKind::UTC}});
                    });
    }

    std::vector<const Gift*> GiftsFor(const PartRequest& request) const {
        std::vector<const Gift*> found;
        for (const Gift& gift : gifts)
            if (gift.receiver == request.asker && gift.part == request.part &&
                gift.when > request.made && gift.when < request.End())
                found.push_back(&gift);
        return found;
    }

    // About one part an hour, also for the time since the last visit.
    void Give(const PartRequest& request) {
        if (request.over || request.End() + TimeSpan::FromDays(DAYS_KEPT) < call.now)
            return;
        const double hours = (std::min(call.now, request.End()) - request.made).TotalHours();
        const int due = int(std::clamp(hours, 0.0, double(std::min(request.parts, MOST_GIFTS))));
        for (int given = int(GiftsFor(request).size()); given < due; ++given) {
            const std::string& giver = call.random.Choice(computers);
            const double late = 0.5 * Talent(NumberText(given), giver);
            gifts.push_back({giver, request.asker, request.part,
                             request.made + TimeSpan::FromHours(given + 1 - late)});
            std::vector<const Gift*> his;
            for (const Gift& gift : gifts)
                if (gift.giver == giver && gift.when + TimeSpan::FromDays(DAYS_KEPT) > call.now)
                    his.push_back(&gift);
            Value record = Value::Object();
            for (std::size_t i = his.size() - std::min<std::size_t>(his.size(), MOST_GIFTS), to = 0;
                 i < his.size(); ++i, ++to) {
                record.Set("t" + std::to_string(to), NumberText(his[i]->when.ticks));
                record.Set("r" + std::to_string(to), his[i]->receiver);
                record.Set("l" + std::to_string(to), his[i]->part);
            }
            Write(giver, "BikePartDonation1", record);
        }
    }

    // Mostly two of them need a part, if possible one that a real member has twice, else once.
    void Ask() {
        int open = 0;
        std::vector<std::string> askers;
        for (const std::string& computer : computers) {
            const std::vector<PartRequest> requests = RequestsOf(computer);
            if (requests.empty() || requests.front().End() < call.now)
                askers.push_back(computer);
            else
                open += int(GiftsFor(requests.front()).size()) < requests.front().parts;
        }
        const Value parts = Table(call, PARTS);
        const auto ownedBySomebody = [&](int least) {
            std::vector<Value> found;
            for (const Value& row : parts.Items())
                if (std::ranges::any_of(players, [&](const std::string& player) {
                        return call.db.Number(
                                   "SELECT quantity FROM inventory WHERE profile = ? AND item = ?",
                                   {player, row["label"].Text()}) >= least;
                    }))
                    found.push_back(row);
            return found;
        };
        std::vector<Value> owned = ownedBySomebody(2);
        if (owned.empty())
            owned = ownedBySomebody(1);
        if (parts.Empty())
            return;
        call.random.Shuffle(askers);
        for (; open < OPEN_REQUESTS && !askers.empty(); ++open, askers.pop_back()) {
            // The table begins with what beginners find first.
            constexpr std::size_t SIMPLE_PARTS = 5;
            const Value& row = owned.empty()
                                   ? parts[call.random.Index(std::min(parts.Size(), SIMPLE_PARTS))]
                                   : call.random.Choice(owned);
            const std::string& asker = askers.back();
            const Value request = Value::Object({{"trt", NumberText(call.now.ticks)},
                                                 {"askerID", asker},
                                                 {"askerName", NameOf(call, asker)},
                                                 {"bp", row["label"]},
                                                 {"aoer", row["elements_in_request"].ToInt()},
                                                 {"cisc", row["cost_of_request"].ToInt()},
                                                 {"e", 0},
                                                 {"c", 0}});
            Write(asker, "BikePartRequest",
                  WriteJson(Value::Object({{"rr_0", WriteJson(request)}})));
        }
    }

    void Thank() {
        for (const std::string& computer : computers)
            for (const PartRequest& request : RequestsOf(computer))
                for (const Gift* gift : GiftsFor(request))
                    if (gift->when > before && Contains(players, gift->giver))
                        return Speak("thanks",
                                     "thanks/" + gift->giver + NumberText(gift->when.ticks),
                                     NameOf(call, gift->giver), call.now);
    }

    // The messages that are left for this visit are small talk, more of it after a longer absence.
    void Chat() {
        const DateTime since = std::max(before, call.now - TimeSpan::FromDays(1));
        const double hours = (call.now - since).TotalHours();
        for (int left = words; left > 0; --left)
            if (call.random.Chance(hours / HOURS_BETWEEN_WORDS / left))
                Speak("talk", "", "", since + TimeSpan::FromHours(hours * call.random.Share()));
    }

    Call& call;
    const std::string clan;
    const DateTime before;
    const std::vector<std::string> computers, players;
    std::vector<Gift> gifts;
    int words = WORDS_A_VISIT;
};

// Two computer players come to a new clan within ten minutes, then one every few hours. Whom the
// owner removes does not come back, unless he has joined another new clan since.
void Arrive(Call& call, const std::string& clan) {
    for (;;) {
        Rows came = call.db.Read(
            "SELECT count(*), max(a.value ->> '$.ticks'), "
            "sum(EXISTS (SELECT 1 FROM members m WHERE m.profile = p.id AND m.clan = ?2)) "
            "FROM profiles p JOIN properties a ON a.owner = p.id AND a.name = ?1 "
            "WHERE p.computer = 1 AND a.value ->> '$.clan' = ?2",
            {ARRIVAL, clan});
        came.Next();
        Rows about = call.db.Read("SELECT b.created, c.members, "
                                  "ifnull(c.properties ->> '$.RequiredTrophies', 0) "
                                  "FROM clans c JOIN boards b ON b.id = c.id WHERE c.id = ? AND "
                                  "c.is_open = 1 AND c.tag NOT LIKE ? || '%'",
                                  {clan, SETTLED});
        if (!about.Next() || came.Number(2) >= MOST_NEWCOMERS || about.Number(1) >= MOST_MEMBERS)
            return;
        const std::int64_t count = came.Number(0);
        const DateTime when =
            count < 2 ? about.Date(0) + TimeSpan::FromMinutes(count == 0 ? 2 : 8)
                      : DateTime{came.Number(1), DateKind::UTC} +
                            TimeSpan::FromHours(3 + 2 * Talent(clan, NumberText(count)));
        const std::vector<std::string> free = call.db.Texts(
            "SELECT p.id FROM profiles p JOIN properties f ON f.owner = p.id AND "
            "f.name = 'LeagueLevel' AND f.value ->> '$' >= ? WHERE p.computer = 1 AND "
            "p.id NOT IN (SELECT profile FROM members) AND NOT EXISTS (SELECT 1 FROM properties a "
            "WHERE a.owner = p.id AND a.name = ? AND a.value ->> '$.clan' = ?) "
            "ORDER BY f.value ->> '$' LIMIT 6",
            {about.Number(2), ARRIVAL, clan});
        if (when > call.now || free.empty())
            return;
        const std::string& newcomer = call.random.Choice(free);
        Enter(call, clan, newcomer, "member");
        WriteProperties(
            call.db, newcomer,
            Value::Object({{ARRIVAL, Value::Object({{"clan", clan}, {"ticks", when.ticks}})}}));
        Say(call, clan, "arrival", "arrival/" + newcomer, "", when, newcomer);
    }
}

} // namespace

// Four clans have many members and room for friends. Each member has the fans that his clan asks
// for. The weakest go first, and every sixth computer player stays free for clans that players
// found.
void SettleClans(Call& call) {
    const Value& content = call.catalogue.Clans();
    if (content.IsNone())
        return;
    const std::string tag =
        SETTLED +
        Md5(WriteJson(content["clans"]) + WriteJson(call.catalogue.Players())).substr(0, 8);
    if (call.db.Number("SELECT count(*) FROM clans WHERE tag = ?", {tag}))
        return;
    // When the content changes, its old clans go unless they have a real member.
    for (const std::string& clan : call.db.Texts(
             "SELECT id FROM clans c WHERE tag LIKE 'computers%' AND NOT EXISTS (SELECT 1 FROM "
             "members m JOIN profiles p ON p.id = m.profile WHERE m.clan = c.id AND p.computer = "
             "0)"))
        RemoveClan(call, clan);
    call.db.Change("UPDATE clans SET tag = ? WHERE tag LIKE 'computers%'", {tag});

    std::vector<std::string> free = call.db.Texts(
        "SELECT p.id FROM profiles p JOIN properties f ON f.owner = p.id AND "
        "f.name = 'LeagueLevel' WHERE p.computer = 1 AND p.id NOT IN (SELECT profile FROM members) "
        "ORDER BY f.value ->> '$'");
    for (std::size_t i = free.size() / 6 * 6; i >= 6; i -= 6)
        free.erase(free.begin() + std::ptrdiff_t(i) - 1);
    std::vector<Value> clans = content["clans"].Items();
    std::ranges::stable_sort(clans, [](const Value& a, const Value& b) {
        return std::pair(a[2].ToInt(), -a[3].ToInt()) < std::pair(b[2].ToInt(), -b[3].ToInt());
    });
    int badge = 0;
    for (const Value& row : clans) {
        const std::string& name = row[0].Text();
        const std::string clan = Md5("clan/" + name);
        if (call.db.Number("SELECT count(*) FROM clans WHERE id = ?1 OR name = ?2", {clan, name}))
            continue;
        const Value properties =
            Value::Object({{"logo_id", badge++ * 7 % content["logos"].ToInt()}, // each another one
                           {"CountryLocale", row[1]},
                           {"RequiredTrophies", row[2]}});
        MakeClan(call, clan, {name, tag, row[4].Text(), true, properties});
        auto next = free.begin();
        for (int member = 0; next != free.end() && member < row[3].ToInt();) {
            const std::int64_t fans = SeasonRating(call, clan, *next);
            if (RatingOf(call, *next) < row[2].ToInt()) {
                ++next;
                continue;
            }
            Enter(call, clan, *next, member++ == 0 ? "owner" : "member");
            PutScore(call, clan, *next, fans);
            next = free.erase(next);
        }
    }
}

void MoveScores(Call& call) {
    std::vector<std::pair<std::string, std::string>> members;
    for (Rows member = call.db.Read("SELECT m.clan, m.profile FROM members m JOIN profiles p "
                                    "ON p.id = m.profile WHERE p.computer = 1");
         member.Next();)
        members.emplace_back(member.Text(0), member.Text(1));
    for (const auto& [clan, computer] : members)
        PutScore(call, clan, computer, SeasonRating(call, clan, computer));
}

void AdvanceClan(Call& call, const std::string& clan) {
    const DateTime moved{call.db.Number("SELECT moved FROM clans WHERE id = ?", {clan}),
                         DateKind::UTC};
    if ((call.now - moved).TotalMinutes() < MINUTES_BETWEEN_LOOKS)
        return;
    Arrive(call, clan);
    // In a clan that a player has founded, nothing has happened before that.
    const DateTime founded{
        call.db.Number("SELECT ifnull(max(b.created), 0) FROM clans c JOIN boards b ON b.id = c.id "
                       "WHERE c.id = ? AND c.tag NOT LIKE ? || '%'",
                       {clan, SETTLED}),
        DateKind::UTC};
    Members members(call, clan, std::max(moved, founded));
    if (members.Sleep())
        return;
    call.db.Change("UPDATE clans SET moved = ? WHERE id = ?", {call.now, clan});
    members.Live();
}

} // namespace Kwy::LocalBackend

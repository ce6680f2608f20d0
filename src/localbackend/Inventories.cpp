#include "localbackend/Inventories.h"

#include "base/Numbers.h"
#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"

#include <algorithm>
#include <limits>

// What players own: an amount for each item label.
namespace Kwy::LocalBackend {

static const Tables INVENTORIES_TABLES(R"sql(
-- "since" is the moment from which refills and production of the item count.
CREATE TABLE IF NOT EXISTS inventory (
    profile TEXT, item TEXT, quantity INTEGER NOT NULL, since INTEGER NOT NULL,
    PRIMARY KEY (profile, item)) WITHOUT ROWID;
)sql");

namespace {

constexpr std::int64_t MOST = std::numeric_limits<std::uint32_t>::max(); // clients read no more

std::string InventoryText(Call& call) {
    ObjectText items;
    for (Rows row = call.db.Read("SELECT item, quantity FROM inventory "
                                 "WHERE profile = ? AND quantity > 0",
                                 {call.profile});
         row.Next();)
        items.Add(row.Text(0), row.Number(1));
    return ObjectText()
        .Add("id", call.profile)
        .AddJson("properties", ObjectText().AddJson("items", items.Text()).Text())
        .Text();
}

struct Holding {
    std::int64_t quantity = 0;
    DateTime since;
};

Holding Find(Call& call, const std::string& profile, const std::string& item) {
    Rows row = call.db.Read("SELECT quantity, since FROM inventory WHERE profile = ? AND item = ?",
                            {profile, item});
    return row.Next() ? Holding{row.Number(0), row.Date(1)} : Holding{0, call.now};
}

// What whole intervals have brought since then, and from when the next one counts.
std::pair<std::int64_t, DateTime> Grow(const Value& rule, DateTime since, DateTime now) {
    const std::int64_t length =
        std::max<std::int64_t>(1, rule["interval_seconds"].LongOr(1)) * TimeSpan::TICKS_PER_SECOND;
    const std::int64_t intervals = std::max<std::int64_t>(0, (now - since).ticks / length);
    const std::int64_t gain = rule["value_gained"].LongOr(1), most = rule["max"].LongOr(0);
    if (intervals * gain >= most)
        return {most, now}; // a full store stops counting
    return {intervals * gain, since + TimeSpan{intervals * length}};
}

// Some items come back by themselves, up to their limit.
void Refill(Call& call, const std::string& profile, const std::string& item, const Value& rule) {
    const Holding held = Find(call, profile, item);
    const std::int64_t most = rule["max"].LongOr(0);
    const auto [gained, since] = Grow(rule, held.since, call.now);
    if (held.quantity >= most || gained == 0)
        return;
    call.db.Change("INSERT INTO inventory (profile, item, quantity, since) VALUES (?, ?, ?, ?) "
                   "ON CONFLICT DO UPDATE SET quantity = excluded.quantity, since = excluded.since",
                   {profile, item, std::min(most, held.quantity + gained), since});
}

// "camp_b_hall_lvl3" is the level after "camp_b_hall_lvl2"; empty for items without levels.
std::string OtherLevel(const std::string& item, int step) {
    const std::size_t end = item.find_last_not_of("0123456789") + 1;
    const auto level = TryParseInt(std::string_view(item).substr(end));
    return level ? item.substr(0, end) + NumberText(*level + step) : "";
}

} // namespace

Amounts ReadAmounts(const Value& object) {
    Amounts amounts;
    if (!object.IsNone())
        for (const auto& [label, amount] : object.Pairs())
            amounts.emplace_back(label, amount.ToUnsigned());
    return amounts;
}

Amounts Times(Amounts amounts, std::int64_t factor) {
    for (auto& [label, amount] : amounts)
        amount *= factor;
    return amounts;
}

Value AmountsValue(const Amounts& amounts) {
    Value value = Value::Object();
    for (const auto& [label, amount] : amounts)
        value.Set(label, amount);
    return value;
}

bool Same(Amounts a, Amounts b) {
    std::ranges::sort(a);
    std::ranges::sort(b);
    return a == b;
}

void AddItems(Call& call, const std::string& profile, const Amounts& items) {
    AddItems(call, profile, items, call.now);
}

void AddItems(Call& call, const std::string& profile, const Amounts& items, DateTime since) {
    for (const auto& [item, amount] : items)
        call.db.Change("INSERT INTO inventory (profile, item, quantity, since) "
                       "VALUES (?1, ?2, min(?3, ?4), ?5) ON CONFLICT DO UPDATE SET "
                       "since = CASE quantity WHEN 0 THEN ?5 ELSE since END, "
                       "quantity = min(quantity + ?3, ?4)",
                       {profile, item, amount, MOST, since});
}

DateTime ProducingSince(Call& call, const std::string& item, DateTime then) {
    if (!call.catalogue.Item(item)["produces"]["keep_production_after_upgrade"].BoolOr(false))
        return then;
    const Holding before = Find(call, call.profile, OtherLevel(item, -1));
    return before.quantity > 0 ? before.since : then;
}

void RemoveItems(Call& call, const std::string& profile, const Amounts& items) {
    for (const auto& [item, amount] : items) {
        const Value& rule = call.catalogue.Item(item)["autorefill"];
        if (!rule.IsNone())
            Refill(call, profile, item, rule);
        // Refills begin to count when the first of a full store is taken.
        const int changed = call.db.Change(
            "UPDATE inventory SET since = CASE WHEN quantity >= ?4 THEN ?5 ELSE since END, "
            "quantity = quantity - ?3 WHERE profile = ?1 AND item = ?2 AND quantity >= ?3",
            {profile, item, amount, rule["max"].LongOr(MOST + 1), call.now});
        if (!changed && amount > 0)
            throw Refusal(TOO_POOR, "There is not enough " + item);
    }
}

static std::string ShowInventory(Call& call) {
    return InventoryText(call);
}

static std::string RefreshInventory(Call& call) {
    for (const Value& label : call.body.At("items").Items()) {
        const std::string& item = label.Text();
        const Value& content = call.catalogue.Item(item);
        if (const Value* refill = content.Find("autorefill"))
            Refill(call, call.profile, item, *refill);
        const Value* producer = content.Find("produces");
        const Holding held = Find(call, call.profile, item);
        // Only the highest level of a building works.
        if (!producer || held.quantity == 0 ||
            Find(call, call.profile, OtherLevel(item, 1)).quantity > 0)
            continue;
        const auto [made, since] = Grow(*producer, held.since, call.now);
        call.db.Change("UPDATE inventory SET since = ? WHERE profile = ? AND item = ?",
                       {since, call.profile, item});
        if (made > 0)
            AddItems(call, call.profile, {{(*producer)["produced_item_label"].Text(), made}});
    }
    return InventoryText(call);
}

static std::string ModifyInventory(Call& call) {
    const Amounts add = ReadAmounts(call.body["to_add"]),
                  remove = ReadAmounts(call.body["to_remove"]);
    if (add.empty() && remove.empty())
        throw Refusal(MISSING_ARGUMENT, "The order neither adds nor removes anything");
    RemoveItems(call, call.profile, remove);
    AddItems(call, call.profile, add);
    return InventoryText(call);
}

static const Routes INVENTORIES_ROUTES{
    {"GET", "/profiles/{application}/{profile}/inventory", "profile", SHOWN, ShowInventory},
    {"POST", "/inventory/refresh", "profile_id", CREATED_ONE, RefreshInventory},
    {"POST", "/inventory/modify", "profile_id", CREATED_ONE, ModifyInventory},
};

} // namespace Kwy::LocalBackend

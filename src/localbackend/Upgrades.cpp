#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Inventories.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"
#include "localbackend/Tables.h"
#include "localbackend/Transactions.h"

#include <algorithm>
#include <cmath>

// Upgrades take their price at the start and their time until the end; then they give one item.
// Trainings, buildings and technologies are upgrades.
namespace Kwy::LocalBackend {

static const Tables UPGRADES_TABLES(R"sql(
-- An upgrade stays until it is finished or sped up; then it names the transaction that ended it.
CREATE TABLE IF NOT EXISTS upgrades (
    id TEXT PRIMARY KEY, profile TEXT NOT NULL, item TEXT NOT NULL, begins INTEGER NOT NULL,
    ends INTEGER NOT NULL, price TEXT NOT NULL, user_data TEXT, ended_by TEXT);
CREATE INDEX IF NOT EXISTS running_upgrades ON upgrades (profile) WHERE ended_by IS NULL;
)sql");

namespace {

// Clients offer the end a little early, and their clocks differ from ours.
constexpr double PATIENCE_SECONDS = 3;

const Listing UPGRADES{"upgrades",
                       "id, profile, item, begins, ends, price",
                       {{"id", "id"},
                        {"profile_id", "profile"},
                        {"item_label", "item"},
                        {"start_date", "begins", FieldKind::DATE},
                        {"end_date", "ends", FieldKind::DATE}}};

std::string UpgradeText(const Call& call, const Rows& upgrade) {
    return ObjectText()
        .Add("id", upgrade.Text(0))
        .Add("application_id", call.applicationKey)
        .Add("profile_id", upgrade.Text(1))
        .AddDate("start_date", upgrade.Date(3))
        .AddDate("end_date", upgrade.Date(4))
        .Add("item_label", upgrade.Text(2))
        .AddStored("upgrade_price", upgrade.Text(5))
        .Text();
}

bool SamePrice(const Value& a, const Value& b) {
    return Same(ReadAmounts(a["price"]), ReadAmounts(b["price"])) &&
           Same(ReadAmounts(a["speedup_price"]), ReadAmounts(b["speedup_price"])) &&
           a["duration_seconds"].ToUnsigned() == b["duration_seconds"].ToUnsigned();
}

// The entry of the catalogue that the client chose.
const Value& FindPrice(const Value& item, const Value& wanted, const std::string& label) {
    const Value& prices = item["upgrade_prices"];
    if (prices.Empty())
        throw Refusal(NOT_UPGRADABLE, label + " has no upgrade");
    for (const Value& price : prices.Items())
        if (SamePrice(price, wanted))
            return price;
    throw Refusal(WRONG_PRICE, "This is not the upgrade price of " + label);
}

struct Upgrade {
    std::string id, item, endedBy;
    DateTime end;
    Value price;
    std::string userData;

    double SecondsLeft(DateTime now) const { return std::max(0.0, (end - now).TotalSeconds()); }
};

Upgrade FindOwn(Call& call) {
    Rows row = call.db.Read("SELECT profile, item, ends, price, user_data, ended_by FROM upgrades "
                            "WHERE id = ?",
                            {call.Text("id")});
    if (!row.Next())
        throw Refusal(NOT_FOUND, "There is no such upgrade");
    if (row.Text(0) != call.profile)
        throw Refusal(NOT_YOURS, "This is the upgrade of somebody else");
    return {call.Text("id"),        row.Text(1), row.Text(5), row.Date(2),
            ParseJson(row.Text(3)), row.Text(4)};
}

// What it costs to end an upgrade at once. Clients reckon in 32-bit decimals, and so must we: with
// 64 bits some prices would be rounded the other way.
Amounts Fee(const Call& call, const Upgrade& upgrade, double secondsLeft) {
    const Value& factors = call.catalogue.Content("Setting", "SpeedupFactors")["data"];
    const float a = factors["factor_a"].FloatOr(0.0443f), b = factors["factor_b"].FloatOr(0.7558f),
                c = factors["factor_c"].FloatOr(1);
    const float left = float(std::floor(secondsLeft));
    const std::int64_t factor = left > 0 ? std::int64_t(std::floor(a * std::pow(left, b) + c)) : 0;
    Amounts fee = ReadAmounts(upgrade.price["speedup_price"]);
    for (auto& [label, amount] : fee)
        amount = std::llrint(float(amount * factor));
    return fee;
}

std::string End(Call& call, const Upgrade& upgrade, const Amounts& fee) {
    RemoveItems(call, call.profile, fee);
    AddItems(call, call.profile, {{upgrade.item, 1}},
             ProducingSince(call, upgrade.item, std::min(upgrade.end, call.now)));
    Value details = Value::Object({{"price", upgrade.price},
                                   {"produced_item", upgrade.item},
                                   {"speedup_fee", AmountsValue(fee)}});
    if (!upgrade.userData.empty())
        details.Set("user_data", upgrade.userData);
    const std::string transaction = Record(call, "ItemUpgrade", "completed", details);
    call.db.Change("UPDATE upgrades SET ended_by = ? WHERE id = ?", {transaction, upgrade.id});
    return TransactionText(call, transaction);
}

// A level of the camp is reached once for ever, so two phones that order it mean the same work.
// Trainings have no such label: several riders may be at the same level.
Rows FindFirstOrder(Call& call, const std::string& label) {
    const std::string ofCamp = label.starts_with("camp_") ? label : "";
    return Query().Find(call.db, UPGRADES, "profile = ? AND item = ?", {call.profile, ofCamp});
}

} // namespace

static std::string StartUpgrade(Call& call) {
    const std::string& label = call.Text("item_label");
    const Value& price =
        FindPrice(call.catalogue.Item(label), call.body.At("upgrade_price"), label);
    if (Rows first = FindFirstOrder(call, label); first.Next())
        return UpgradeText(call, first);
    RemoveItems(call, call.profile, ReadAmounts(price["price"]));
    const std::string id = call.NewId();
    call.db.Change("INSERT INTO upgrades (id, profile, item, begins, ends, price, user_data) "
                   "VALUES (?, ?, ?, ?, ?, ?, ?)",
                   {id, call.profile, label, call.now,
                    call.now + TimeSpan::FromSeconds(price["duration_seconds"].ToUnsigned()),
                    WriteJson(price), call.body["user_data"].TextOr("")});
    Rows upgrade = Query().Find(call.db, UPGRADES, "id = ?", {id});
    upgrade.Next();
    return UpgradeText(call, upgrade);
}

static std::string FinishUpgrade(Call& call) {
    const Upgrade upgrade = FindOwn(call);
    if (!upgrade.endedBy.empty()) // asked again after a lost answer
        return TransactionText(call, upgrade.endedBy);
    if (upgrade.SecondsLeft(call.now) > PATIENCE_SECONDS)
        throw Refusal(NOT_FINISHED, "The upgrade takes longer");
    return End(call, upgrade, Fee(call, upgrade, 0));
}

// The client names the most that it will pay. It reckoned a moment ago, when more time was left, or
// with a clock that runs ahead.
static std::string SpeedUpUpgrade(Call& call) {
    const Upgrade upgrade = FindOwn(call);
    if (!upgrade.endedBy.empty())
        return TransactionText(call, upgrade.endedBy);
    const Value& offer = call.body.At("speedup_price");
    const double left = upgrade.SecondsLeft(call.now);
    Amounts fee = Fee(call, upgrade, left);
    const Amounts least = Fee(call, upgrade, std::max(0.0, left - PATIENCE_SECONDS));
    for (std::size_t i = 0; i < fee.size(); ++i) {
        const std::int64_t offered = offer[fee[i].first].ToUnsigned();
        if (offered < least[i].second)
            throw Refusal(WRONG_PRICE, "The upgrade takes too long for this price");
        fee[i].second = std::min(fee[i].second, offered);
    }
    return End(call, upgrade, fee);
}

static std::string ListUpgrades(Call& call) {
    call.OnlyOwn("profile_id");
    ListText upgrades;
    for (Rows upgrade =
             call.query.Find(call.db, UPGRADES, "profile = ? AND ended_by IS NULL", {call.profile});
         upgrade.Next();)
        upgrades.Add(UpgradeText(call, upgrade));
    return upgrades.Text();
}

static const Routes UPGRADES_ROUTES{
    {"POST", "/upgrades/start", "profile_id", CREATED, StartUpgrade},
    {"POST", "/upgrades/finish", EVERY_SESSION, CREATED, FinishUpgrade},
    {"POST", "/upgrades/speedup", EVERY_SESSION, CREATED, SpeedUpUpgrade},
    {"GET", "/upgrades/{application}", EVERY_SESSION, SHOWN, ListUpgrades},
};

} // namespace Kwy::LocalBackend

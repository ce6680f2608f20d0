#include "localbackend/Call.h"
#include "localbackend/Catalogue.h"
#include "localbackend/Inventories.h"
#include "localbackend/Properties.h"
#include "localbackend/Routes.h"
#include "localbackend/Secrets.h"
#include "localbackend/Tables.h"
#include "localbackend/Transactions.h"

#include <algorithm>

// Purchases with what players own and with real money, and the record of both.
namespace Kwy::LocalBackend {

static const Tables PURCHASES_TABLES(R"sql(
CREATE TABLE IF NOT EXISTS transactions (
    id TEXT PRIMARY KEY, account TEXT NOT NULL, profile TEXT NOT NULL, type TEXT NOT NULL,
    status TEXT NOT NULL, created INTEGER NOT NULL, updated INTEGER NOT NULL,
    properties TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS transactions_of_profile ON transactions (profile, type);
CREATE TABLE IF NOT EXISTS receipts (receipt TEXT PRIMARY KEY, transaction_id TEXT NOT NULL)
    WITHOUT ROWID;
)sql");

namespace {

const Listing TRANSACTIONS{"transactions",
                           "id, account, profile, type, status, created, updated, properties",
                           {{"id", "id"},
                            {"type", "type"},
                            {"status", "status"},
                            {"account_id", "account"},
                            {"profile_id", "profile"},
                            {"created", "created", FieldKind::DATE},
                            {"updated", "updated", FieldKind::DATE}},
                           PROPERTY_IN_COLUMN,
                           true};

std::string EntryText(const Call& call, const Rows& entry) {
    return ObjectText()
        .Add("id", entry.Text(0))
        .Add("application_id", call.applicationKey)
        .Add("account_id", entry.Text(1))
        .Add("profile_id", entry.Text(2))
        .Add("type", entry.Text(3))
        .Add("status", entry.Text(4))
        .AddDate("created", entry.Date(5))
        .AddDate("updated", entry.Date(6))
        .AddStored("properties", entry.Text(7))
        .Text();
}

// Prices of the catalogue are alternatives, each due as a whole.
bool IsOffered(const Value& content, const Amounts& price, std::int64_t quantity) {
    const Value& offers = content["price"];
    return offers.IsList() && std::ranges::any_of(offers.Items(), [&](const Value& offer) {
               return Same(Times(ReadAmounts(offer), quantity), price);
           });
}

Amounts Contents(const Value& package, const char* key) {
    Amounts items;
    for (const Value& added : package[key].Items())
        items.emplace_back(added.At("item_label").Text(), added.At("quantity").ToUnsigned());
    return items;
}

void SetStatus(Call& call, const std::string& transaction, const char* status) {
    call.db.Change("UPDATE transactions SET status = ?, updated = ? WHERE id = ?",
                   {status, call.now, transaction});
}

struct StorePurchase {
    std::string status, package, product;
};

StorePurchase FindStorePurchase(Call& call, const std::string& id) {
    Rows entry = call.db.Read("SELECT profile, status, properties FROM transactions "
                              "WHERE id = ? AND type = 'IAP'",
                              {id});
    if (!entry.Next())
        throw Refusal(NOT_FOUND, "There is no such purchase");
    if (entry.Text(0) != call.profile)
        throw Refusal(NOT_YOURS, "This is the purchase of somebody else");
    const Value properties = ParseJson(entry.Text(2));
    return {entry.Text(1), properties["package_id"].Text(), properties["package_store_id"].Text()};
}

// A receipt is the store's number of the purchase, a point, and its signature.
void CheckReceipt(Call& call, const std::string& product, std::string_view receipt) {
    const std::size_t point = std::min(receipt.find('.'), receipt.size());
    const std::string signature =
        call.signer.Sign(product + "/" + std::string(receipt.substr(0, point)));
    if (call.Text("product_id") != product ||
        !SameSecret(signature, receipt.substr(std::min(point + 1, receipt.size()))))
        throw Refusal(INVALID_ARGUMENT, "The store gave no such receipt");
}

} // namespace

std::string Record(Call& call, const std::string& type, const std::string& status,
                   const Value& properties) {
    const std::string id = call.NewId();
    call.db.Change(
        "INSERT INTO transactions (id, account, profile, type, status, created, updated, "
        "properties) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
        {id, call.account, call.profile, type, status, call.now, call.now, WriteJson(properties)});
    return id;
}

std::string TransactionText(Call& call, const std::string& id) {
    Rows entry = Query().Find(call.db, TRANSACTIONS, "id = ?", {id});
    entry.Next();
    return EntryText(call, entry);
}

static std::string ListTransactions(Call& call) {
    call.OnlyOwn("profile_id");
    ListText entries;
    for (Rows entry = call.query.Find(call.db, TRANSACTIONS, "profile = ?", {call.profile});
         entry.Next();)
        entries.Add(EntryText(call, entry));
    return entries.Text();
}

static std::string Buy(Call& call) {
    const std::string& label = call.Text("purchasable_label");
    const std::int64_t quantity =
        call.body["quantity"].IsNone() ? 1 : call.body["quantity"].ToUnsigned();
    if (quantity == 0)
        throw Refusal(INVALID_ARGUMENT, "Nobody buys nothing");
    const Amounts price = ReadAmounts(call.body.At("requested_price"));

    // The game orders packages of items as if they were items.
    const Value& item = call.catalogue.Item(label);
    const Value& package = call.catalogue.Content("ItemPackage", label);
    const Value& goods = item.IsNone() ? package : item;
    if (goods.IsNone())
        throw Refusal(NOT_FOUND, "There is no item " + label);
    if (goods["price"].Empty())
        throw Refusal(NOT_FOR_SALE, label + " is not for sale");
    if (!IsOffered(goods, price, quantity))
        throw Refusal(WRONG_PRICE, "This is not the price of " + label);

    RemoveItems(call, call.profile, price);
    AddItems(call, call.profile,
             item.IsNone() ? Times(Contents(package, "items"), quantity)
                           : Amounts{{label, quantity}});
    return TransactionText(
        call, Record(call, "Buy", "completed",
                     Value::Object({{"purchasable_label", label},
                                    {"resource_type", item.IsNone() ? "ItemPackage" : "Item"},
                                    {"quantity", quantity},
                                    {"requested_price", AmountsValue(price)}})));
}

static std::string StartStorePurchase(Call& call) {
    const std::string& id = call.Text("package_id");
    const Value& package = call.catalogue.StorePackage(id);
    return TransactionText(
        call,
        Record(call, "IAP", "started",
               Value::Object({{"package_id", id}, {"package_store_id", package.At("store_id")}})));
}

// The store has charged: its receipt turns a started purchase into goods, once. Or the purchase
// came to nothing and is closed.
static std::string CompleteStorePurchase(Call& call) {
    const std::string &id = call.Text("transaction_id"), &receipt = call.Text("receipt");
    const StorePurchase purchase = FindStorePurchase(call, id);
    if (receipt == "to_invalidate") {
        if (purchase.status == "completed")
            throw Refusal(NOT_ALLOWED, "A completed purchase stays");
        SetStatus(call, id, "invalidated");
        return TransactionText(call, id);
    }
    CheckReceipt(call, purchase.product, receipt);
    Rows use = call.db.Read("SELECT transaction_id FROM receipts WHERE receipt = ?", {receipt});
    const bool used = use.Next();
    if (used && use.Text(0) == id) // asked again after a lost answer
        return TransactionText(call, id);
    if (used || purchase.status != "started")
        throw Refusal(NOT_ALLOWED, "The receipt is used or the purchase closed");

    call.db.Change("INSERT INTO receipts (receipt, transaction_id) VALUES (?, ?)", {receipt, id});
    AddItems(call, call.profile,
             Contents(call.catalogue.StorePackage(purchase.package), "added_value"));
    SetStatus(call, id, "completed");
    return TransactionText(call, id);
}

static const Routes PURCHASES_ROUTES{
    {"POST", "/transactions/buy", "profile_id", CREATED, Buy},
    {"POST", "/iap/{store}/start", "profile_id", CREATED, StartStorePurchase},
    {"POST", "/iap/{store}/purchase", EVERY_SESSION, CREATED, CompleteStorePurchase},
    {"GET", "/transactions/{application}", EVERY_SESSION, SHOWN, ListTransactions},
};

} // namespace Kwy::LocalBackend

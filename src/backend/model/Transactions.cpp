#include "backend/model/Transactions.h"

namespace Larkvane::Orbitune::Entities {

namespace {

constexpr const char* NO_DETAILS = "Can't convert to transaction details";
constexpr const char* NO_PRICE = "Can't convert to price";

} // namespace

void Transaction::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("account_id", AccountId);
    f.Text("profile_id", ProfileId);
    f.Text("type", Type);
    f.Text("status", Status);
    f.Date("created", Created);
    if (!f.IsReading())
        f.Date("updated", Updated);
}

void BuyTransaction::Details::Members(Fields& f) {
    f.Text("purchasable_label", PurchasableLabel);
    f.Text("resource_type", ResourceType);
    f.Number("quantity", Quantity);
    f.Text("promotion_package_label", PromotionPackageLabel);
    f.Object("requested_price", RequestedPrice, NO_PRICE);
}

void BuyTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties, NO_DETAILS);
}

void SellTransaction::Details::Members(Fields& f) {
    f.Text("item_label", ItemLabel);
    f.Number("quantity", Quantity);
    f.Object("requested_price", RequestedPrice, NO_PRICE);
}

void SellTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties, NO_DETAILS);
}

void CreditTransaction::Details::Members(Fields& f) {
    f.Require("item_label");
    f.Require("quantity");
    f.Text("item_label", ItemLabel);
    f.Number("quantity", ItemQuantity);
}

void CreditTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties);
}

void GenericTransaction::Members(Fields& f) {
    Transaction::Members(f);
    if (f.IsReading())
        f.Map("properties", Properties);
}

void IAPTransaction::Details::Members(Fields& f) {
    f.Text("package_id", PackageId);
    f.Text("package_store_id", StoreId);
}

void IAPTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties, NO_DETAILS);
}

Value IAPTransactionStart::ToDictionary() const {
    return Value::Object({{"profile_id", ProfileId ? Value(*ProfileId) : Value()},
                          {"package_id", PackageId ? Value(*PackageId) : Value()}});
}

// Two keys fill one date, so the pairs are taken in their order: the later one counts.
RefillDetails RefillDetails::FromDictionary(const Value& dictionary) {
    RefillDetails details;
    for (const auto& [key, value] : dictionary.Pairs()) {
        Fields pair = Fields::Reading(Value::Object({{key, value}}));
        pair.Number("total", details.Total);
        pair.Date("last_refill_time", details.LastRefillTime);
        pair.Date("activated", details.LastRefillTime);
        pair.Date("deactivated", details.Deactivated);
        pair.Number("production_to_keep", details.ProductionFromPreviousLevel);
        details.IsProducer |=
            key == "activated" || key == "deactivated" || key == "production_to_keep";
    }
    return details;
}

void ItemUpgrade::Members(Fields& f) {
    Entity::Members(f);
    if (!f.IsReading())
        return;
    f.Text("application_id", ApplicationId);
    f.Text("profile_id", ProfileId);
    f.Date("start_date", StartDate);
    f.Date("end_date", EndDate);
    f.Text("inventory_name", InventoryName);
    f.Text("item_label", ItemLabel);
    f.Object("upgrade_price", UpgradePrice);
    f.ObjectMap("status_map", ProductionStatus);
    f.Map("properties", Properties);
}

void ItemUpgradeTransaction::Details::Members(Fields& f) {
    f.Object("price", UpgradePrice);
    f.Text("produced_item", ProducedItem);
    f.Object("speedup_fee", SpeedupFee);
    f.Text("user_data", UserData);
}

void ItemUpgradeTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ReadObject("properties", Properties);
}

void RefillAndProducersStatusTransaction::Members(Fields& f) {
    Transaction::Members(f);
    f.ObjectMap("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities

#include "backend/model/Item.h"

namespace Larkvane::Orbitune::Entities {

using ::Kwy::ArgumentError;

AddedValue AddedValue::FromDictionary(const Value& dictionary) {
    if (!dictionary.Has("quantity"))
        throw ArgumentError("Can't convert to AddedValue - quantity not defined.");
    if (!dictionary.Has("item_label"))
        throw ArgumentError("Can't convert to AddedValue - item label not defined.");
    AddedValue read;
    Fields fields = Fields::Reading(dictionary);
    fields.Number("quantity", read.Quantity);
    fields.LenientText("item_label", read.ItemLabel);
    return read;
}

Value AddedValue::ToDictionary() const {
    return Value::Object(
        {{"item_label", ItemLabel ? Value(*ItemLabel) : Value()}, {"quantity", Quantity}});
}

void SpeedupFactors::Members(Fields& f) {
    f.Number("factor_a", FactorA);
    f.Number("factor_b", FactorB);
    f.Number("factor_c", FactorC);
}

void UpgradePrice::Members(Fields& f) {
    f.Object("price", Price);
    f.Object("speedup_price", BaseSpeedupPrice);
    const Value* factors = f.Find("speedup_factors");
    if (!f.IsReading() || (factors && factors->IsObject()))
        f.Object("speedup_factors", Factors);
    f.Number("duration_seconds", DurationSeconds);
    f.Text("upgraded_by", UpgradedBy);
}

void UpgradePrice::Validate() const {
    if (!Price || Price->Empty())
        throw ArgumentError("Invalid price.");
    if (!BaseSpeedupPrice || BaseSpeedupPrice->Empty())
        throw ArgumentError("Invalid base speedup price.");
}

void AutoRefill::Members(Fields& f) {
    f.Number("max", Max);
    f.Number("value_gained", ValueGained);
    f.Number("interval_seconds", IntervalSeconds);
}

void ProducerConfig::Members(Fields& f) {
    f.Text("produced_item_label", ProducedItemLabel);
    f.Number("max", Max);
    f.Number("value_gained", ValueGained);
    f.Number("interval_seconds", IntervalSeconds);
    f.Flag("keep_production_after_upgrade", KeepProductionAfterUpgrade);
    f.Flag("start_production_after_upgrade_end", StartProductionAfterUpgradeEnd);
}

void Item::Configuration::Members(Fields& f) {
    f.Text("name", Name);
    f.Text("description", Description);
    f.Flag("zero_quantity_allowed_in_inventory", ZeroQuantityAllowedInInventory);
    f.List("price", Price);
    f.List("sell_price", SellPrice);
    f.List("upgrade_prices", UpgradePrices);
    f.Object("autorefill", AutoRefill);
    f.Object("produces", Produces);
}

// Items and currencies come mixed, so the answer says which it is.
void Item::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content);
    if (f.IsReading())
        f.Text("resource_type", Type);
}

void ItemPackage::Configuration::Members(Fields& f) {
    f.List("items", Items, "Can't convert to Added Value list.");
    f.List("price", Price, "Can't convert to Price list");
}

void ItemPackage::Members(Fields& f) {
    BaseResource::Members(f);
    f.Object("content", Content);
}

void Inventory::Members(Fields& f) {
    Entity::Members(f);
    if (!f.IsReading()) {
        if (Items)
            f.Write("properties", Value::Object({{"items", Items->ToDictionary()}}));
    } else if (const Value* properties = f.Find("properties")) {
        Fields::Reading(*properties).Object("items", Items, "Can't convet to Items Collection");
    }
}

} // namespace Larkvane::Orbitune::Entities

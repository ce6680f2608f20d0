#include "data/BikePartItemReward.h"

#include "base/Log.h"
#include "data/ItemDatabase.h"

namespace Kwy {

Value BikePartItemReward::SaveToJsonObject() const {
    Value json = Value::Object();
    if (Item) {
        json.Set("N", Item->Label());
        json.Set("Q", Quantity);
    }
    return json;
}

void BikePartItemReward::LoadFromJson(std::string_view text) {
    try {
        LoadFromJsonObject(ParseJson(text));
    } catch (const FormatError&) {
    }
}

void BikePartItemReward::LoadFromJsonObject(const Value& json) {
    if (!json.IsObject())
        return;
    const Value* label = json.Find("N") ? json.Find("N") : json.Find("ItemName");
    const Value* quantity = json.Find("Q") ? json.Find("Q") : json.Find("Quantity");
    const std::string name = label ? label->ToText() : "NONE";
    Item = ItemDatabase::Instance().FindBikePartItemFromLabel(name);
    if (!Item)
        Log::Error("BikePartItemReward::LoadFromJson - Item is null! nameOfItem: " + name);
    if (quantity)
        Quantity = quantity->ToInt();
}

} // namespace Kwy

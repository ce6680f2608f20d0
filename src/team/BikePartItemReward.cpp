#include "team/BikePartItemReward.h"

#include "base/Log.h"
#include "data/ItemDatabase.h"

namespace Kwy {

static std::shared_ptr<const BikePartItem> FindPart(const std::string& label) {
    for (int type = 0; type < BIKE_PARTS; ++type)
        for (const auto& part : *ItemDatabase::Instance().GetBikePartList(BikePartType(type)))
            if (part->Label() == label)
                return part;
    return nullptr;
}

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
    Item = FindPart(name);
    if (!Item)
        Log::Error("BikePartItemReward::LoadFromJson - Item is null! nameOfItem: " + name);
    if (quantity)
        Quantity = quantity->ToInt();
}

} // namespace Kwy

#pragma once

#include "base/Value.h"
#include "data/InventoryItem.h"

#include <memory>
#include <string>
#include <string_view>

namespace Kwy {

// Some pieces of one bike part: what rewards give and what saved results remember.
struct BikePartItemReward {
    std::shared_ptr<const BikePartItem> Item;
    int Quantity = 0;
    bool IsGeneric = false; // only the number is known yet, so any part stands for all

    std::string SaveToJson() const { return WriteJson(SaveToJsonObject()); }
    Value SaveToJsonObject() const;
    // Anything but an object changes nothing.
    void LoadFromJson(std::string_view text);
    void LoadFromJsonObject(const Value& json);
};

} // namespace Kwy

#pragma once

#include "backend/model/Item.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Kwy::Modules {

// A picture in a downloadable bundle; without a bundle it is in the game itself.
struct BundledDataConfig {
    std::string ResourceName, BundleName;
    explicit operator bool() const { return !ResourceName.empty(); }
    bool operator==(const BundledDataConfig&) const = default;
};

// An item of the catalogue, in the form that the modules use. Each caller gets a copy, and may
// change it for display.
struct InventoryItem {
    explicit InventoryItem(std::shared_ptr<const Larkvane::Orbitune::Entities::Item> item)
        : item(std::move(item)) {}

    std::string GetIdLabel() const { return item->Label.value_or(""); }
    // As text, whatever its type is; "" if it is missing.
    std::string Property(std::string_view key) const;
    int Number(std::string_view key, int absent = 0) const; // a FormatError if it is no number
    // Parts of the item's content; none if the item can't be bought, upgraded, or produces nothing.
    const Price* GetPurchasePrice() const;
    std::string GetPurchaseIAP() const { // the store's package
        return Property("IAPPurchasePrice");
    }
    const Larkvane::Orbitune::Entities::UpgradePrice* GetUpgradePrice() const;
    const Larkvane::Orbitune::Entities::ProducerConfig* GetProducerConfig() const;
    BundledDataConfig Visual() const; // the catalogue has several names for it

    const std::shared_ptr<const Larkvane::Orbitune::Entities::Item> item;
    std::uint32_t Quantity = 0;
    int QuantityAdded = 0;     // so many of them are new, or gone
    std::string NameLocalized; // with its level, if it has one
    std::string DescLocalized;
    bool IsMissing = false; // the player does not have it
};
using InventoryItemPtr = std::shared_ptr<InventoryItem>;

} // namespace Kwy::Modules

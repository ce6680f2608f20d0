#pragma once

#include "backend/model/Item.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace Kwy::Modules {

// A picture of a downloadable bundle, or without one of the game itself.
struct BundledDataConfig {
    std::string ResourceName, BundleName;
    explicit operator bool() const { return !ResourceName.empty(); }
    bool operator==(const BundledDataConfig&) const = default;
};

// A thing of the catalogue as the modules see it. Each caller gets a copy, and may write into it
// what a list shall show.
struct InventoryItem {
    explicit InventoryItem(std::shared_ptr<const Larkvane::Orbitune::Entities::Item> item)
        : item(std::move(item)) {}

    std::string GetIdLabel() const { return item->Label.value_or(""); }
    // As text, in whatever form it came; "" when absent.
    std::string Property(std::string_view key) const;
    int Number(std::string_view key, int absent = 0) const; // a FormatError for what is none
    // What its content says; none where it is not for sale, no level or makes nothing.
    const Price* GetPurchasePrice() const;
    std::string GetPurchaseIAP() const {
        return Property("IAPPurchasePrice");
    } // the store's package
    const Larkvane::Orbitune::Entities::UpgradePrice* GetUpgradePrice() const;
    const Larkvane::Orbitune::Entities::ProducerConfig* GetProducerConfig() const;
    BundledDataConfig Visual() const; // under whichever names the catalogue has it

    const std::shared_ptr<const Larkvane::Orbitune::Entities::Item> item;
    std::uint32_t Quantity = 0;
    int QuantityAdded = 0;     // that are new among them, or gone
    std::string NameLocalized; // with its level, where it has one
    std::string DescLocalized;
    bool IsMissing = false; // the player lacks it
};
using InventoryItemPtr = std::shared_ptr<InventoryItem>;

} // namespace Kwy::Modules

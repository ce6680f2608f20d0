#pragma once

#include "backend/model/Entity.h"
#include "backend/model/ItemsCollection.h"

// The economy as the backend sees it: what there is to own, what it costs and what a player holds.
namespace Larkvane::Orbitune::Entities {

// One item that a package grants.
struct AddedValue {
    OptionalText ItemLabel;
    std::uint32_t Quantity = 0;

    static AddedValue FromDictionary(const Value& dictionary);
    Value ToDictionary() const; // always both keys
};

// What ending an upgrade at once costs: floor(a * seconds left ^ b + c) times the base price.
struct SpeedupFactors : WithMembers<SpeedupFactors> {
    double FactorA = 0, FactorB = 0, FactorC = 0;
    void Members(Fields& f);
};

struct UpgradePrice : WithMembers<UpgradePrice> {
    std::uint32_t DurationSeconds = 0;
    std::optional<SpeedupFactors> Factors;
    std::optional<Entities::Price> Price; // for starting
    std::optional<Entities::Price> BaseSpeedupPrice;
    OptionalText UpgradedBy;

    void Members(Fields& f);
    void Validate() const; // an ArgumentError if a price is missing
};

// An item that refills by itself.
struct AutoRefill : WithMembers<AutoRefill> {
    std::uint32_t Max = 0;
    std::optional<std::uint32_t> ValueGained, IntervalSeconds;
    void Members(Fields& f);
};

// An item that makes another one.
struct ProducerConfig : WithMembers<ProducerConfig> {
    OptionalText ProducedItemLabel;
    std::uint32_t Max = 0, ValueGained = 0, IntervalSeconds = 0;
    bool KeepProductionAfterUpgrade = false, StartProductionAfterUpgradeEnd = false;
    void Members(Fields& f);
};

struct Item : BaseResource {
    static constexpr const char* TypeIdentifier = "Item";

    struct Configuration : WithMembers<Configuration> {
        OptionalText Name, Description;
        std::optional<std::vector<Entities::Price>> Price, SellPrice; // alternatives
        std::optional<std::vector<UpgradePrice>> UpgradePrices;
        std::optional<bool> ZeroQuantityAllowedInInventory;
        std::optional<Entities::AutoRefill> AutoRefill;
        std::optional<ProducerConfig> Produces;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    Item() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

struct Currency : Item {
    static constexpr const char* TypeIdentifier = "Currency";
    Currency() { Type = TypeIdentifier; }
};

// Items that are sold together.
struct ItemPackage : BaseResource {
    static constexpr const char* TypeIdentifier = "ItemPackage";

    struct Configuration : WithMembers<Configuration> {
        std::optional<std::vector<AddedValue>> Items;
        std::optional<std::vector<Entities::Price>> Price;
        void Members(Fields& f);
    };
    std::optional<Configuration> Content;

    ItemPackage() { Type = TypeIdentifier; }
    void Members(Fields& f) override;
};

// What a profile holds.
struct Inventory : Entity {
    std::optional<ItemsCollection> Items;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
template <typename T>
using ItemFactory = EntityFactory<T>; // of Item or Currency
using ItemPackageFactory = EntityFactory<Entities::ItemPackage>;
using InventoryFactory = EntityFactory<Entities::Inventory>;
} // namespace Larkvane::Orbitune::EntityFactories

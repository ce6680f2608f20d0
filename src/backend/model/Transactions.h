#pragma once

#include "backend/model/Entity.h"
#include "backend/model/Item.h"

// What the backend has done to a player's belongings, and the upgrades that are under way.
namespace Larkvane::Orbitune::Entities {

// Only these members are ever written; the details of each kind are read only.
struct Transaction : Entity {
    OptionalText ApplicationId, AccountId, ProfileId, Type, Status;
    std::optional<::Kwy::DateTime> Created, Updated; // the second is never read
    void Members(Fields& f) override;
};

namespace TransactionFields {
using F = EntityField;
inline constexpr F Type{"type", F::ALL}, Status{"status", F::ALL},
    ApplicationId{"application_id", F::FILTER | F::ORDER},
    AccountId{"account_id", F::FILTER | F::ORDER}, ProfileId{"profile_id", F::FILTER | F::ORDER},
    Created{"created", F::FILTER | F::ORDER}, Updated{"updated", F::FILTER | F::ORDER};
} // namespace TransactionFields

struct BuyTransaction : Transaction {
    struct Details {
        OptionalText PurchasableLabel, ResourceType;
        std::uint32_t Quantity = 0;
        OptionalText PromotionPackageLabel;
        std::optional<Price> RequestedPrice;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct SellTransaction : Transaction {
    struct Details {
        OptionalText ItemLabel;
        std::uint32_t Quantity = 0;
        std::optional<Price> RequestedPrice;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct CreditTransaction : Transaction {
    struct Details {
        OptionalText ItemLabel;
        std::uint32_t ItemQuantity = 0;
        void Members(Fields& f); // both are required
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct GenericTransaction : Transaction {
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

// A purchase in the platform's store, as the backend sees it: "started" until it is completed.
struct IAPTransaction : Transaction {
    static constexpr const char* TypeIdentifier = "IAP";
    struct Details {
        OptionalText PackageId, StoreId;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct IAPTransactionStart {
    OptionalText ProfileId, PackageId;
    Value ToDictionary() const; // always both keys
};

// What a refilling or producing item has gathered.
struct RefillDetails {
    std::uint64_t Total = 0;
    ::Kwy::DateTime LastRefillTime; // a producer works from here on
    std::optional<::Kwy::DateTime> Deactivated;
    std::optional<std::uint32_t> ProductionFromPreviousLevel;
    bool IsProducer = false;
    static RefillDetails FromDictionary(const Value& dictionary);
};

// One item on its way to the next level.
struct ItemUpgrade : Entity {
    OptionalText ApplicationId, ProfileId;
    ::Kwy::DateTime StartDate, EndDate;
    OptionalText InventoryName, ItemLabel;
    std::optional<Entities::UpgradePrice> UpgradePrice;
    std::optional<::Kwy::OrderedMap<RefillDetails>> ProductionStatus;
    std::optional<Value> Properties;
    void Members(Fields& f) override; // writes only the id
};

class ItemUpgradeField : public EntityField {
public:
    using EntityField::EntityField;
};

namespace ItemUpgradeFields {
using F = ItemUpgradeField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER},
    ProfileId{"profile_id", F::FILTER | F::ORDER}, InventoryName{"inventory_name", F::ALL},
    ItemLabel{"item_label", F::ALL}, StartDate{"start_date", F::FILTER | F::ORDER},
    EndDate{"end_date", F::FILTER | F::ORDER}, UpgradePrice{"upgrade_price", F::NOTHING},
    ProductionStatus{"status_map", F::NOTHING}, Properties{"properties", F::NOTHING};
} // namespace ItemUpgradeFields

struct ItemUpgradeTransaction : Transaction {
    struct Details {
        std::optional<Entities::UpgradePrice> UpgradePrice;
        OptionalText ProducedItem;
        std::optional<Price> SpeedupFee;
        OptionalText UserData;
        void Members(Fields& f);
    };
    std::optional<Details> Properties;
    void Members(Fields& f) override;
};

struct RefillAndProducersStatusTransaction : Transaction {
    std::optional<::Kwy::OrderedMap<RefillDetails>> Properties;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using BuyTransactionFactory = EntityFactory<Entities::BuyTransaction>;
using SellTransactionFactory = EntityFactory<Entities::SellTransaction>;
using CreditTransactionFactory = EntityFactory<Entities::CreditTransaction>;
using GenericTransactionFactory = EntityFactory<Entities::GenericTransaction>;
using IAPTransactionFactory = EntityFactory<Entities::IAPTransaction>;
using ItemUpgradeFactory = EntityFactory<Entities::ItemUpgrade>;
using ItemUpgradeTransactionFactory = EntityFactory<Entities::ItemUpgradeTransaction>;
using RefillAndProducersStatusTransactionFactory =
    EntityFactory<Entities::RefillAndProducersStatusTransaction>;
} // namespace Larkvane::Orbitune::EntityFactories

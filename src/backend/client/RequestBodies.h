#pragma once

#include "backend/model/Item.h"
#include "backend/model/Message.h"

// What callers fill in and hand to a request factory. The three orders check themselves before a
// request is made of them, with ArgumentErrors.
namespace Larkvane::Orbitune::Services {

class Order {
public:
    virtual ~Order() = default;
    virtual Value ToDictionary() const = 0;
    virtual void Validate() const = 0;
};

// For something of the catalogue, at one of its prices.
class BuyOrder : public Order {
public:
    OptionalText ProfileId, PurchasableLabel;
    std::uint32_t Quantity = 1;
    std::optional<Entities::Price> RequestedPrice;
    OptionalText PurchasedItemType, PromotionLabel;

    static BuyOrder CreateItemBuyOrder();
    Value ToDictionary() const override;
    void Validate() const override;
};

class UpgradeOrder : public Order {
public:
    OptionalText ProfileId, ItemLabel;
    std::optional<Entities::UpgradePrice> UpgradePrice;
    OptionalText UserData;

    Value ToDictionary() const override;
    void Validate() const override;
};

// A change of what a profile holds. The id makes sure that it happens once, however often it is
// sent.
struct ModificationOrder {
    OptionalText ProfileId, IdempotencyId;
    std::optional<Entities::ItemsCollection> ToAdd, ToRemove;
    void Validate() const;
};

struct ClanCreation {
    ClanCreation(OptionalText profileId, OptionalText name, OptionalText tag,
                 OptionalText description, bool isOpen = false)
        : ProfileId(std::move(profileId)), Name(std::move(name)), Tag(std::move(tag)),
          Description(std::move(description)), IsOpen(isOpen) {}
    OptionalText ProfileId, Name, Tag, Description;
    std::optional<Value> Properties;
    bool IsOpen;
    Value ToDictionary() const;
};

struct MessageCreation {
    OptionalText SenderProfileId, Destination, Body;
    std::optional<::Kwy::DateTime> Expires;
    const Entities::MessageDeliveryMode* DeliveryMode = &Entities::MessageDeliveryModes::Message;
    std::optional<Value> Properties;
    Value ToDictionary() const;
    Entities::Message ToMessage() const;
};

struct RelationCreation {
    OptionalText RelationId, ElementId, RelationType, ApplicationId;
    std::optional<std::int32_t> Ord;
    std::optional<Value> Properties;
    Value ToDictionary() const;
};

struct RelationUpdate {
    OptionalText RelationId;
    std::optional<Value> Properties;
    Value ToDictionary() const;
};

} // namespace Larkvane::Orbitune::Services

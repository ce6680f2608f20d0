#include "backend/client/RequestBodies.h"

#include "base/Errors.h"

namespace Larkvane::Orbitune::Services {

using ::Kwy::ArgumentError;

namespace {

// Writes what is there, in the order given.
class WrittenBody {
public:
    WrittenBody& Add(const char* key, const OptionalText& text) {
        if (text)
            body.Set(key, *text);
        return *this;
    }
    WrittenBody& Add(const char* key, const std::optional<Value>& map) {
        if (map)
            body.Set(key, *map);
        return *this;
    }
    template <typename T>
    WrittenBody& AddObject(const char* key, const std::optional<T>& object) {
        if (object)
            body.Set(key, object->ToDictionary());
        return *this;
    }
    WrittenBody& Always(const char* key, Value value) {
        body.Set(key, std::move(value));
        return *this;
    }
    operator Value() { return std::move(body); }

private:
    Value body = Value::Object();
};

void Require(const OptionalText& text, const char* failure) {
    if (!text || text->empty())
        throw ArgumentError(failure);
}

void CheckItems(const std::optional<Entities::ItemsCollection>& items, const char* empty) {
    if (!items)
        return;
    if (items->Empty())
        throw ArgumentError(empty);
    for (const auto& [label, quantity] : *items)
        if (quantity == 0)
            throw ArgumentError("Zero value is not allowed");
}

} // namespace

BuyOrder BuyOrder::CreateItemBuyOrder() {
    BuyOrder order;
    order.PurchasedItemType = "Item";
    return order;
}

Value BuyOrder::ToDictionary() const {
    return WrittenBody()
        .Add("profile_id", ProfileId)
        .Add("purchasable_label", PurchasableLabel)
        .Always("quantity", Quantity)
        .AddObject("requested_price", RequestedPrice)
        .Add("purchasable_type", PurchasedItemType)
        .Add("promotion_package_label", PromotionLabel);
}

void BuyOrder::Validate() const {
    Require(ProfileId, "Invalid profile id");
    Require(PurchasableLabel, "Invalid purchasable label");
    if (PromotionLabel && PromotionLabel->empty())
        throw ArgumentError("Invalid promotion label");
    if (!RequestedPrice || RequestedPrice->Empty())
        throw ArgumentError("Invalid price");
}

Value UpgradeOrder::ToDictionary() const {
    return WrittenBody()
        .Add("profile_id", ProfileId)
        .Add("item_label", ItemLabel)
        .AddObject("upgrade_price", UpgradePrice)
        .Add("user_data", UserData);
}

void UpgradeOrder::Validate() const {
    Require(ProfileId, "Invalid Profile Id");
    Require(ItemLabel, "Invalid item label.");
    if (!UpgradePrice)
        throw ArgumentError("Invalid upgrade price.");
    UpgradePrice->Validate();
}

void ModificationOrder::Validate() const {
    Arg::AssertParameterIsNotNullOrEmpty("Profile id", ProfileId);
    Arg::AssertParameterIsNotNullOrEmpty("Idempotency id", IdempotencyId);
    if (!ToAdd && !ToRemove)
        throw ArgumentError("At least one from ToAdd and ToRemove must be specified");
    CheckItems(ToRemove, "Items to remove are empty");
    CheckItems(ToAdd, "Items to add are empty");
}

Value ClanCreation::ToDictionary() const {
    return WrittenBody()
        .Add("name", Name)
        .Add("tag", Tag)
        .Add("profile_id", ProfileId)
        .Add("description", Description)
        .Add("properties", Properties)
        .Always("is_open", IsOpen);
}

Value MessageCreation::ToDictionary() const {
    WrittenBody body;
    body.Add("sender", SenderProfileId).Add("destination", Destination).Add("body", Body);
    if (DeliveryMode)
        body.Always("delivery_mode", DeliveryMode->Value());
    if (Expires)
        body.Always("expires", Utils::ToISODateTimeFormat(*Expires));
    return body.Add("properties", Properties);
}

Entities::Message MessageCreation::ToMessage() const {
    Entities::Message message;
    message.Sender = SenderProfileId;
    message.Destination = Destination;
    message.Body = Body;
    message.Expires = Expires;
    message.DeliveryMode = DeliveryMode;
    message.Properties = Properties;
    return message;
}

Value RelationCreation::ToDictionary() const {
    WrittenBody body;
    body.Add("relation_id", RelationId)
        .Add("element_id", ElementId)
        .Add("relation_type", RelationType)
        .Add("application_id", ApplicationId);
    if (Ord)
        body.Always("ord", *Ord);
    return body.Add("properties", Properties);
}

Value RelationUpdate::ToDictionary() const {
    return WrittenBody().Add("relation_id", RelationId).Add("properties", Properties);
}

} // namespace Larkvane::Orbitune::Services

#pragma once

#include "backend/model/Entity.h"

namespace Larkvane::Orbitune::Entities {

class MessageStatus : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace MessageStatuses {
inline constexpr MessageStatus New{"new"}, Delivered{"delivered"}, Seen{"seen"}, Read{"read"};
const MessageStatus* FromString(const OptionalText& text); // ProtocolBrokenException if unknown
} // namespace MessageStatuses

class MessageDeliveryMode : public EnumValue {
public:
    using EnumValue::EnumValue;
};
namespace MessageDeliveryModes {
inline constexpr MessageDeliveryMode Message{"message"}, Push{"push"}, Both{"message&push"};
const MessageDeliveryMode* FromString(const OptionalText& text);
} // namespace MessageDeliveryModes

// From one player to another or to a clan. Small tags in the properties say what it is about.
struct Message : Entity {
    OptionalText ApplicationId, Sender, Body;
    const MessageStatus* Status = nullptr;
    OptionalText Destination, ScheduleId;
    std::optional<::Kwy::DateTime> Expires, Created;
    const MessageDeliveryMode* DeliveryMode = nullptr;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

namespace MessageFields {
using F = EntityField;
inline constexpr F Id{"id", F::FILTER | F::ORDER},
    ApplicationId{"application_id", F::FILTER | F::ORDER}, Sender{"sender", F::FILTER | F::ORDER},
    Body{"body", F::SEARCH | F::ORDER}, Status{"status", F::ALL},
    Destination{"destination", F::FILTER | F::ORDER},
    ScheduleId{"schedule_id", F::FILTER | F::ORDER}, Expires{"expires", F::FILTER | F::ORDER},
    Created{"created", F::FILTER | F::ORDER}, DeliveryMode{"delivery_mode", F::ALL},
    Properties{"properties", F::NOTHING};
} // namespace MessageFields

// What messages can be about. Nothing in the game uses it yet.
struct Topic : Entity {
    OptionalText ApplicationId, Name, Description;
    std::optional<Value> Properties;
    void Members(Fields& f) override;
};

} // namespace Larkvane::Orbitune::Entities

namespace Larkvane::Orbitune::EntityFactories {
using MessageFactory = EntityFactory<Entities::Message>;
using TopicFactory = EntityFactory<Entities::Topic>;
} // namespace Larkvane::Orbitune::EntityFactories

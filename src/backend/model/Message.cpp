#include "backend/model/Message.h"

#include "backend/model/Errors.h"

namespace Larkvane::Orbitune::Entities {

const MessageStatus* MessageStatuses::FromString(const OptionalText& text) {
    for (const MessageStatus* status : {&New, &Delivered, &Seen, &Read})
        if (text == status->Value())
            return status;
    throw ProtocolBrokenException("Unexpected message status received: " + text.value_or(""));
}

const MessageDeliveryMode* MessageDeliveryModes::FromString(const OptionalText& text) {
    for (const MessageDeliveryMode* mode : {&Message, &Push, &Both})
        if (text == mode->Value())
            return mode;
    throw ProtocolBrokenException("Unexpected message delivery mode received: " +
                                  text.value_or(""));
}

void Message::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("sender", Sender);
    f.Text("body", Body);
    f.Constant("status", Status, MessageStatuses::FromString);
    f.Text("destination", Destination);
    f.Text("schedule_id", ScheduleId);
    f.Date("expires", Expires);
    f.Date("created", Created);
    f.Constant("delivery_mode", DeliveryMode, MessageDeliveryModes::FromString);
    f.Map("properties", Properties);
}

void Topic::Members(Fields& f) {
    Entity::Members(f);
    f.Text("application_id", ApplicationId);
    f.Text("name", Name);
    f.Text("description", Description);
    f.Map("properties", Properties);
}

} // namespace Larkvane::Orbitune::Entities

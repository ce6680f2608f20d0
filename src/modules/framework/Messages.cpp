#include "modules/framework/Messages.h"

#include "base/Log.h"

namespace Kwy::Modules {

void MessageDispatcher::Tell(const std::shared_ptr<const IMessage>& message) {
    bool wasHeard = false;
    for (const TypeKey key : message->Keys()) {
        const std::vector<Listener> now = listeners[key]; // one of them may add others
        for (const Listener& listener : now)
            listener(message);
        wasHeard |= !now.empty();
    }
    if (!wasHeard)
        Log::Warning("There no listeners for a message of type '" +
                     PrintedName(message->Keys().front()) + "' ");
}

} // namespace Kwy::Modules

#include "modules/Messages.h"

#include "base/Log.h"

#include <algorithm>

namespace Kwy::Modules {

// The listeners for one class that the message reaches, in their order.
static std::vector<MessageDispatcher::Listener>
Chosen(std::vector<MessageDispatcher::Listener> listeners, DispatchingMode mode) {
    switch (mode) {
    case DispatchingMode::ALL_LISTENERS_BACKWARDS:
        std::ranges::reverse(listeners);
        [[fallthrough]];
    case DispatchingMode::ALL_LISTENERS_FORWARD:
        return listeners;
    case DispatchingMode::ONLY_LAST_LISTENER:
        return {listeners.back()};
    case DispatchingMode::ONLY_FIRST_LISTENER:
        return {listeners.front()};
    default:
        Log::Error("Unknown dispatching mode: " +
                   (mode == DispatchingMode::NONE ? "None" : std::to_string(int(mode))));
        return {listeners.front()};
    }
}

void MessageDispatcher::Tell(const std::shared_ptr<const IMessage>& message, DispatchingMode mode) {
    bool wasHeard = false;
    for (const TypeKey key : message->Keys()) {
        const auto found = listeners.find(key);
        if (found == listeners.end())
            continue;
        std::erase_if(found->second, [](const Listener& listener) { return !listener; });
        if (found->second.empty())
            continue;
        wasHeard = true;
        for (const Listener& listener : Chosen(found->second, mode)) // listeners may add others
            listener(message);
    }
    const IMessage& unheard = *message;
    if (!wasHeard)
        Log::Warning("There no listeners for a message of type '" + PrintedName(typeid(unheard)) +
                     "' ");
}

void MessageDispatcher::Remove(TypeKey key, const Listener& listener) {
    const auto found = listeners.find(key);
    if (found == listeners.end())
        return Log::Error("Listeners for type not found: " + PrintedName(key));
    const auto place = std::ranges::find(found->second, listener);
    if (place == found->second.end())
        return Log::Error("Listener not found: of " + PrintedName(key));
    found->second.erase(place);
}

const std::vector<MessageQueue::Kept<IMessage>>* MessageQueue::Find(TypeKey key) const {
    const auto found = messages.find(key);
    if (found != messages.end())
        return &found->second;
    Log::Error("No message of type '" + PrintedName(key) +
               "' found. Make sure you subscribed for it.");
    return nullptr;
}

void MessageQueue::Remove(TypeKey key, const Kept<IMessage>& message) {
    const auto found = messages.find(key);
    if (found == messages.end())
        return Log::Error("Message of type '" + PrintedName(key) +
                          "' not found. Make sure you subscribed for it.");
    const auto place = std::ranges::find(found->second, message);
    const IMessage& wanted = *message;
    if (place == found->second.end())
        return Log::Error("Message not found in the list: '" + PrintedName(typeid(wanted)) +
                          "', type: '" + PrintedName(key) + "'");
    found->second.erase(place);
}

} // namespace Kwy::Modules

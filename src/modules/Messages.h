#pragma once

#include "engine/Ref.h"
#include "modules/TypeKey.h"

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Kwy::Modules {

// Messages between the parts of a module. A message goes first to listeners for any message, then
// to those for its class, then to those for its base class:
//
//     struct ShopRequestMessage : MessageOf<ShopRequestMessage, UIRequestMessage> { ... };
struct IMessage {
    virtual ~IMessage() = default;
    virtual std::vector<TypeKey> Keys() const { return {typeid(IMessage)}; } // in the same order
};

template <typename Own, typename Base = IMessage>
struct MessageOf : Base {
    using Base::Base;
    std::vector<TypeKey> Keys() const override {
        std::vector<TypeKey> keys = Base::Keys();
        keys.insert(keys.begin() + 1, typeid(Own));
        return keys;
    }
};

// Asks for a popup, which is a scene of its own, or for closing it.
struct UIRequestMessage : MessageOf<UIRequestMessage> {
    std::string AssociatedSceneName, AssociatedSceneBundleName;
    bool IsUnloadRequest;

protected:
    UIRequestMessage(std::string scene, std::string bundle, bool isUnloadRequest)
        : AssociatedSceneName(std::move(scene)), AssociatedSceneBundleName(std::move(bundle)),
          IsUnloadRequest(isUnloadRequest) {}
};

// The back key went down: for the last listener, such as the open popup.
struct BackButtonMessage : MessageOf<BackButtonMessage> {};

// Which of several listeners get a message. This is decided separately for each class of the
// message.
enum class DispatchingMode {
    NONE, // an error: only the first one gets it
    ALL_LISTENERS_FORWARD,
    ALL_LISTENERS_BACKWARDS,
    ONLY_FIRST_LISTENER,
    ONLY_LAST_LISTENER, // such as the popup that was opened last
    DEFAULT = ALL_LISTENERS_FORWARD
};

class MessageDispatcher {
public:
    using Listener = Callback<void(std::shared_ptr<const IMessage>)>;

    // A listener for IMessage gets all messages, before the listeners for their classes.
    template <typename T>
    void AddListener(Listener listener) {
        listeners[typeid(T)].push_back(std::move(listener));
    }
    template <typename T>
    void RemoveListener(const Listener& listener) {
        Remove(typeid(T), listener);
    }
    // The chosen listeners have been called when this returns.
    template <typename T>
    void Dispatch(T message, DispatchingMode mode = DispatchingMode::DEFAULT) {
        Tell(std::make_shared<T>(std::move(message)), mode);
    }

private:
    void Tell(const std::shared_ptr<const IMessage>& message, DispatchingMode mode);
    void Remove(TypeKey key, const Listener& listener);

    std::map<TypeKey, std::vector<Listener>> listeners;
};

// Keeps messages until their reader is there, such as the popup that a request opens. It has to
// subscribe for a class before it can be asked for its messages.
class MessageQueue : public Tracked {
public:
    template <typename T>
    using Kept = std::shared_ptr<const T>;

    explicit MessageQueue(std::shared_ptr<MessageDispatcher> dispatcher)
        : dispatcher(std::move(dispatcher)) {}

    template <typename T>
    void Subscribe() {
        messages[typeid(T)];
        dispatcher->AddListener<T>(Bind(
            [this](Kept<IMessage> message) { messages[typeid(T)].push_back(std::move(message)); }));
    }
    // The oldest message comes first.
    template <typename T>
    std::vector<Kept<T>> GetAll() const {
        std::vector<Kept<T>> all;
        if (const auto* kept = Find(typeid(T)))
            for (const Kept<IMessage>& message : *kept)
                all.push_back(std::static_pointer_cast<const T>(message));
        return all;
    }
    // The message stays in the queue.
    template <typename T, typename Action>
    void ProcessFirst(Action action) const {
        if (const auto all = GetAll<T>(); !all.empty())
            action(*all.front());
    }
    // Messages that arrive meanwhile are removed, too, but not processed.
    template <typename T, typename Action>
    void ProcessAndRemoveAll(Action action) {
        for (const Kept<T>& message : GetAll<T>())
            action(*message);
        RemoveAll<T>();
    }
    template <typename T>
    void Remove(const Kept<T>& message) {
        Remove(typeid(T), message);
    }
    template <typename T>
    void RemoveAll() {
        if (Find(typeid(T)))
            messages[typeid(T)].clear();
    }

private:
    const std::vector<Kept<IMessage>>* Find(TypeKey key) const; // null if unknown; that is logged
    void Remove(TypeKey key, const Kept<IMessage>& message);

    const std::shared_ptr<MessageDispatcher> dispatcher;
    std::map<TypeKey, std::vector<Kept<IMessage>>> messages;
};

} // namespace Kwy::Modules

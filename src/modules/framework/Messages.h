#pragma once

#include "engine/Ref.h"
#include "modules/framework/TypeKey.h"

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Kwy::Modules {

// What the parts of a module say to each other. A message reaches whoever listens to its class, and
// then those who listen to the one that it derives from:
//
//     struct ShopRequestMessage : MessageOf<ShopRequestMessage, UIRequestMessage> { ... };
struct IMessage {
    virtual ~IMessage() = default;
    virtual std::vector<TypeKey> Keys() const = 0; // in the order in which listeners hear it
};

template <typename Own, typename Base = IMessage>
struct MessageOf : Base {
    using Base::Base;
    std::vector<TypeKey> Keys() const override {
        std::vector<TypeKey> keys{typeid(Own)};
        if constexpr (!std::is_same_v<Base, IMessage>)
            for (const TypeKey above : Base::Keys())
                keys.push_back(above);
        return keys;
    }
};

// Asks for a popup, which is a scene of its own, or for its end.
struct UIRequestMessage : MessageOf<UIRequestMessage> {
    std::string AssociatedSceneName, AssociatedSceneBundleName;
    bool IsUnloadRequest;

protected:
    UIRequestMessage(std::string scene, std::string bundle, bool isUnloadRequest)
        : AssociatedSceneName(std::move(scene)), AssociatedSceneBundleName(std::move(bundle)),
          IsUnloadRequest(isUnloadRequest) {}
};

class MessageDispatcher {
public:
    using Listener = Callback<void(std::shared_ptr<const IMessage>)>;

    template <typename T>
    void AddListener(Listener listener) {
        listeners[typeid(T)].push_back(std::move(listener));
    }
    // All of them have heard it when this returns.
    template <typename T>
    void Dispatch(T message) {
        Tell(std::make_shared<T>(std::move(message)));
    }

private:
    void Tell(const std::shared_ptr<const IMessage>& message);

    std::map<TypeKey, std::vector<Listener>> listeners;
};

// Keeps messages for whoever is not there yet, such as the popup that a request brings first.
class MessageQueue : public Tracked {
public:
    template <typename T>
    void Subscribe(MessageDispatcher& dispatcher) {
        dispatcher.AddListener<T>(Bind([this](std::shared_ptr<const IMessage> message) {
            messages[typeid(T)].push_back(std::move(message));
        }));
    }
    // The oldest first.
    template <typename T>
    std::vector<std::shared_ptr<const T>> TakeAll() {
        std::vector<std::shared_ptr<const T>> all;
        for (const auto& message : std::exchange(messages[typeid(T)], {}))
            all.push_back(std::static_pointer_cast<const T>(message));
        return all;
    }

private:
    std::map<TypeKey, std::vector<std::shared_ptr<const IMessage>>> messages;
};

} // namespace Kwy::Modules

#pragma once

#include "engine/Component.h"
#include "engine/Input.h"
#include "modules/Messages.h"
#include "modules/ModuleRegistry.h"
#include "modules/UpdateProvider.h"

namespace Kwy::Modules {

// Registers the objects through which the parts of a module communicate: the events for each frame,
// the dispatcher and the queue of its messages, and its popups. A popup is a scene over the menu
// that the module's bridge loads; its request waits in the queue until it is loaded.
template <typename Module, typename Bridge>
std::shared_ptr<MessageQueue> AddMessaging() {
    const auto dispatcher = std::make_shared<MessageDispatcher>();
    const auto queue = std::make_shared<MessageQueue>(dispatcher);
    dispatcher->AddListener<UIRequestMessage>(
        queue->Bind([](std::shared_ptr<const IMessage> message) {
            const auto& request = static_cast<const UIRequestMessage&>(*message);
            const auto bridge = Gr<Module>::template Get<Bridge>();
            if (request.IsUnloadRequest)
                bridge->UnloadScene(request.AssociatedSceneName);
            else
                bridge->LoadScene(request.AssociatedSceneName, request.AssociatedSceneBundleName);
        }));
    // This listener does nothing: if no popup is open, the menu handles the back key itself.
    dispatcher->AddListener<BackButtonMessage>(queue->Bind([](std::shared_ptr<const IMessage>) {}));
    Gr<Module>::template Add<IUpdateProviderService>(std::make_shared<UpdateProviderService>());
    Gr<Module>::Add(dispatcher);
    Gr<Module>::Add(queue);
    return queue;
}

// Connects a module with the menu. Once the module is set up, its parts are called in each frame,
// and the one that was added last gets the back key.
template <typename Module>
class ModuleEntryPoint : public Component {
protected:
    static constexpr float FIXED_STEP = 0.02f; // seconds

    void OnUpdate() override {
        if (!initialized)
            return;
        IUpdateProviderService& steps = *Gr<Module>::template Get<IUpdateProviderService>();
        steps.RaiseFrameStep(FrameSeconds());
        if (BackPressed())
            Gr<Module>::template Get<MessageDispatcher>()->Dispatch(
                BackButtonMessage(), DispatchingMode::ONLY_LAST_LISTENER);
        for (sinceFixedStep += FrameSeconds(); sinceFixedStep >= FIXED_STEP;
             sinceFixedStep -= FIXED_STEP)
            steps.RaiseFixedStep(FIXED_STEP);
    }
    void OnLateUpdate() override {
        if (initialized)
            Gr<Module>::template Get<IUpdateProviderService>()->RaiseEndOfFrame(FrameSeconds());
    }

    bool initialized = false;

private:
    float sinceFixedStep = 0;
};

} // namespace Kwy::Modules

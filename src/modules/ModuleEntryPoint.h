#pragma once

#include "engine/Component.h"
#include "engine/Input.h"
#include "modules/Messages.h"
#include "modules/ModuleRegistry.h"
#include "modules/UpdateProvider.h"

namespace Kwy::Modules {

// Registers what the parts of a module communicate through: its steps, its dispatcher, its queue,
// and the popups for which they ask. A popup is a scene over the menu that the module's bridge
// loads; its request waits in the queue until it is loaded.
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
    // Where no popup is open the key is the menu's.
    dispatcher->AddListener<BackButtonMessage>(queue->Bind([](std::shared_ptr<const IMessage>) {}));
    Gr<Module>::template Add<IUpdateProviderService>(std::make_shared<UpdateProviderService>());
    Gr<Module>::Add(dispatcher);
    Gr<Module>::Add(queue);
    return queue;
}

// Where the menu drives a module. Once it is set up, its parts hear each step, and the one that
// came last hears the back key.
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

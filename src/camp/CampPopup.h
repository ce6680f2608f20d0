#pragma once

#include "camp/IGameBridge.h"
#include "ui/AbstractModalController.h"

#include <utility>

namespace Kwy::CampBuilder {

// A popup of the camp is a scene that is loaded above the menu. The request for it waits in the
// queue until the scene has loaded. Closing the popup unloads the scene, so the next request loads
// it again.
template <typename Request, typename UnloadRequest>
class CampPopup : public AbstractModalController {
public:
    static void Show(Request request) { // closes an open one first
        Unload();
        Gr::Get<Modules::MessageDispatcher>()->Dispatch(std::move(request));
    }
    static void Unload() { Gr::Get<Modules::MessageDispatcher>()->Dispatch(UnloadRequest()); }

    virtual void SetupView(const Request& message) = 0;

protected:
    void OnCreate() override { Build(); }
    void OnStart() override {
        AbstractModalController::OnStart();
        const auto queue = Gr::Get<Modules::MessageQueue>();
        const auto requests = queue->GetAll<Request>();
        queue->RemoveAll<Request>();
        if (requests.empty())
            return Unload();
        try {
            SetupView(*requests.back());
        } catch (...) { // a popup without contents could not be closed
            Unload();
            throw;
        }
        isSetUp = true;
        Open();
    }
    void OnDisable() override {
        AbstractModalController::OnDisable();
        if (!IsStillOpen() && isSetUp)
            Unload();
    }

private:
    bool isSetUp = false;
};

} // namespace Kwy::CampBuilder

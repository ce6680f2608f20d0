#pragma once

#include "camp/IGameBridge.h"
#include "ui/AbstractModalController.h"

#include <utility>

namespace Kwy::CampBuilder {

// A popup of the camp is a scene over the menu. Its request waits in the queue until it is loaded,
// and the scene goes when it closes, so that the next request makes a new one.
template <typename Request, typename UnloadRequest>
class CampPopup : public AbstractModalController {
public:
    static void Show(Request request) { // instead of one that is open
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
        } catch (...) { // nothing could close an empty one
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

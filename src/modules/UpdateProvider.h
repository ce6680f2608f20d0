#pragma once

#include "engine/Ref.h"

namespace Kwy::Modules {

// Calls parts of a module that are no components, once in each frame and in each fixed step. The
// module's entry point raises the events once the module is set up.
class IUpdateProviderService {
public:
    virtual ~IUpdateProviderService() = default;

    virtual Event<float>& OnFrameStep() = 0;
    virtual Event<float>& OnFixedStep() = 0;
    virtual Event<float>& OnEndOfFrame() = 0;

    void RaiseFrameStep(float seconds) { OnFrameStep().Raise(seconds); }
    void RaiseFixedStep(float seconds) { OnFixedStep().Raise(seconds); }
    void RaiseEndOfFrame(float seconds) { OnEndOfFrame().Raise(seconds); }
};

class UpdateProviderService : public IUpdateProviderService {
public:
    Event<float>& OnFrameStep() override { return frameStep; }
    Event<float>& OnFixedStep() override { return fixedStep; }
    Event<float>& OnEndOfFrame() override { return endOfFrame; }

private:
    Event<float> frameStep, fixedStep, endOfFrame;
};

} // namespace Kwy::Modules

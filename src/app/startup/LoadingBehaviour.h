#pragma once

#include "engine/Component.h"
#include "engine/Names.h"

#include <string>

namespace Kwy::Loaders::Behaviours {

// One step of a loader. Its task ends once the step is ready or has failed.
class LoadingBehaviour : public Component {
public:
    using Success = Callback<void(Ref<LoadingBehaviour>)>;
    using Failure = Callback<void(Ref<LoadingBehaviour>, ErrorPtr)>;

    std::string LoadingProcessName;                   // for the log
    std::string DisplayableDescriptionLocalizationID; // the text for the player while the step runs

    float LoadingProgress() const { return isReady ? 1 : 0; }
    // Runs the step. To wait for its end, wait for the handle.
    TaskHandle Begin(Success onSuccess, Failure onFail);

protected:
    void Wire(Wiring& w) override;
    virtual Task LoadingProcess(Success onSuccess, Failure onFail); // ready after one frame
    virtual void PreProcess(Success onSuccess, Failure onFail);
    virtual void PostProcess();
    void OnProcessFailed(ErrorPtr error);

    bool isReady = false;

private:
    Success onProcessSuccess;
    Failure onProcessFail;
    TaskHandle process;
};

} // namespace Kwy::Loaders::Behaviours

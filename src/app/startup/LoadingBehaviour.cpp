#include "app/startup/LoadingBehaviour.h"

#include "engine/Wiring.h"

namespace Kwy::Loaders::Behaviours {

void LoadingBehaviour::Wire(Wiring& w) {
    WIRE(LoadingProcessName, DisplayableDescriptionLocalizationID);
}

TaskHandle LoadingBehaviour::Begin(Success onSuccess, Failure onFail) {
    Start(process, LoadingProcess(std::move(onSuccess), std::move(onFail)));
    return process;
}

Task LoadingBehaviour::LoadingProcess(Success onSuccess, Failure onFail) {
    PreProcess(onSuccess, onFail);
    co_await NextFrame();
    PostProcess();
}

void LoadingBehaviour::PreProcess(Success onSuccess, Failure onFail) {
    isReady = false;
    onProcessSuccess = std::move(onSuccess);
    onProcessFail = std::move(onFail);
}

void LoadingBehaviour::PostProcess() {
    isReady = true;
    onProcessSuccess(this);
}

void LoadingBehaviour::OnProcessFailed(ErrorPtr error) {
    process.Stop();
    onProcessFail(this, error);
}

} // namespace Kwy::Loaders::Behaviours

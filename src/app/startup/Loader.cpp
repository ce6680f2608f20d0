#include "app/startup/Loader.h"

#include "base/Find.h"
#include "base/Log.h"
#include "engine/Wiring.h"

#include <algorithm>

namespace Kwy::Loaders {

REGISTER_COMPONENT(Loader);

void Loader::Wire(Wiring& w) {
    WIRE_OPTIONAL(beginLoadingAtStart, loadingBehaviours);
}

void Loader::OnStart() {
    if (beginLoadingAtStart)
        RunLoadingProcess();
}

void Loader::RunLoadingProcess() {
    Start(loadingProcess, LoadingProcess());
}

Task Loader::LoadingProcess() {
    const auto succeeded = Bind([this](Ref<LoadingBehaviour> step) { OnLoadSuccess(step); });
    const auto failed =
        Bind([this](Ref<LoadingBehaviour> step, ErrorPtr error) { OnLoadFail(step, error); });
    for (std::size_t i = 0; i < loadingBehaviours.size(); ++i) {
        LoadingBehaviour& step = *loadingBehaviours[i];
        if (step.LoadingProgress() == 1)
            continue;
        StartNewLoading(step);
        co_await step.Begin(succeeded, failed);
        if (!loadingProcess.IsRunning()) // the step has failed at once
            co_return;
    }
    OnLoadingDone();
}

void Loader::OnLoadFail(Ref<LoadingBehaviour> step, ErrorPtr error) {
    Log::Error("[Loader] Loading failed at: " + step->LoadingProcessName +
               "\nException: " + (error ? error->Message() : ""));
    Log::Error("[Loader] Abort loading process...");
    loadingProcess.Stop();
}

float Loader::ProcessProgress() const {
    float ready = 0;
    for (const Ref<LoadingBehaviour>& step : loadingBehaviours)
        ready += step->LoadingProgress();
    return loadingBehaviours.empty() ? 1 : ready / TotalBehaviours();
}

Ref<LoadingBehaviour> Loader::CurrentBehavior() const {
    return FindBy(loadingBehaviours, &LoadingBehaviour::LoadingProgress, 0);
}

} // namespace Kwy::Loaders

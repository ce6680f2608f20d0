#pragma once

#include "app/startup/LoadingBehaviour.h"

#include <vector>

namespace Kwy::Loaders {

using Behaviours::LoadingBehaviour;

// Runs its steps one after another. After a failure it can run again, and goes on with the step
// that failed.
class Loader : public Component {
public:
    virtual void RunLoadingProcess();

    int TotalBehaviours() const { return int(loadingBehaviours.size()); }
    float ProcessProgress() const;                 // the share of steps that are ready
    Ref<LoadingBehaviour> CurrentBehavior() const; // none when all steps are ready

protected:
    void Wire(Wiring& w) override;
    void OnStart() override;

    virtual Task LoadingProcess();
    virtual void StartNewLoading(LoadingBehaviour& step) {}
    virtual void OnLoadSuccess(Ref<LoadingBehaviour> step) {}
    virtual void OnLoadFail(Ref<LoadingBehaviour> step, ErrorPtr error);
    virtual void OnLoadingDone() {}

    bool beginLoadingAtStart = false;
    std::vector<Ref<LoadingBehaviour>> loadingBehaviours;
    TaskHandle loadingProcess;
};

} // namespace Kwy::Loaders

#include "online/SceneRedirector.h"

#include "engine/App.h"
#include "engine/Bundle.h"
#include "online/AssetBundleManager.h"
#include "runtime/Globals.h"

#include <utility>

namespace Kwy {

REGISTER_COMPONENT(SceneRedirector);

namespace {

struct Target {
    std::string scene, bundle;
};
const PerRun<Target> target;

} // namespace

void SceneRedirector::LoadScene(const std::string& sceneName, const std::string& bundleName) {
    *target = {sceneName, bundleName};
    App::Current().LoadScene(Globals::LOADING_SCENE_NAME);
}

void SceneRedirector::OnUpdate() {
    initializeTimer -= RealFrameSeconds();
    if (initializeTimer <= 0 && !std::exchange(initialized, true))
        LeadOn();
}

void SceneRedirector::LeadOn() {
    AssetBundleManager::Instance().UnloadAllAssetBundles();
    while (!Bundle::AllOpen().empty()) // those that the game was shipped with
        Bundle::Close(std::string(Bundle::AllOpen().front()->Name()));
    SetTimeScale(1);
    if (!target->bundle.empty())
        Bundle::Find(target->bundle);
    App::Current().LoadScene(target->scene);
}

static Task CallOnceLoaded(std::string scene, Callback<> onLoaded) {
    co_await NextFrame();
    if (App::Current().FindScene(scene))
        onLoaded();
}

void SceneRedirector::LoadSceneAdditively(const std::string& sceneName,
                                          const std::string& bundleName, Callback<> onLoaded) {
    if (!bundleName.empty())
        Bundle::Find(bundleName);
    App& app = App::Current();
    app.AddScene(sceneName);
    app.Runner().Start(CallOnceLoaded(sceneName, onLoaded));
}

} // namespace Kwy

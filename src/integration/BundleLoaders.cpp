#include "integration/BundleLoaders.h"

#include "base/Log.h"
#include "engine/App.h"
#include "engine/Wiring.h"
#include "integration/AssetBundleManager.h"
#include "integration/Neighbours.h"

namespace Kwy::ResourcesManagement::Loading {

REGISTER_COMPONENT(OrbituneBundleSceneLoader);

// Every loader

void OrbituneBundleBaseLoader::Wire(Wiring& w) {
    w.Optional("runAtStart", runAtStart);
}

void OrbituneBundleBaseLoader::OnStart() {
    if (runAtStart)
        StartLoading();
}

void OrbituneBundleBaseLoader::StartLoading(Callback<> success) {
    if (!Utility::IsPlatformManifestLoaded())
        return;
    onLoadingSuccess = std::move(success);
    RunLoadingProcess();
}

void OrbituneBundleBaseLoader::RunLoadingProcess() {
    Start(LoadingCoroutine());
}

// A frame later, so that whoever started it has shown that the player must wait.
Task OrbituneBundleBaseLoader::LoadingCoroutine() {
    co_await NextFrame();
    if (Load())
        onLoadingSuccess();
    if (autoDestroy)
        object->Destroy();
}

// Scenes

void OrbituneBundleSceneLoader::Wire(Wiring& w) {
    OrbituneBundleBaseLoader::Wire(w);
    w.Optional("sceneAssetBundle", SceneAssetBundleName);
    w.Optional("levelName", SceneName);
    w.Optional("isAdditive", IsAdditive);
}

static void Show(const std::string& scene, bool isAdditive) {
    if (isAdditive)
        App::Current().AddScene(scene);
    else
        App::Current().LoadScene(scene);
}

bool OrbituneBundleSceneLoader::Load() {
    AssetBundleManager& manager = AssetBundleManager::Instance();
    if (manager.LoadAssetBundleWithDependencies(manager.RemapVariantName(SceneAssetBundleName))) {
        Show(SceneName, IsAdditive);
        return true;
    }
    Log::Error(
        "[OrbituneBundleSceneLoader] First you need to download files! - Assuming game cache "
        "removed. Restarting loading without skipping cached files.");
    Neighbours::RestartLoadingWithoughSkippingCachedFiles();
    return false;
}

} // namespace Kwy::ResourcesManagement::Loading

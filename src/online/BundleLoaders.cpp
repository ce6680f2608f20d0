#include "online/BundleLoaders.h"

#include "base/Log.h"
#include "engine/App.h"
#include "engine/Painter.h"
#include "engine/Wiring.h"
#include "online/AssetBundleManager.h"
#include "online/Neighbours.h"

#include <fmt/format.h>

namespace Kwy::ResourcesManagement::Loading {

REGISTER_COMPONENT(OrbituneBundleAssetLoader);
REGISTER_COMPONENT(OrbituneBundleSpriteLoader);
REGISTER_COMPONENT(OrbituneBundleImageLoader);
REGISTER_COMPONENT(OrbituneBundleXMLLoader);
REGISTER_COMPONENT(OrbituneBundleSceneLoader);
REGISTER_COMPONENT(LoadBase);
REGISTER_COMPONENT(LoadAsset);
REGISTER_COMPONENT(LoadScene);
REGISTER_COMPONENT(OrbituneBuildInSceneLoader);

// --- Every loader

void OrbituneBundleBaseLoader::Wire(Wiring& w) {
    WIRE_OPTIONAL(runAtStart);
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

// A frame later, so that the caller can first show that the player must wait.
Task OrbituneBundleBaseLoader::LoadingCoroutine() {
    co_await NextFrame();
    if (Load())
        onLoadingSuccess();
    if (autoDestroy)
        object->Destroy();
}

// --- Things out of bundles

void OrbituneBundleAssetLoader::Wire(Wiring& w) {
    OrbituneBundleBaseLoader::Wire(w);
    w.Optional("assetBundleName", AssetBundleName);
    w.Optional("assetName", AssetName);
}

bool OrbituneBundleAssetLoader::Load() {
    AssetBundleManager& manager = AssetBundleManager::Instance();
    manager.LoadAssetBundleWithDependencies(manager.RemapVariantName(AssetBundleName));
    Take();
    return true;
}

// Puts it into the scene that is shown, not into that of the loader, which may be gone soon or
// survive the change of scenes.
static bool MakeInScene(const std::string& name) {
    const App& app = App::Current();
    Scene* const scene = app.FindScene(app.ActiveScene());
    const bool isThere = scene && Template::Exists(name);
    if (isThere)
        Template::Named(name).Make(scene->Root());
    return isThere;
}

void OrbituneBundleAssetLoader::Take() {
    MakeInScene(AssetName);
}

static PicturePtr FindPicture(const std::string& bundle, const std::string& name) {
    const std::string inBundle = bundle + "/" + name;
    return Picture::Exists(inBundle) ? Picture::Named(inBundle) : nullptr;
}

void OrbituneBundleSpriteLoader::Take() {
    LoadedSprite = FindPicture(AssetBundleName, AssetName);
}

void OrbituneBundleImageLoader::Take() {
    LoadedTexture = FindPicture(AssetBundleName, AssetName);
}

void OrbituneBundleXMLLoader::Take() {
    const auto bundle = Bundle::Find(AssetBundleName);
    if (bundle && bundle->Has(AssetKind::TEXT, AssetName))
        LoadedXML = bundle->Read(AssetKind::TEXT, AssetName);
}

// --- Scenes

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

void OrbituneBundleSceneLoader::LoadSceneFromBundle(const std::string& sceneName,
                                                    const std::string& bundleName,
                                                    Callback<> success) {
    SceneName = sceneName;
    SceneAssetBundleName = bundleName;
    StartLoading(std::move(success));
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

void OrbituneBuildInSceneLoader::Wire(Wiring& w) {
    OrbituneBundleBaseLoader::Wire(w);
    w.Optional("levelName", SceneName);
    w.Optional("isAdditive", IsAdditive);
}

void OrbituneBuildInSceneLoader::StartLoading(Callback<> success) {
    onLoadingSuccess = std::move(success);
    RunLoadingProcess();
}

bool OrbituneBuildInSceneLoader::Load() {
    Show(SceneName, IsAdditive);
    return true;
}

// --- With timing

void LoadBase::Wire(Wiring& w) {
    WIRE_OPTIONAL(downloadAtStart);
}

void LoadBase::OnStart() {
    if (downloadAtStart)
        StartDownload();
}

void LoadBase::StartDownload() {
    object->MakePersistent();
    Start(Initialize());
}

Task LoadBase::Initialize() {
    AssetBundleManager& manager = AssetBundleManager::Instance();
    manager.SetSourceAssetBundleURL(BuiltIn::Folder() + "/");
    manager.LoadAssetBundleManifest();
    co_await Work();
    object->Destroy();
}

Task LoadBase::Work() {
    co_await NextFrame();
}

void LoadAsset::Wire(Wiring& w) {
    LoadBase::Wire(w);
    WIRE(assetBundleName, assetName);
}

Task LoadAsset::Work() {
    const double begin = App::Current().RealTime();
    AssetBundleManager::Instance().LoadAssetBundleWithDependencies(assetBundleName);
    co_await NextFrame();
    const bool isThere = MakeInScene(assetName);
    Log::Info(fmt::format("{}{} loaded successfully in {} seconds", assetName,
                          isThere ? " was" : " was not", App::Current().RealTime() - begin));
}

void LoadScene::Wire(Wiring& w) {
    LoadBase::Wire(w);
    WIRE(sceneAssetBundle, levelName);
    WIRE_OPTIONAL(isAdditive);
}

Task LoadScene::Work() {
    const double begin = App::Current().RealTime();
    AssetBundleManager::Instance().LoadAssetBundleWithDependencies(sceneAssetBundle);
    Show(levelName, isAdditive);
    co_await Until([] { return !App::Current().IsChangingScene(); });
    Log::Info(fmt::format("Finished loading scene {} in {} seconds", levelName,
                          App::Current().RealTime() - begin));
}

} // namespace Kwy::ResourcesManagement::Loading

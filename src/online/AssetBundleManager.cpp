#include "online/AssetBundleManager.h"

#include "base/Errors.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Value.h"
#include "engine/Phone.h"
#include "online/FileManager.h"
#include "online/Neighbours.h"

#include <algorithm>
#include <filesystem>

namespace Kwy::ResourcesManagement {

static std::string PlainName(std::string_view bundle) {
    return std::string(bundle.substr(0, bundle.find('.')));
}

std::string Utility::GetPlatformName() {
    return Device::PLATFORM;
}

bool Utility::IsPlatformManifestLoaded() {
    const bool isLoaded = AssetBundleManager::Instance().IsAssetBundleLoaded(GetPlatformName());
    if (!isLoaded)
        Log::Error("Manifest for " + GetPlatformName() +
                   " was not loaded! Run OrbituneBundleDownloader first!");
    return isLoaded;
}

// By its name, a downloaded bundle is found before that of the game's release.
void AssetBundleManager::OnCreate() {
    Bundle::SetSource(Bind([this](std::string name) {
        if (!manifest.empty())
            OpenFromCache(RemapVariantName(name));
    }));
}

void AssetBundleManager::LoadAssetBundleManifest(const std::string& name,
                                                 const std::string& bytes) {
    const Value content = ParseJson(bytes);
    std::vector<std::string> variants;
    for (const auto& [bundle, needed] : content.At("bundles").Pairs())
        if (bundle.find('.') != std::string::npos)
            variants.push_back(bundle);
    variantBundles = std::move(variants);
    manifest = name;
    needs.clear();
    for (const auto& [bundle, needed] : content.At("bundles").Pairs())
        for (const Value& one : needed.Items())
            needs[bundle].push_back(RemapVariantName(one.Text()));
}

void AssetBundleManager::LoadAssetBundleManifest() {
    const std::string name = Utility::GetPlatformName();
    if (!IsAssetBundleLoaded(name) && std::filesystem::exists(hostURL + name))
        LoadAssetBundleManifest(name, ReadFile(hostURL + name));
}

std::string AssetBundleManager::RemapVariantName(const std::string& bundle) const {
    const auto rank = [this](const std::string& name) {
        const auto place = std::ranges::find(ActiveVariants, name.substr(name.find('.') + 1));
        return place - ActiveVariants.begin();
    };
    const std::string* best = nullptr;
    for (const std::string& candidate : variantBundles)
        if (PlainName(candidate) == PlainName(bundle) && (!best || rank(candidate) < rank(*best)))
            best = &candidate;
    if (!best)
        return bundle;
    if (rank(*best) == std::ssize(ActiveVariants))
        Log::Warning("Ambigious asset bundle variant chosen because there was no matching active "
                     "variant: " +
                     *best);
    return *best;
}

void AssetBundleManager::GetAssetBundleDependencies(const std::string& bundle,
                                                    std::vector<std::string>& list) const {
    const auto found = needs.find(bundle);
    if (found == needs.end())
        return;
    for (const std::string& needed : found->second) {
        GetAssetBundleDependencies(needed, list);
        if (!Contains(list, needed))
            list.push_back(needed);
    }
}

bool AssetBundleManager::IsAssetBundleLoaded(const std::string& bundle) const {
    return (!manifest.empty() && bundle == manifest) || loadedAssetBundles.contains(bundle) ||
           (!ActiveVariants.empty() &&
            loadedAssetBundles.contains(bundle + "." + ActiveVariants.front()));
}

void AssetBundleManager::LoadAssetBundle(const std::string& bundle, std::string bytes) {
    if (manifest.empty()) {
        Log::Error("AssetBundleManifest was not loaded! First run LoadAssetBundleManifest");
        return;
    }
    if (loadedAssetBundles.contains(bundle))
        return;
    try {
        // Scenes and pictures name it without its quality.
        std::shared_ptr<Bundle> opened = Bundle::Open(PlainName(bundle), std::move(bytes));
        Bundle::Register(opened);
        loadedAssetBundles[bundle] = std::move(opened);
    } catch (const Error& error) {
        Log::Error("AssetBundleManager::LoadAssetBundle - " + error.FullText());
        FileManager::Instance().DeleteFile(bundle);
        Neighbours::RestartLoadingWithoughSkippingCachedFiles();
    }
}

bool AssetBundleManager::OpenFromCache(const std::string& bundle) {
    FileManager& files = FileManager::Instance();
    if (!loadedAssetBundles.contains(bundle) && files.FileExists(bundle))
        if (auto bytes = files.LoadFile(bundle))
            LoadAssetBundle(bundle, std::move(*bytes));
    if (!loadedAssetBundles.contains(bundle) && !hostURL.empty() &&
        std::filesystem::exists(hostURL + bundle))
        LoadAssetBundle(bundle, ReadFile(hostURL + bundle));
    return loadedAssetBundles.contains(bundle);
}

bool AssetBundleManager::LoadAssetBundleWithDependencies(const std::string& bundle) {
    std::vector<std::string> wanted;
    GetAssetBundleDependencies(bundle, wanted);
    wanted.push_back(bundle);
    for (const std::string& one : wanted)
        if (!OpenFromCache(one) && !Bundle::Find(PlainName(one))) {
            Log::Error("[OrbituneBundleSceneLoader] Cant load file: " + one);
            return false;
        }
    return true;
}

void AssetBundleManager::UnloadAssetBundle(const std::string& bundle) {
    if (loadedAssetBundles.erase(bundle))
        Bundle::Close(PlainName(bundle));
}

void AssetBundleManager::UnloadAllAssetBundles() {
    while (!loadedAssetBundles.empty())
        UnloadAssetBundle(std::string(loadedAssetBundles.begin()->first));
}

} // namespace Kwy::ResourcesManagement

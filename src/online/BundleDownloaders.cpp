#include "online/BundleDownloaders.h"

#include "backend/client/Criteria.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Errors.h"
#include "base/Errors.h"
#include "base/Find.h"
#include "base/Log.h"
#include "base/Texts.h"
#include "engine/Wiring.h"
#include "online/AssetBundleManager.h"
#include "online/BundleLoaders.h"
#include "runtime/Globals.h"

#include <algorithm>

namespace Kwy::ResourcesManagement::Loading {

using Larkvane::Orbitune::ResourceCriteria;
using Larkvane::Orbitune::Services::Registry;

REGISTER_COMPONENT(OrbitunePlatformManifestDownloader);
REGISTER_COMPONENT(OrbituneBundleDownloader);
REGISTER_COMPONENT(OrbituneAllBundleDownloader);

constexpr float SECONDS_UNTIL_RETRY = 15;

// --- The manifest

void OrbitunePlatformManifestDownloader::OnCreate() {
    filesToLoad = {Utility::GetPlatformName()};
    // Both qualities hold the same drawings.
    AssetBundleManager::Instance().ActiveVariants = {"hd"};
}

Task OrbitunePlatformManifestDownloader::DownloadFiles() {
    if (!AssetBundleManager::Instance().IsAssetBundleLoaded(Utility::GetPlatformName()))
        return OrbituneFileDownloader::DownloadFiles();
    return OrbituneFileDownloader::PostDownloading();
}

Task OrbitunePlatformManifestDownloader::PostDownloading() {
    AssetBundleManager::Instance().LoadAssetBundleManifest(Utility::GetPlatformName(),
                                                           fileHandlers.front()->Content());
    return OrbituneFileDownloader::PostDownloading();
}

// --- Bundles

void OrbituneBundleDownloader::Wire(Wiring& w) {
    OrbituneFileDownloader::Wire(w);
    WIRE_OPTIONAL(Loader);
}

void OrbituneBundleDownloader::RunDownloadingProcess(Callback<> success, ErrorCallback failure,
                                                     StartCallback start) {
    if (!Utility::IsPlatformManifestLoaded())
        return failure(std::make_shared<Error>("Platform manifest is not loaded!"));
    retryTimer = SECONDS_UNTIL_RETRY;
    OrbituneFileDownloader::RunDownloadingProcess(std::move(success), std::move(failure),
                                                  std::move(start));
}

// Once stopped, it must not start again when the patience ends.
void OrbituneBundleDownloader::Abort() {
    retryTimer = -1;
    OrbituneFileDownloader::Abort();
}

void OrbituneBundleDownloader::OnUpdate() {
    if (std::exchange(backFromPause, false) || retryTimer <= 0)
        return;
    retryTimer = DownloadProgress() > 0 ? -1 : retryTimer - RealFrameSeconds();
    if (retryTimer <= 0 && DownloadProgress() == 0)
        Retry();
}

// Another try does not help if the backend lacks the file.
void OrbituneBundleDownloader::Fail(const ErrorPtr& error) {
    if (IsA<Larkvane::Orbitune::UndefinedObjectException>(error))
        retryTimer = -1;
    OrbituneFileDownloader::Fail(error);
}

Task OrbituneBundleDownloader::DownloadFiles() {
    const AssetBundleManager& manager = AssetBundleManager::Instance();
    std::vector<std::string> needed;
    for (const std::string& bundle : filesToLoad)
        manager.GetAssetBundleDependencies(manager.RemapVariantName(bundle), needed);
    for (const std::string& bundle : needed)
        if (!Contains(filesToLoad, bundle))
            filesToLoad.push_back(bundle);
    return OrbituneFileDownloader::DownloadFiles();
}

std::string OrbituneBundleDownloader::ParseFileToPlatformResource(const std::string& bundle) {
    const std::string ending = "-" + Utility::GetPlatformName();
    const std::size_t point = std::min(bundle.find('.'), bundle.size());
    const std::string name = bundle.substr(0, point);
    return name.ends_with(ending) ? bundle : name + ending + bundle.substr(point);
}

std::string OrbituneBundleDownloader::ParsePlatformResourceToFile(const std::string& label) {
    const std::string ending = "-" + Utility::GetPlatformName();
    const bool isVariant = label.ends_with("_hd") || label.ends_with("_sd");
    const std::string whole = isVariant ? label.substr(0, label.size() - 3) : label;
    const std::size_t point = std::min(whole.find('.'), whole.size());
    const std::string name = whole.substr(0, point);
    return name.ends_with(ending)
               ? name.substr(0, name.size() - ending.size()) + whole.substr(point)
               : whole;
}

std::string OrbituneBundleDownloader::LabelOf(const std::string& file) const {
    const std::string variant = AssetBundleManager::Instance().RemapVariantName(file);
    const std::string label = ParseFileToPlatformResource(variant);
    return label.ends_with(".hd")   ? ReplaceAll(label, ".hd", "_hd")
           : label.ends_with(".sd") ? ReplaceAll(label, ".sd", "_sd")
                                    : label;
}

void OrbituneBundleDownloader::GetResourceSuccess(FileHandlerWithLocalContent& handler) {
    handler.Label = ParsePlatformResourceToFile(handler.Label.value_or(""));
}

Task OrbituneBundleDownloader::PostDownloading() {
    retryTimer = -1;
    onDownloadingDone();
    if (Loader)
        Loader->StartLoading();
    else if (autoDestroy)
        object->Destroy();
    co_return;
}

// --- All bundles

void OrbituneAllBundleDownloader::RunDownloadingProcess(Callback<> success, ErrorCallback failure,
                                                        StartCallback start) {
    onDownloadingDone = std::move(success);
    onDownloadingFail = std::move(failure);
    OnDownloadingStart = std::move(start);
    fileHandlers.clear();
    Begin(GetAllAssetBundles());
}

// They are downloaded one after the other, like any list of files.
Task OrbituneAllBundleDownloader::GetAllAssetBundles() {
    const auto criteria = std::make_shared<ResourceCriteria>();
    criteria->Searches.SetPropertySearch("Platform", Utility::GetPlatformName());
    const auto request =
        Registry::FileResourceRequestFactory().PrepareGetResourcesRequest(criteria);
    co_await request->Send();
    if (request->Error()) {
        Log::Error("[OrbituneFileDownloader] GetResourceFail: " + request->Error()->FullText());
        Fail(request->Error());
        co_return;
    }
    filesToLoad.clear();
    for (const auto& file : request->Result())
        if (file.Label != Utility::GetPlatformName()) // the manifest, which is no bundle
            filesToLoad.push_back(ParsePlatformResourceToFile(file.Label.value_or("")) + "." +
                                  file.Mimetype.value_or(""));
    co_await BringAll();
}

} // namespace Kwy::ResourcesManagement::Loading

#pragma once

#include "online/OrbituneFileDownloader.h"

#include <string>
#include <vector>

namespace Kwy::ResourcesManagement::Loading {

class OrbituneBundleBaseLoader;

// Downloads and opens the manifest of this platform's bundles. OrbituneBundleDownloader needs it.
class OrbitunePlatformManifestDownloader : public OrbituneFileDownloader {
protected:
    void OnCreate() override;
    Task DownloadFiles() override;
    Task PostDownloading() override;
};

// Downloads bundles by their names, together with everything that they need.
class OrbituneBundleDownloader : public OrbituneFileDownloader {
public:
    void RunDownloadingProcess(Callback<> success = {}, ErrorCallback failure = {},
                               StartCallback start = {}) override;
    void Abort() override;
    void SetAutoDestroy(bool on) { autoDestroy = on; } // with its object, once all are there

    // "menu-scene.hd" becomes "menu-scene-Android.hd".
    static std::string ParseFileToPlatformResource(const std::string& bundle);
    // "menu-scene-Android_hd" becomes "menu-scene".
    static std::string ParsePlatformResourceToFile(const std::string& label);

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;
    void OnPause(bool paused) override { backFromPause = true; }
    Task DownloadFiles() override;
    Task PostDownloading() override;
    std::string LabelOf(const std::string& file) const override;
    void GetResourceSuccess(FileHandlerWithLocalContent& handler) override;
    void OnFileLoaded() override { retryTimer = -1; }
    void Fail(const ErrorPtr& error) override;

private:
    Ref<OrbituneBundleBaseLoader> Loader; // goes on once all are there
    float retryTimer = -1; // seconds until a first file without progress is tried again
    bool backFromPause = false, autoDestroy = false;
};

// Downloads every bundle that the backend has for this platform.
class OrbituneAllBundleDownloader : public OrbituneBundleDownloader {
public:
    void RunDownloadingProcess(Callback<> success = {}, ErrorCallback failure = {},
                               StartCallback start = {}) override;

private:
    Task GetAllAssetBundles();
};

} // namespace Kwy::ResourcesManagement::Loading

namespace Kwy {
using ResourcesManagement::Loading::OrbituneAllBundleDownloader;
using ResourcesManagement::Loading::OrbituneBundleDownloader;
using ResourcesManagement::Loading::OrbitunePlatformManifestDownloader;
} // namespace Kwy

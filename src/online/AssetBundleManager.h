#pragma once

#include "engine/Bundle.h"
#include "runtime/Singleton.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Kwy::ResourcesManagement {

namespace Utility {
std::string GetPlatformName();   // of this platform's set of bundles, and of its manifest
bool IsPlatformManifestLoaded(); // says so in the log when it is not
} // namespace Utility

// Opens bundles out of the cache. The platform's manifest tells it which bundles need which others,
// and which exist in several qualities: "menu-scene" then means "menu-scene.hd".
class AssetBundleManager : public Singleton<AssetBundleManager> {
public:
    std::vector<std::string> ActiveVariants; // in the order of preference

    // An Error if the bytes are no manifest.
    void LoadAssetBundleManifest(const std::string& name, const std::string& bytes);
    // A folder that has what the cache lacks, with one of its own for each platform.
    void SetSourceAssetBundleURL(const std::string& basePath) {
        hostURL = basePath + Utility::GetPlatformName() + "/";
    }
    void LoadAssetBundleManifest(); // from there; without one nothing changes
    std::string RemapVariantName(const std::string& bundle) const;
    // Appends everything that a bundle needs, deepest first, each once. By the exact name.
    void GetAssetBundleDependencies(const std::string& bundle,
                                    std::vector<std::string>& list) const;
    bool IsAssetBundleLoaded(const std::string& bundle) const;

    // From these bytes. Broken ones are deleted from the cache, and the loading starts over.
    void LoadAssetBundle(const std::string& bundle, std::string bytes);
    // With all that it needs: from the cache, or else as the game was shipped. False and a line in
    // the log where one is missing.
    bool LoadAssetBundleWithDependencies(const std::string& bundle);

    void UnloadAssetBundle(const std::string& bundle); // that one alone, by its exact name
    void UnloadAllAssetBundles();                      // the manifest stays

protected:
    void OnCreate() override;

private:
    bool OpenFromCache(const std::string& bundle);

    std::string hostURL;  // "": no such folder
    std::string manifest; // the name of the one that is loaded
    std::vector<std::string> variantBundles;
    std::map<std::string, std::vector<std::string>> needs; // only where there are some
    std::map<std::string, std::shared_ptr<Bundle>> loadedAssetBundles;
};

} // namespace Kwy::ResourcesManagement

namespace Kwy {
using ResourcesManagement::AssetBundleManager;
}

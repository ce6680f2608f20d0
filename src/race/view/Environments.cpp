#include "race/view/Environments.h"

#include "base/Find.h"
#include "base/Log.h"
#include "base/Random.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "online/AssetBundleManager.h"
#include "online/FileManager.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace Kwy {

std::string Environments::GetEnvironmentBundleName(const std::string& name) {
    return "environment-" + LowerCase(name);
}

std::string Environments::GetEnvironmentAssetsBundleName(const std::string& name) {
    return AssetBundleManager::Instance().RemapVariantName(GetEnvironmentBundleName(name) + "-gfx");
}

bool Environments::AreEnvironmentsBundlesDownloaded(const std::string& name) {
    const AssetBundleManager& manager = AssetBundleManager::Instance();
    const std::string land = manager.RemapVariantName(GetEnvironmentBundleName(name));
    std::vector<std::string> needed;
    manager.GetAssetBundleDependencies(land, needed);
    const std::string assets = GetEnvironmentAssetsBundleName(name);
    const bool hasAssets = Contains(needed, assets);
    // In the cache, or shipped with the game.
    const auto isThere = [](const std::string& bundle) {
        return FileManager::Instance().FileExists(bundle) ||
               Bundle::Find(bundle.substr(0, bundle.find('.')));
    };
    return isThere(land) && (!hasAssets || isThere(assets));
}

std::string Environments::SelectEnvironment(const std::string& preferred) {
    if (AreEnvironmentsBundlesDownloaded(preferred))
        return preferred;
    const std::vector<std::string>& all = GameDataManager::Instance().AvailableEnvironments;
    std::vector<std::string> there;
    std::ranges::copy_if(all, std::back_inserter(there), AreEnvironmentsBundlesDownloaded);
    if (!there.empty())
        return Random().Choice(there);
    Log::Error("GameplayController::SelectEnvironmentForOneOnOne - no environments downloaded!");
    return "Forest";
}

std::string Environments::GetNotDownloadedEnvironmentBundleName(const std::string& excluded) {
    for (const std::string& name : GameDataManager::Instance().AvailableEnvironments)
        if (name != excluded && !AreEnvironmentsBundlesDownloaded(name))
            return name;
    return {};
}

} // namespace Kwy

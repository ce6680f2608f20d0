#pragma once

#include <string>

// The lands that races lead through. Each is a bundle of its own; one that the backend lists since
// the game was shipped comes to the phone during an earlier race, or with the first that needs it.
namespace Kwy::Environments {

std::string GetEnvironmentBundleName(const std::string& name);
std::string GetEnvironmentAssetsBundleName(const std::string& name); // pictures that it alone has
bool AreEnvironmentsBundlesDownloaded(const std::string& name);

// For a race that must not wait for a download: this one, or else any that is there.
std::string SelectEnvironment(const std::string& preferred);
// The first one that is not there yet; none: empty.
std::string GetNotDownloadedEnvironmentBundleName(const std::string& excluded);

} // namespace Kwy::Environments

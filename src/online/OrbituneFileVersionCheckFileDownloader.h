#pragma once

#include "online/OrbituneFileDownloader.h"

#include <string>

namespace Kwy::ResourcesManagement::Loading {

// The first file of a start: a text that changes with any of the others. When the game knows it
// already, nothing else is checked. Also fills an empty cache with what the game was shipped with.
class OrbituneFileVersionCheckFileDownloader : public OrbituneFileDownloader {
protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    Task DownloadFiles() override;
    Task PostDownloading() override;

private:
    Task UnpackEnvironments();
    Task UnpackInitialFiles();
    void CheckVersion(const std::string& version);
    void ReadAdditionalLogin();

    // Packs that the game was shipped with, by their names; none for an empty one.
    std::string androidPackFile = "files", androidEnvironmentsPackFile = "environments";
    bool INITIAL_FILES_PACK_ENABLED = true;
    bool shouldUseInitialPackFile = false;
    bool knowsCache = false; // without its history nobody can tell which files are whole
};

} // namespace Kwy::ResourcesManagement::Loading

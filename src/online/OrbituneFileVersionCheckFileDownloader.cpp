#include "online/OrbituneFileVersionCheckFileDownloader.h"

#include "backend/client/ResourcesInitializer.h"
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "engine/Bundle.h"
#include "engine/Phone.h"
#include "engine/Wiring.h"
#include "online/FileManager.h"
#include "online/OrbituneManager.h"
#include "runtime/Globals.h"

#include <algorithm>
#include <utility>

namespace Kwy::ResourcesManagement::Loading {

REGISTER_COMPONENT(OrbituneFileVersionCheckFileDownloader);

namespace {

constexpr const char* UNKNOWN_VERSION = "error_no_version";
constexpr const char* PACK_DONE = "INITIAL_FILES_PACK_DONE";
constexpr const char* ENVIRONMENTS_DONE = "ENVIRONMENTS_PACK_CHECKSUM";

struct Pack {
    std::string checksum;
    std::vector<std::pair<std::string, std::string>> files;
    ErrorPtr error;
};

// Reads a pack that lies beside the built-in content, on another thread, since unpacking takes
// longer than a frame.
TaskOf<Pack> ReadPack(const std::string& name) {
    return OnAnotherThread([path = BuiltIn::Folder() + "/../first-start/" + name + ".zip"] {
        Pack pack;
        try {
            std::string bytes = ReadFile(path);
            pack.checksum = Md5(bytes);
            const ZipReader zip(std::move(bytes));
            for (const std::string& file : zip.Names())
                pack.files.emplace_back(file, zip.Read(file));
        } catch (...) {
            pack.error = CaughtError();
        }
        return pack;
    });
}

// Called before any file of this version is changed. A player may quit then and go back to an older
// game: his files are of both versions, so neither may count as known.
void Forget(const char* version) {
    Phone::Current().preferences->Delete(version);
    Phone::Current().preferences->Save();
}

} // namespace

void OrbituneFileVersionCheckFileDownloader::Wire(Wiring& w) {
    OrbituneFileDownloader::Wire(w);
    WIRE_OPTIONAL(androidPackFile, androidEnvironmentsPackFile, INITIAL_FILES_PACK_ENABLED);
}

void OrbituneFileVersionCheckFileDownloader::OnCreate() {
    if (filesToLoad.empty())
        filesToLoad = {"FilesVersionNumber"};
    knowsCache = FileManager::Instance().KnowsItsFiles();
    shouldUseInitialPackFile =
        INITIAL_FILES_PACK_ENABLED && !FileManager::Instance().HasAnyHistory();
}

Task OrbituneFileVersionCheckFileDownloader::DownloadFiles() {
    *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA = true; // its own file is always looked at
    co_await UnpackEnvironments();
    co_await OrbituneFileDownloader::DownloadFiles();
}

// Writes all of them if the game brings new ones, otherwise those that the system has deleted.
Task OrbituneFileVersionCheckFileDownloader::UnpackEnvironments() {
    if (androidEnvironmentsPackFile.empty())
        co_return;
    const Pack pack = co_await ReadPack(androidEnvironmentsPackFile);
    if (pack.error) {
        Log::Warning("OrbituneFileVersionCheckFileDownloader - " + pack.error->FullText());
        co_return;
    }
    Preferences& preferences = *Phone::Current().preferences;
    CacheFiles& cache = *Phone::Current().cache;
    const bool isKnown = preferences.Text(ENVIRONMENTS_DONE) == pack.checksum;
    if (!isKnown)
        Forget(ENVIRONMENTS_DONE);
    for (const auto& [name, bytes] : pack.files)
        if (!isKnown || !cache.Has(name))
            cache.Write(name, bytes);
    if (!isKnown)
        preferences.SetText(ENVIRONMENTS_DONE, pack.checksum);
}

Task OrbituneFileVersionCheckFileDownloader::PostDownloading() {
    for (const HandlerPtr& handler : fileHandlers)
        CheckVersion(handler->Content());
    if (shouldUseInitialPackFile && !Phone::Current().preferences->Has(PACK_DONE))
        co_await UnpackInitialFiles();
    ReadAdditionalLogin();
    onDownloadingDone();
}

void OrbituneFileVersionCheckFileDownloader::CheckVersion(const std::string& version) {
    Preferences& preferences = *Phone::Current().preferences;
    const bool isKnown =
        knowsCache &&
        preferences.Text(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY, UNKNOWN_VERSION) ==
            version &&
        preferences.Text(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_ASSET_VERSION_KEY,
                         UNKNOWN_VERSION) == NumberText(Globals::ASSET_VERSION);
    if (isKnown)
        Log::Info("Skipping checking for static data updates (to redownload)! (Check "
                  "FilesVersionNumber resource on Orbitune)");
    else
        Forget(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY);
    *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA = !isKnown;
    *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_DOWNLOADED_VALUE = version;
}

// The pack brings a history of its own. It comes last, since with it the cache counts as filled.
Task OrbituneFileVersionCheckFileDownloader::UnpackInitialFiles() {
    FileManager& manager = FileManager::Instance();
    manager.ClearFilesHistory();
    Pack pack;
    if (!androidPackFile.empty())
        pack = co_await ReadPack(androidPackFile);
    std::stable_partition(pack.files.begin(), pack.files.end(),
                          [](const auto& file) { return !file.first.ends_with(".dat"); });
    bool isWritten = !pack.error;
    for (const auto& [name, bytes] : pack.files)
        isWritten = isWritten && Phone::Current().cache->Write(name, bytes);
    manager.ReloadFilesHistory();
    for (const HandlerPtr& handler : fileHandlers) // which that history does not know
        if (handler->HasContent())
            manager.SaveFile(handler->FileName(), handler->LastChange(), handler->Content(),
                             handler->Version);
    Phone::Current().preferences->SetNumber(PACK_DONE, 1);
    if (isWritten)
        co_return;
    // Everything that the pack would have brought is downloaded instead.
    const std::string reason = pack.error ? pack.error->FullText() : "the cache takes no files";
    Log::Warning("InitialPackFilesError - " + reason);
    Phone::Current().analytics->Error(Analytics::Severity::ERROR,
                                      "InitialPackFilesError - " + reason);
}

// Reads the setting from the start-up pack, which is loaded by now. Without the pack it counts as
// off: the backend cannot be asked before a login.
void OrbituneFileVersionCheckFileDownloader::ReadAdditionalLogin() {
    const auto pack = *OrbituneManager::ResourcesInitializer;
    const bool isEnabled =
        pack && pack->Settings &&
        std::ranges::any_of(*pack->Settings, [](const Entities::Setting& setting) {
            return setting.Label == OrbituneManager::ADDITIONAL_LOGIN_SETTINGS_NAME &&
                   setting.Content && setting.Content->Data && setting.Content->Data->IntOr(0) == 1;
        });
    if (isEnabled)
        Log::Warning("Additional login enabled!");
    *OrbituneManager::ADDITIONAL_LOGIN_ENABLED = isEnabled;
}

} // namespace Kwy::ResourcesManagement::Loading

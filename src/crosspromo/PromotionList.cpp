#include "crosspromo/PromotionList.h"

#include "app/startup/BackendPlace.h"
#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/model/Resources.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/phone/LocalFolders.h"

#include <fmt/format.h>

namespace Kwy::CrossPromo {

using Larkvane::Orbitune::Entities::FileHandler;
using Larkvane::Orbitune::Services::Registry;

constexpr std::size_t LARGEST_PICTURE = 4 << 20; // bytes

constexpr const char *CONFIG_FILE_VERSION_SAVE_KEY = "LarkvaneCrossPromoConfigVersion",
                     *CONFIG_FILE_UPDATED_SAVE_KEY = "LarkvaneCrossPromoConfigUpdated",
                     *CONFIG_FILE_CHECKSUM_SAVE_KEY = "LarkvaneCrossPromoConfigChecksum",
                     *CONFIG_FILE_CONTENT_SAVE_KEY = "LarkvaneCrossPromoConfigContent";

static std::string UpdatedText(const FileHandler& file) {
    return file.Updated ? DateText(*file.Updated) : "null";
}

static void SetupOrbituneSDK(const PromotionSource& source) {
    constexpr std::uint32_t MOST_POLLS = 100;
    ConfigureBackendClient({source.orbituneServerAddress, source.orbituneAppId, "", ""},
                           CacheFolder(), source.loggingEnabled);
    Registry::MaxAsyncPoolRequests.Set(MOST_POLLS);
}

static bool IsOutdated(const FileHandler& file) {
    Preferences& saved = *Phone::Current().preferences;
    return saved.Number(CONFIG_FILE_VERSION_SAVE_KEY, -1) != int(file.Version) || !file.Updated ||
           saved.Text(CONFIG_FILE_UPDATED_SAVE_KEY) != UpdatedText(file) || !file.Checksum() ||
           saved.Text(CONFIG_FILE_CHECKSUM_SAVE_KEY) != *file.Checksum() ||
           saved.Text(CONFIG_FILE_CONTENT_SAVE_KEY).size() < 2;
}

static bool ConfigFileNeedsRedownload(const FileHandler& file, bool isLogged) {
    Preferences& saved = *Phone::Current().preferences;
    const bool isOutdated = IsOutdated(file);
    if (isLogged) {
        const std::string name = "LarkvaneCrossPromoServerHandling::ConfigFileNeedsRedownload - ";
        Log::Info(fmt::format("{}version - file handler: {} - cache: {}", name, file.Version,
                              saved.Number(CONFIG_FILE_VERSION_SAVE_KEY, -1)));
        Log::Info(name + "updated - file handler: " + UpdatedText(file) +
                  " - cache: " + saved.Text(CONFIG_FILE_UPDATED_SAVE_KEY));
        Log::Info(name + (isOutdated ? "file need update" : "file dosnt need update"));
    }
    return isOutdated;
}

// Replaces the saved list. The new one must be readable.
static void KeepList(const FileHandler& file, const std::string& content) {
    Preferences& saved = *Phone::Current().preferences;
    saved.SetNumber(CONFIG_FILE_VERSION_SAVE_KEY, int(file.Version));
    saved.SetText(CONFIG_FILE_CHECKSUM_SAVE_KEY, file.Checksum().value_or(""));
    saved.SetText(CONFIG_FILE_UPDATED_SAVE_KEY, UpdatedText(file));
    saved.SetText(CONFIG_FILE_CONTENT_SAVE_KEY, content);
    saved.Save();
}

static Task HandleSingleImageDownload(std::string link, std::string name, bool isWanted,
                                      bool isLogged) {
    CacheFiles& cache = *Phone::Current().cache;
    if (isLogged && isWanted != cache.Has(name))
        Log::Info(
            fmt::format("LarkvaneCrossPromoServerHandling::HandleSingleImageDownload - {}: {}",
                        isWanted ? "downloading file to" : "removing file", name));
    if (!isWanted && cache.Has(name))
        cache.Delete(name);
    const bool isOnTheWeb = link.starts_with("https://") || link.starts_with("http://");
    if (!isWanted || !isOnTheWeb || cache.Has(name))
        co_return;
    const auto request =
        Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(link);
    co_await request->Send();
    if (request->IsSuccessful() && request->Result().size() <= LARGEST_PICTURE &&
        Picture::Decode(request->Result()))
        cache.Write(name, request->Result());
    else
        Log::Warning("Promotions - there is no picture at " + link);
}

Task FetchPromotions(PromotionSource source, Callback<void(std::vector<Promotion>)> ready) {
    if (source.useOrbituneInitFromPlugin)
        SetupOrbituneSDK(source);
    const auto request = Registry::FileResourceRequestFactory().PrepareGetResourceByLabelRequest(
        source.orbituneFileLabelWithCrossPromoConfig, std::uint32_t(source.orbituneFileVersion));
    co_await request->Send();
    if (!request->IsSuccessful())
        co_return;
    const FileHandler file = request->Result();
    if (ConfigFileNeedsRedownload(file, source.loggingEnabled)) {
        const auto download = Registry::ExternalDownloadRequestFactory().PrepareDownloadTextRequest(
            file.Path.value_or(""));
        co_await download->Send();
        if (!download->IsSuccessful() || !ReadPromotions(download->Result()))
            co_return Log::Warning("Promotions - the list cannot be loaded");
        KeepList(file, download->Result());
    }
    const auto promotions =
        ReadPromotions(Phone::Current().preferences->Text(CONFIG_FILE_CONTENT_SAVE_KEY));
    if (!promotions || promotions->empty())
        co_return;
    for (const Promotion& one : *promotions) {
        const bool isLive = one.IsLive(DeviceClock::LocalNow());
        co_await HandleSingleImageDownload(one.ImageLink, one.GetImageFileName(), isLive,
                                           source.loggingEnabled);
        if (!one.BubbleImageLink.empty())
            co_await HandleSingleImageDownload(one.BubbleImageLink, one.GetBubbleImageFileName(),
                                               isLive, source.loggingEnabled);
    }
    ready(*promotions);
}

} // namespace Kwy::CrossPromo

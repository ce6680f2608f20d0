#pragma once

#include "online/OrbituneFileDownloader.h"
#include "ui/AbstractModalController.h"

#include <string>
#include <vector>

namespace Kwy {

// The popup that shows how far a download is. It follows the downloader that it is given, and
// closes itself when that is done. From here the player may also fetch every bundle there is.
class DownloadAssetsModalController : public AbstractModalController {
public:
    static constexpr const char* FILE = "DownloadAssetsModal";
    void SetDownloader(Ref<IOrbituneDownloader> downloader); // follows this one only
    void Open() override;
    void Close() override; // by the player, who wants it no longer
    void Abort();
    void RetryDownload();
    float DownloadProgress() const; // the mean of those it follows
    std::uint64_t TotalSize();      // in `sizeUnit`

    void onConfirm() override; // offers to download everything
    void CloseDownloadAllAssetsPanel();
    void DownloadAllAssets();

    bool CloseAfterDownload = true;

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void OnDownloadFinished();

    Ref<Slider> ProgressSlider;
    Ref<Text> DownloadSizeLabel;
    Ref<Object> DownloadAllAssetsPanel, DownloadAllAssetsButton;
    std::string sizeUnit = "MB";
    std::vector<Ref<IOrbituneDownloader>> downloaders;
};

} // namespace Kwy

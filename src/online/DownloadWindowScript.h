#pragma once

#include "engine/Component.h"
#include "engine/Names.h"
#include "online/OrbituneFileDownloader.h"

namespace Kwy {

// A plain window for a download. Where there are two, one brings what is needed now and the other
// everything, and the player may change between them.
class DownloadWindowScript : public Component {
public:
    enum class ButtonVisibility { WHOLE_DOWNLOAD_MODE, NEEDED_DOWNLOAD_MODE, ONLY_WHOLE_MODE };

    void ShowWindow(Ref<OrbituneFileDownloader> downloader);
    void ShowWindow(Callback<> abortAction); // of the whole download
    void ShowWindow(Ref<OrbituneFileDownloader> downloader, Callback<> abortAction,
                    ButtonVisibility mode);
    void HideWindow();

protected:
    void Wire(Wiring& w) override;
    void OnUpdate() override;

private:
    void ShowProgress();
    void ChangeModeToNeeded();
    void ChangeModeToWhole();
    void AbortProcess();

    Ref<Text> WindowLabel;
    Ref<Slider> ProgressBar;
    Ref<Object> AbortDownloadButton, NeededDownloadButton, WholeDownloadButton;
    Ref<OrbituneFileDownloader> wholeDownloader, neededDownloader, currentDownloader;
    Callback<> onAbort;
};

} // namespace Kwy

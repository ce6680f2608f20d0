#include "online/DownloadWindowScript.h"

#include "base/Log.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "runtime/Helpers.h"

namespace Kwy {

REGISTER_COMPONENT(DownloadWindowScript);

void DownloadWindowScript::Wire(Wiring& w) {
    WIRE(WindowLabel, ProgressBar, AbortDownloadButton, NeededDownloadButton, WholeDownloadButton);
    WIRE_OPTIONAL(wholeDownloader, neededDownloader);
    w.Action("ChangeModeToNeeded", &DownloadWindowScript::ChangeModeToNeeded);
    w.Action("ChangeModeToWhole", &DownloadWindowScript::ChangeModeToWhole);
    w.Action("AbortProcess", &DownloadWindowScript::AbortProcess);
}

void DownloadWindowScript::ShowWindow(Ref<OrbituneFileDownloader> downloader) {
    ShowWindow(downloader, {}, ButtonVisibility::NEEDED_DOWNLOAD_MODE);
}

void DownloadWindowScript::ShowWindow(Callback<> abortAction) {
    ShowWindow(wholeDownloader, std::move(abortAction), ButtonVisibility::ONLY_WHOLE_MODE);
}

void DownloadWindowScript::ShowWindow(Ref<OrbituneFileDownloader> downloader,
                                      Callback<> abortAction, ButtonVisibility mode) {
    using enum ButtonVisibility;
    currentDownloader = downloader;
    const bool isWhole = downloader == wholeDownloader;
    if (mode == NEEDED_DOWNLOAD_MODE && !isWhole)
        neededDownloader = downloader;
    const ButtonVisibility shown = isWhole ? WHOLE_DOWNLOAD_MODE : mode;
    NeededDownloadButton->SetActive(shown == WHOLE_DOWNLOAD_MODE);
    WholeDownloadButton->SetActive(shown == NEEDED_DOWNLOAD_MODE);
    AbortDownloadButton->SetActive(shown != WHOLE_DOWNLOAD_MODE);
    onAbort = std::move(abortAction);
    ShowProgress();
    object->SetActive(true);
}

void DownloadWindowScript::HideWindow() {
    object->SetActive(false);
    currentDownloader = nullptr;
    onAbort = {};
}

void DownloadWindowScript::OnUpdate() {
    ShowProgress();
}

void DownloadWindowScript::ShowProgress() {
    if (!currentDownloader)
        return;
    const float progress = currentDownloader->DownloadProgress();
    const auto size = std::uint64_t(currentDownloader->DownloadSize());
    WindowLabel->text = Helpers::FormatFileSize(std::uint64_t(double(progress) * double(size))) +
                        " / " + Helpers::FormatFileSize(size);
    ProgressBar->value = progress;
}

void DownloadWindowScript::ChangeModeToNeeded() {
    Log::Info("ChangeModeToNeeded");
    if (currentDownloader)
        currentDownloader->Abort();
    ShowWindow(neededDownloader, onAbort, ButtonVisibility::NEEDED_DOWNLOAD_MODE);
    if (neededDownloader)
        neededDownloader->Retry();
}

// Those who wait for the needed files now wait for all files.
void DownloadWindowScript::ChangeModeToWhole() {
    Log::Info("ChangeModeToWhole");
    if (currentDownloader)
        currentDownloader->Abort();
    ShowWindow(wholeDownloader, onAbort, ButtonVisibility::WHOLE_DOWNLOAD_MODE);
    if (!wholeDownloader)
        return;
    if (neededDownloader)
        wholeDownloader->RunFor(*neededDownloader);
    else
        wholeDownloader->Retry();
}

void DownloadWindowScript::AbortProcess() {
    onAbort();
    HideWindow();
}

} // namespace Kwy

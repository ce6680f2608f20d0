#include "online/DownloadAssetsModalController.h"

#include "base/Numbers.h"
#include "data/DecimalText.h"
#include "engine/Object.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "online/BundleDownloaders.h"
#include "runtime/Helpers.h"
#include "runtime/RunningLesson.h"
#include "runtime/SoundManager.h"
#include "ui/ScreenManager.h"

namespace Kwy {

REGISTER_COMPONENT(DownloadAssetsModalController);

void DownloadAssetsModalController::Wire(Wiring& w) {
    AbstractModalController::Wire(w);
    WIRE(ProgressSlider, DownloadSizeLabel);
    WIRE_OPTIONAL(DownloadAllAssetsPanel, DownloadAllAssetsButton, CloseAfterDownload);
    w.Action("CloseDownloadAllAssetsPanel",
             &DownloadAssetsModalController::CloseDownloadAllAssetsPanel);
    w.Action("DownloadAllAssets", &DownloadAssetsModalController::DownloadAllAssets);
}

void DownloadAssetsModalController::SetDownloader(Ref<IOrbituneDownloader> downloader) {
    downloaders = {downloader};
}

void DownloadAssetsModalController::Open() {
    if (buttonClose)
        buttonClose->object->SetActive(true);
    if (opened)
        return;
    AbstractModalController::Open();
    DownloadSizeLabel->text = "";
    ProgressSlider->value = 0;
    CloseDownloadAllAssetsPanel();
}

void DownloadAssetsModalController::Close() {
    if (RunningLesson::IsMandatoryTutorialInProgress())
        return;
    SoundManager::Instance().PlaySound("CANCEL");
    Abort();
    AbstractModalController::Close();
    if (const auto screens = Kwy::ScreenManager::Instance())
        screens->PrevScreen();
}

void DownloadAssetsModalController::Abort() {
    const auto followed = std::exchange(downloaders, {});
    for (const Ref<IOrbituneDownloader>& downloader : followed)
        if (downloader)
            downloader->Abort();
}

void DownloadAssetsModalController::RetryDownload() {
    const auto followed = downloaders;
    for (const Ref<IOrbituneDownloader>& downloader : followed) {
        if (downloader)
            downloader->Abort();
        if (auto* files = dynamic_cast<OrbituneFileDownloader*>(downloader.Get()))
            files->Retry();
    }
}

float DownloadAssetsModalController::DownloadProgress() const {
    float sum = 0;
    for (const Ref<IOrbituneDownloader>& downloader : downloaders)
        sum += downloader ? downloader->DownloadProgress() : 0;
    return downloaders.empty() ? 0 : sum / float(downloaders.size());
}

std::uint64_t DownloadAssetsModalController::TotalSize() {
    std::int64_t sum = 0;
    for (const Ref<IOrbituneDownloader>& downloader : downloaders)
        sum += downloader ? downloader->DownloadSize() : 0;
    return sum == 0 ? 0 : Helpers::FormatFileSize(std::uint64_t(sum), sizeUnit);
}

void DownloadAssetsModalController::OnUpdate() {
    AbstractModalController::OnUpdate();
    const std::uint64_t total = TotalSize();
    if (total == 0)
        return;
    const float progress = DownloadProgress();
    ProgressSlider->value = progress;
    if (sizeUnit.size() > 1) // less than that is no download to speak of
        DownloadSizeLabel->text = "[" + DecimalText(double(total) * progress, 2) + "/" +
                                  NumberText(std::int64_t(total)) + sizeUnit + "]";
    if (progress >= 1)
        OnDownloadFinished();
}

void DownloadAssetsModalController::OnDownloadFinished() {
    downloaders.clear();
    if (CloseAfterDownload)
        AbstractModalController::Close();
}

void DownloadAssetsModalController::onConfirm() {
    if (DownloadAllAssetsPanel)
        DownloadAllAssetsPanel->SetActive(true);
}

void DownloadAssetsModalController::CloseDownloadAllAssetsPanel() {
    if (DownloadAllAssetsPanel)
        DownloadAllAssetsPanel->SetActive(false);
}

void DownloadAssetsModalController::DownloadAllAssets() {
    CloseDownloadAllAssetsPanel();
    if (DownloadAllAssetsButton)
        DownloadAllAssetsButton->SetActive(false);
    const Ref<Object> host = &object->AddChild("all bundles");
    host->Add<OrbituneAllBundleDownloader>().RunDownloadingProcess(Bind([this, host] {
                                                                       host->Destroy();
                                                                       OnDownloadFinished();
                                                                   }),
                                                                   Bind([this, host](ErrorPtr) {
                                                                       if (!host)
                                                                           return;
                                                                       host->Destroy();
                                                                       Abort();
                                                                   }));
}

} // namespace Kwy

#pragma once

#include "app/startup/Loader.h"
#include "base/PerRun.h"
#include "online/BundleLoaders.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Kwy {
class DownloadAssetsModalController;
class RiderPicture;
} // namespace Kwy

namespace Kwy::Loaders {

// The loader of the first scene: shows how far the start has come, begins again when it hangs, and
// leads into the menu.
class StartSceneLoader : public Loader {
public:
    // A scene that opens instead of the menu; "" for none.
    static const PerRun<std::string> otherTarget;

    void RunLoadingProcess() override;

protected:
    void Wire(Wiring& w) override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void StartNewLoading(LoadingBehaviour& step) override;
    void OnLoadFail(Ref<LoadingBehaviour> step, ErrorPtr error) override;
    void OnLoadingDone() override;

private:
    void TakeOverBackendNews();
    bool ShowProgress(); // true if a step has become ready
    bool HasDownloadMoved();
    bool IsPlayerAsked() const;
    void CheckForStall();
    void Restart(const std::string& reason);
    void TryAgain();
    void ShowServerError(const std::optional<std::string>& text);
    void ShowNoSpaceAvailablePopup(std::uint64_t needed, std::uint64_t left);
    void OnConnectionRestored();

    Ref<Slider> LoadingProgressBar;
    Ref<Text> progressText, progressDescriptionText;
    Ref<Object> downloadPanel;
    Ref<DownloadAssetsModalController> downloadController;
    Ref<OrbituneBundleSceneLoader> loginSceneLoader, mainMenuSceneLoader;
    Ref<RiderPicture> rider; // rides on the loading bar
    int progressStep = -1;
    float timeoutTimer = 40;  // seconds until a start without progress begins again
    int downloadProgress = 0; // percent
    bool hasFailed = false;
};

} // namespace Kwy::Loaders

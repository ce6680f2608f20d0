#include "app/startup/StartSceneLoader.h"

#include "app/startup/LoadingSteps.h"
#include "app/startup/StartPopups.h"
#include "backend/model/Errors.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Texts.h"
#include "data/GameDataManager.h"
#include "engine/App.h"
#include "engine/Motion.h"
#include "engine/Phone.h"
#include "engine/RiderPicture.h"
#include "engine/Widgets.h"
#include "engine/Wiring.h"
#include "engine/phone/PhoneSheet.h"
#include "online/AssetBundleManager.h"
#include "online/DownloadAssetsModalController.h"
#include "online/Neighbours.h"
#include "online/OrbituneManager.h"
#include "player/PlayerProfile.h"
#include "runtime/Controller.h"
#include "runtime/Globals.h"
#include "runtime/RunningLesson.h"
#include "ui/GenericPopups.h"
#include "ui/ModalManager.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy::Loaders {

REGISTER_COMPONENT(StartSceneLoader);

using Behaviours::FilesLoading;

const PerRun<std::string> StartSceneLoader::otherTarget;

namespace {

constexpr float TIMEOUT_SECONDS = 40;
constexpr float LONGEST_FRAME = 1; // seconds; after a longer one the game was in the background
constexpr int LAST_WATCHED_STEP = 10;
constexpr float RIDER_FRAME_RATE = 12;
constexpr float FADE_SECONDS = 0.3f;
// After each answer the game waits for the next frame. A start waits for a dozen answers, so its
// frames are short.
constexpr int LOADING_FRAME_RATE = 240;

// If a table stays broken, the start must not begin again for ever.
constexpr int RESTARTS_IN_A_ROW = 3;
struct Restarts {
    std::string reason;
    int count = 0;
};
const PerRun<Restarts> restarts;

} // namespace

void StartSceneLoader::Wire(Wiring& w) {
    Loader::Wire(w);
    WIRE_OPTIONAL(LoadingProgressBar, progressText);
    WIRE(progressDescriptionText, downloadPanel);
    WIRE_OPTIONAL(downloadController);
    WIRE(loginSceneLoader, mainMenuSceneLoader);
    WIRE_OPTIONAL(rider);
    w.Optional("timeout", timeoutTimer);
}

void StartSceneLoader::OnCreate() {
    downloadPanel->SetActive(false);
    TakeOverBackendNews();
}

void StartSceneLoader::OnDestroy() {
    Controller::Instance().SetFrameRate();
}

void StartSceneLoader::TakeOverBackendNews() {
    OrbituneManager& backend = OrbituneManager::Instance();
    backend.OnDownloadStarted = {};
    backend.OnNoFreeSpaceOnDevice = Bind([this](std::uint64_t needed, std::uint64_t left) {
        ShowNoSpaceAvailablePopup(needed, left);
    });
    backend.OnInternetConnectionLost = Bind([] { StartPopups::ShowConnectionLost(true); });
    backend.OnInternetConnectionRestored = Bind([this] { OnConnectionRestored(); });
    backend.OnSessionExpiredException = Bind([this] { ShowServerError({}); });
    backend.OnServerBusyErrorException = Bind([this] { ShowServerError({}); });
    backend.OnServerErrorException =
        Bind([this](std::optional<std::string> text) { ShowServerError(text); });
}

// --- Progress

void StartSceneLoader::OnUpdate() {
    if (LoadingProgressBar)
        LoadingProgressBar->value = ProcessProgress();
    const bool isFurther = ShowProgress(), isDownloading = HasDownloadMoved();
    if (!isFurther && !isDownloading && progressStep >= 1 && progressStep <= LAST_WATCHED_STEP)
        CheckForStall();
    else
        timeoutTimer = TIMEOUT_SECONDS;
}

bool StartSceneLoader::ShowProgress() {
    const int step = int(Nearest(ProcessProgress() * TotalBehaviours()));
    if (step == progressStep || !progressText)
        return false;
    const Ref<LoadingBehaviour> current = CurrentBehavior();
    progressText->text =
        Format("[{0}/{1}]", {std::to_string(step), std::to_string(TotalBehaviours())});
    progressDescriptionText->text = App::Current().TextOf(
        current ? current->DisplayableDescriptionLocalizationID : "ID_LOADING_STEP_LAUNCHING");
    progressStep = step;
    return true;
}

bool StartSceneLoader::HasDownloadMoved() {
    const int percent =
        downloadController ? int(Up(downloadController->DownloadProgress() * 100)) : 0;
    return std::exchange(downloadProgress, percent) != percent;
}

// The panel is shown only if there are files to download, and stays from one list of files to the
// next. It fades in late, so that short downloads do not flash.
void StartSceneLoader::StartNewLoading(LoadingBehaviour& step) {
    auto* files = dynamic_cast<FilesLoading*>(&step);
    if (!files)
        downloadPanel->SetActive(false);
    else if (const Ref<OrbituneFileGroupDownloader> group = files->groupDownloader)
        group->OnDownloadingStart = Bind([this, group] {
            if (downloadController)
                downloadController->SetDownloader(group.Get());
            if (!downloadPanel->IsSwitchedOn())
                Tween::Opacity(*downloadPanel, 1, FADE_SECONDS).From(0).Delay(FADE_SECONDS);
            downloadPanel->SetActive(true);
        });
}

// --- Failures

// Whether any popup is open except that of the download. Those about the connection and those of
// the phone itself count, too.
bool StartSceneLoader::IsPlayerAsked() const {
    const auto popups = App::Current().FindAll<AbstractModalController>();
    return App::Current().Find<PhoneSheet>() ||
           std::ranges::any_of(popups, [this](const AbstractModalController* popup) {
               return popup != downloadController.Get();
           });
}

// The time limit does not run while a popup waits for the player.
void StartSceneLoader::CheckForStall() {
    if (IsPlayerAsked())
        return;
    if (RealFrameSeconds() < LONGEST_FRAME)
        timeoutTimer -= RealFrameSeconds();
    const GameDataManager& data = GameDataManager::Instance();
    if (!data.StaticDataLoadedCorrectly)
        Restart("static data");
    else if (!data.DynamicDataLoadedCorrectly)
        Restart("dynamic data");
    else if (timeoutTimer <= 0)
        Restart("timeout");
}

void StartSceneLoader::Restart(const std::string& reason) {
    Log::Error("Restarting loading with cleared cache! - timeoutTimer: " +
               NumberText(timeoutTimer) + " - " + reason);
    restarts->count = restarts->reason == reason ? restarts->count + 1 : 1;
    restarts->reason = reason;
    if (restarts->count > RESTARTS_IN_A_ROW) {
        StartPopups::ShowError(reason, Bind([] {
                                   *restarts = {};
                                   Neighbours::RestartLoadingWithClearedCachedFiles();
                               }));
        return;
    }
    const auto word = [](bool holds) { return holds ? "True" : "False"; };
    Phone::Current().analytics->Error(
        Analytics::Severity::WARNING,
        fmt::format("Loading - restarting loading - - step: {} - timeout: {} - fb logged: {}",
                    progressStep, word(timeoutTimer < 0),
                    word(PlayerProfile::Instance().WasFacebookLinked())));
    Neighbours::RestartLoadingWithClearedCachedFiles();
}

void StartSceneLoader::RunLoadingProcess() {
    hasFailed = false;
    Phone::Current().device->SetFrameRate(LOADING_FRAME_RATE);
    if (rider)
        rider->frameRate = RIDER_FRAME_RATE;
    Loader::RunLoadingProcess();
}

// Without a connection another panel is open already, and the start goes on by itself once there is
// one.
void StartSceneLoader::OnLoadFail(Ref<LoadingBehaviour> step, ErrorPtr error) {
    Loader::OnLoadFail(step, error);
    hasFailed = true;
    Controller::Instance().SetFrameRate();
    if (rider)
        rider->frameRate = 0;
    if (!IsA<Larkvane::Orbitune::ServerUnreachableException>(error))
        ShowServerError(error ? std::optional(error->Message()) : std::nullopt);
}

void StartSceneLoader::TryAgain() {
    if (hasFailed)
        RunLoadingProcess();
}

void StartSceneLoader::ShowServerError(const std::optional<std::string>& text) {
    StartPopups::ShowError(text ? "error: " + *text : "", Bind([this] { TryAgain(); }));
}

void StartSceneLoader::ShowNoSpaceAvailablePopup(std::uint64_t needed, std::uint64_t left) {
    StartPopups::ShowFullPhone(needed, left, Bind([this] { OnConnectionRestored(); }));
}

void StartSceneLoader::OnConnectionRestored() {
    StartPopups::ShowConnectionLost(false);
    const Ref<LoadingBehaviour> current = CurrentBehavior();
    if (hasFailed)
        TryAgain();
    else if (auto* files = dynamic_cast<FilesLoading*>(current.Get()))
        files->Retry();
}

// --- The end

void StartSceneLoader::OnLoadingDone() {
    if (CurrentBehavior()) // a step has failed; the next frame begins again
        return;
    *restarts = {};
    const PlayerProfile& player = PlayerProfile::Instance();
    if (player.GetTutorialStep() >= int(GlobalTutorialStep::END) &&
        player.UniqueTeamName().empty()) {
        loginSceneLoader->StartLoading();
        return;
    }
    Preferences& preferences = *Phone::Current().preferences;
    preferences.SetText(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_KEY,
                        *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_DOWNLOADED_VALUE);
    preferences.SetText(Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA_ASSET_VERSION_KEY,
                        std::to_string(Globals::ASSET_VERSION));
    preferences.Save();
    *Globals::NEED_TO_CHECK_FOR_DOWNLOAD_STATIC_DATA = true;
    AssetBundleManager::Instance().UnloadAssetBundle(loginSceneLoader->SceneAssetBundleName);
    if (otherTarget->empty())
        mainMenuSceneLoader->StartLoading();
    else
        App::Current().LoadScene(*otherTarget);
}

} // namespace Kwy::Loaders

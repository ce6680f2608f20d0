#include "online/SpriteLoader.h"

#include "engine/App.h"
#include "engine/Bundle.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"
#include "online/BundleDownloaders.h"

#include <map>

namespace Kwy::ResourcesManagement::Loading {

namespace {

enum class Download { RUNNING, DONE, FAILED };
// One download for everybody who waits for the same bundle.
PerRun<std::map<std::string, std::shared_ptr<Download>>> bundlesLoading;

std::shared_ptr<Download> StartDownload(const std::string& bundle) {
    const auto state = std::make_shared<Download>(Download::RUNNING);
    const Ref<Object> host = &App::Current().Runner().object->AddChild("SpriteLoader");
    const auto end = [=](Download result) {
        *state = result;
        bundlesLoading->erase(bundle);
        if (host)
            host->Destroy();
    };
    auto& downloader = host->Add<OrbituneBundleDownloader>();
    (*bundlesLoading)[bundle] = state;
    downloader.SetFilesToDownload({bundle});
    downloader.RunDownloadingProcess(host->Bind([=] { end(Download::DONE); }),
                                     host->Bind([=](ErrorPtr) { end(Download::FAILED); }));
    return state;
}

PicturePtr Find(const std::string& bundle, const std::string& sprite) {
    const std::string inBundle = bundle + "/" + sprite;
    return Picture::Named(Picture::Exists(inBundle) ? inBundle : sprite);
}

Task Deliver(Callback<void(PicturePtr)> callback, std::string bundle, std::string sprite) {
    const auto found = bundlesLoading->find(bundle);
    const auto state = found == bundlesLoading->end() ? StartDownload(bundle) : found->second;
    co_await Until([state] { return *state != Download::RUNNING; });
    if (*state == Download::DONE && Bundle::Find(bundle))
        callback(Find(bundle, sprite));
}

// An image that asks again, as in a list that scrolls on, wants only what it asked for last.
PerRun<std::map<const Image*, int>> latestRequests;
PerRun<int> requestCount;

} // namespace

void SpriteLoader::LoadSprite(Callback<void(PicturePtr)> callback, const std::string& bundleName,
                              const std::string& spriteName) {
    if (bundleName.empty() || Bundle::Find(bundleName)) // open, cached, or shipped with the game
        callback(Find(bundleName, spriteName));
    else
        App::Current().Runner().Start(Deliver(std::move(callback), bundleName, spriteName));
}

void SpriteLoader::LoadSprite(Ref<Image> target, const std::string& bundleName,
                              const std::string& spriteName, bool setNativeSize,
                              bool preserveAspect) {
    const Image* const image = target.Get();
    const int number = ++*requestCount;
    (*latestRequests)[image] = number;
    const auto show = [=](PicturePtr sprite) {
        const auto latest = latestRequests->find(image);
        if (latest == latestRequests->end() || latest->second != number)
            return;
        latestRequests->erase(latest);
        if (!target)
            return;
        target->sprite = sprite;
        if (setNativeSize)
            target->SetNativeSize();
        if (preserveAspect)
            target->keepsAspect = true;
    };
    LoadSprite(App::Current().Runner().Bind(show), bundleName, spriteName);
}

} // namespace Kwy::ResourcesManagement::Loading

#include "clans/events/ClanEventPicture.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/OtherThreads.h"
#include "engine/Painter.h"
#include "engine/Widgets.h"

#include <map>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

constexpr std::size_t SHORTEST_LINK = 4;

static const PerRun<std::map<std::string, PicturePtr>> loaded;

static Task Load(Ref<Image> image, std::string link) {
    (*loaded)[link] = nullptr; // one try a run
    const auto request =
        Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(link);
    co_await request->Send();
    if (!request->IsSuccessful()) {
        Log::Warning("Error when downloading file: " + link + " - " + request->Error()->Message());
        co_return;
    }
    PicturePtr picture;
    co_await OnAnotherThread(
        picture, InSpareTime([bytes = request->Result()] { return Picture::Decode(bytes); }));
    (*loaded)[link] = picture;
    if (image && picture)
        image->sprite = picture;
}

void ShowClanEventPicture(const Ref<Image>& image, const std::string& link) {
    if (link.size() < SHORTEST_LINK)
        return;
    const auto found = loaded->find(link);
    if (found == loaded->end())
        App::Current().Runner().Start(Load(image, link));
    else if (found->second)
        image->sprite = found->second;
}

} // namespace Kwy

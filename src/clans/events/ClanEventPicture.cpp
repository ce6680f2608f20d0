#include "clans/events/ClanEventPicture.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "base/Log.h"
#include "base/PerRun.h"
#include "engine/App.h"
#include "engine/OtherThreads.h"
#include "engine/Painter.h"
#include "engine/Phone.h"
#include "engine/Widgets.h"

#include <map>

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

constexpr std::size_t SHORTEST_LINK = 4;

static const PerRun<std::map<std::string, PicturePtr>> loaded;

static Task Load(Ref<Image> image, std::string link, ClanEventPictureSlot slot) {
    (*loaded)[link] = nullptr; // only one attempt in each run
    const bool isHub = slot == ClanEventPictureSlot::HUB;
    const std::string file = isHub ? "KwyEventImageHub.png" : "KwyEventImageTab.png";
    const std::string linkOfFile = isHub ? "KwyEventImageLink_h" : "KwyEventImageLink_t";
    Preferences& preferences = *Phone::Current().preferences;
    CacheFiles& cache = *Phone::Current().cache;
    std::optional<std::string> bytes;
    if (preferences.Text(linkOfFile) == link)
        bytes = cache.Read(file);
    if (!bytes) {
        const auto request =
            Registry::ExternalDownloadRequestFactory().PrepareDownloadBinaryRequest(link);
        co_await request->Send();
        if (!request->IsSuccessful()) {
            Log::Warning("Error when downloading file: " + link + " - " +
                         request->Error()->Message());
            co_return;
        }
        bytes = request->Result();
        if (cache.Write(file, *bytes))
            preferences.SetText(linkOfFile, link);
    }
    const PicturePtr picture =
        co_await OnAnotherThread(InSpareTime([bytes = *bytes] { return Picture::Decode(bytes); }));
    (*loaded)[link] = picture;
    if (!picture)
        preferences.Delete(linkOfFile); // the kept file is no picture; the next run loads it again
    if (image && picture)
        image->sprite = picture;
}

void ShowClanEventPicture(const Ref<Image>& image, const std::string& link,
                          ClanEventPictureSlot slot) {
    if (link.size() < SHORTEST_LINK)
        return;
    const auto found = loaded->find(link);
    if (found == loaded->end())
        App::Current().Runner().Start(Load(image, link, slot));
    else if (found->second)
        image->sprite = found->second;
}

} // namespace Kwy

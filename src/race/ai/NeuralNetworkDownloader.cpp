#include "base/Errors.h"
#include "base/Log.h"
#include "engine/Component.h"
#include "online/OrbituneFileDownloader.h"
#include "race/ai/NeuralNetwork.h"

#include <algorithm>

namespace Kwy {

// Downloads the networks of the computer's leaders.
class OrbituneNeuralNetworkDownloader : public OrbituneFileDownloader {
protected:
    // Without their network leaders have no plan, but races go on. So an error here must not keep
    // the player from his game.
    Task PostDownloading() override {
        for (const HandlerPtr& handler : fileHandlers)
            try {
                std::string text = handler->Content();
                std::ranges::replace_if(
                    text, [](char letter) { return (unsigned char)letter > 127; }, '?');
                DownloadedNetworkData::SaveNeuralNetwork(*handler->Label,
                                                         EgReader::LoadNeuralNetwork(text));
            } catch (const Error& error) {
                Log::Warning("OrbituneNeuralNetworkDownloader - " + *handler->Label + ": " +
                             error.FullText());
            }
        DownloadedNetworkData::SetNeuralNetworksLoaded(true);
        onDownloadingDone();
        co_return;
    }
};
REGISTER_COMPONENT(OrbituneNeuralNetworkDownloader);

} // namespace Kwy

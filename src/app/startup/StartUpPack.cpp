#include "app/startup/StartUpPack.h"

#include "backend/client/Registry.h"
#include "backend/client/RequestFactories.h"
#include "backend/client/ResourcesInitializer.h"
#include "base/Formats.h"
#include "integration/OrbituneManager.h"

namespace Kwy {

using Larkvane::Orbitune::Services::Registry;

Task ReadStartUpPack(ErrorPtr& failure) {
    const auto pack = std::make_shared<Larkvane::Resources::ResourcesInitializer>(
        Registry::FileResourceRequestFactory.Shared(),
        Registry::ExternalDownloadRequestFactory.Shared(), Registry::ProtocolSerializer.Shared(),
        WebAddress::Parse(Registry::PlatformURL()).scheme, Registry::FileStore.Shared());
    co_await pack->Initialize();
    *OrbituneManager::ResourcesInitializer = pack;
    failure = pack->Error();
}

} // namespace Kwy
